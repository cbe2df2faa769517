import { giftedSubsOf } from '#shared/alertCounts.ts';
import type { StreamListRow, StreamSession } from '#shared/contract/streamAnalytics.ts';
import { t } from '../../i18n/index.ts';
import { HOUR } from './formats.ts';

/** A stream, or what stands for one: several that were joined, or what was found of a time without a recording. */
export type Stream = StreamSession & Partial<Pick<StreamListRow, 'tiny' | 'parts' | 'synthetic'>>;

type Span = Pick<Stream, 'startedAt' | 'endedAt'>;

/** Now while it runs. */
export const endOf = ({ endedAt }: Span) => endedAt || Date.now();
export const hoursLive = (stream: Span) => (endOf(stream) - stream.startedAt) / HOUR;

/** How a question names a stream. The id of a joined one is that of a part alone. */
export function streamQuery({ id, synthetic, startedAt, endedAt }: Stream): Record<string, string> {
  return id && !synthetic ? { sessionId: String(id) } : { from: String(startedAt), to: String(endedAt) };
}

/** With the most chat first; "?" is none. */
export function platformsOf({ chatsByPlatform, platform, platforms = [] }: Stream) {
  const chatted = Object.entries(chatsByPlatform)
    .filter(([name, chats]) => name !== '?' && chats > 0)
    .sort(([, a], [, b]) => b - a);
  return [...new Set([...chatted.map(([name]) => name), platform, ...platforms])].filter(Boolean);
}

export const titleOf = ({ title }: Pick<Stream, 'title'>) => title.trim() || t('Untitled stream');

/** Of what was counted by platform. */
export const totalOf = (counts: Readonly<Record<string, number>>) =>
  Object.values(counts).reduce((total, count) => total + count, 0);

/** Whatever viewers gave. */
export const supportOf = (
  counts: Pick<Stream, 'gifts' | 'giftSubs' | 'cheers' | 'tips' | 'superchats'> &
    Partial<Pick<Stream, 'giftSubsTotal'>>,
) => counts.gifts + giftedSubsOf(counts) + counts.cheers + counts.tips + counts.superchats;
