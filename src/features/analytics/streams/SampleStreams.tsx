/*
 * Draws made-up streams with the real StreamCard, to show how the list will look. STREAMS holds
 * what differs between them, and rows turns that into the shape the card reads. The handlers do
 * nothing.
 */
import type { StreamListRow } from '#shared/contract/streamAnalytics.ts';
import { verbatim } from '#shared/msg.ts';
import { Sample } from '../../../components/page/index.ts';
import { DAY, HOUR } from '../formats.ts';
import { totalOf } from '../stream.ts';
import type { StreamRow } from './rows.ts';
import { StreamCard } from './StreamCard.tsx';

/**
 * Titles double as keys, so they must differ.
 */
const STREAMS: readonly [title: string, hours: number, chatsByPlatform: Record<string, number>][] = [
  [verbatim('The last level, at last'), 3.2, { twitch: 1240, youtube: 386 }],
  [verbatim('Chat picks the game'), 2.5, { youtube: 910, twitch: 744, tiktok: 318 }],
  [verbatim('Slow Sunday with tea'), 4, { twitch: 862 }],
  [verbatim('Ranked until I win once'), 1.8, { twitch: 655, kick: 241 }],
  [verbatim('Building the castle'), 3.5, { tiktok: 1530, twitch: 497 }],
  [verbatim('First try of the new map'), 2.2, { youtube: 573 }],
];

/**
 * A function, not a constant, so that the dates count back from the moment of drawing.
 */
const rows = (): StreamRow[] =>
  STREAMS.map(([title, hours, chatsByPlatform], index) => {
    // Three days apart: the first began 3 days ago, the sixth 18.
    const startedAt = Date.now() - (index + 1) * 3 * DAY;
    const span = { startedAt, endedAt: startedAt + hours * HOUR };
    // The first has 1240 + 386 = 1626 chats, and 1626 / 45 rounds to 36 first-timers. The cast
    // below hides the fields that are left out, so a card that starts to read another one gets
    // undefined here without a type error.
    const chats = totalOf(chatsByPlatform);
    // All that its card shows.
    const stream = { chats, chatsByPlatform, firstTimeChatters: Math.round(chats / 45) } as StreamListRow;
    return { key: title, title, ...span, stream, video: null, report: null };
  });

/** How the list will look. */
export const SampleStreams = () => (
  <Sample>
    <ul className="stream-grid" translate="no">
      {rows().map(row => (
        <StreamCard key={row.key} row={row} usual={null} onOpen={() => {}} onDelete={() => {}} />
      ))}
    </ul>
  </Sample>
);
