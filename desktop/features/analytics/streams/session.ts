import type { SessionCounts, StreamSession } from '#shared/contract/streamAnalytics.ts';
import { createTally } from './tally.ts';

/** What is known of a stream beside what happened on it. */
export type About = Omit<StreamSession, keyof SessionCounts>;

export const newAbout = (about: Partial<About> & Pick<About, 'id' | 'startedAt'>): About => ({
  endedAt: 0,
  channel: '',
  platform: '',
  title: '',
  game: '',
  modActions: { delete: 0, timeout: 0, ban: 0, unban: 0, other: 0 },
  vodFinalState: 'pending',
  vodId: null,
  lastVodPollAt: 0,
  lastSeenViewCount: null,
  stableSinceAt: 0,
  finalViewCount: null,
  aiSummary: { state: 'deferred' },
  ...about,
});

/** Only Twitch tells later how many watched. */
export const vodStateOf = ({ platform }: About) => (platform === 'twitch' ? 'pending' : 'no_vod');

/** Older versions kept less of a stream. */
export const readSession = (saved: Partial<StreamSession>): StreamSession => ({
  ...newAbout({ id: 0, startedAt: 0 }),
  ...createTally().result(),
  ...saved,
});
