/*
 * Shrinks a recorded stream to what is uploaded of it. `summaryOf` copies the chosen fields, cuts
 * the long lists and has `viewersIn` reduce the viewer counts to a peak and an average per
 * platform. `fitChat` separately trims the chat to the bytes that its caller has left.
 */
import type { StreamSession, TranscriptRow, ViewerCountRow } from '#shared/contract/streamAnalytics.ts';

/**
 * Copied by name in `summaryOf`, where one that a session lacks becomes 0.
 */
const NUMBERS = [
  ...(['chats', 'events', 'uniqueChatters', 'firstTimeChatters', 'follows', 'subs', 'giftSubs'] as const),
  ...(['gifts', 'coins', 'bits', 'cheers', 'tips', 'tipsValue', 'raids', 'raidViewersTotal'] as const),
  ...(['superchats', 'superchatsValue', 'members', 'shares', 'joins', 'rewards', 'longestGapMs'] as const),
  'finalViewCount' as const,
];

type CountRow = Pick<ViewerCountRow, 'at' | 'platform' | 'count'>;

/** The most and the usual number of viewers on each platform. */
export function viewersIn(rows: readonly CountRow[], from: number, to: number) {
  // Both ends count as during the stream, and rows without a platform are dropped.
  const during = rows.filter(({ at, platform }) => platform && at >= from && at <= to);
  const platforms = [...Map.groupBy(during, ({ platform }) => platform)].map(([platform, counted]) => {
    const counts = counted.map(({ count }) => Number(count) || 0);
    const sum = counts.reduce((total, count) => total + count, 0);
    // A group has at least one row, so neither the maximum nor the division meets an empty list.
    return [platform, { peak: Math.max(...counts), avg: Math.round(sum / counts.length) }];
  });
  return Object.fromEntries(platforms);
}

/** What the website shows of a stream while this PC is off. */
export function summaryOf(session: StreamSession, counts: readonly CountRow[]) {
  const { title, game, channel, platform, startedAt, endedAt } = session;
  const { chatsByPlatform, sentiment, modActions, topWords, topEmotes, moments } = session;
  return {
    title,
    game,
    channel,
    platform,
    ...Object.fromEntries(NUMBERS.map(name => [name, session[name] ?? 0])),
    chatsByPlatform,
    sentiment,
    modActions,
    topWords: topWords.slice(0, 15),
    topEmotes: topEmotes.slice(0, 15),
    moments: moments.slice(0, 10).map(({ at, count }) => ({ at, count })),
    viewers: viewersIn(counts, startedAt, endedAt),
  };
}

/**
 * In bytes of UTF-8, as the limit is, with one more for the comma between lines.
 */
const sizeOf = (value: unknown) => Buffer.byteLength(JSON.stringify(value)) + 1;

/** The newest lines that fit beside the rest: the oldest tenth goes until they do. */
export function fitChat(lines: readonly TranscriptRow[], room: number) {
  let chat = lines.map(({ at, platform, user, text }) => ({ at, platform, user, text }));
  const sizes = chat.map(sizeOf);
  let total = sizes.reduce((sum, size) => sum + size, 0);
  while (total > room && chat.length > 0) {
    const gone = Math.ceil(chat.length / 10);
    total -= sizes.splice(0, gone).reduce((sum, size) => sum + size, 0);
    chat = chat.slice(gone);
  }
  return chat;
}
