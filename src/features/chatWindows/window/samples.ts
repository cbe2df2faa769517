/*
 * Makes sample rows for the preview out of a fixed list of lines. Their ids run from -1 to -6, so
 * each can be a key and can be chosen like another row.
 */
import type { ChatLine } from '#shared/records.ts';
import type { Switches } from '#shared/settings/rules.ts';
import type { FeedRow } from '../../../live/feed.ts';

const LINES: readonly Pick<ChatLine, 'user' | 'platform' | 'role' | 'text'>[] = [
  { user: 'maple_owl', platform: 'twitch', role: 'mod', text: 'how long have you been streaming?' },
  { user: 'quietbrook', platform: 'youtube', role: 'vip', text: 'wow that clutch was so cool !!' },
  { user: 'pixelkite77', platform: 'twitch', role: 'sub', text: 'that play was 🔥 actually' },
  { user: 'tidepool', platform: 'kick', role: 'sub', text: 'first time here, loving the vibe 💜' },
  { user: 'lanternfish', platform: 'tiktok', role: null, text: '🔥 😂 💜' },
  { user: 'river_viewer', platform: 'youtube', role: null, text: 'hi from youtube !!' },
];

/** Shown in the editor's preview for as long as there is no real chat. */
export const SAMPLES: readonly FeedRow[] = LINES.map((line, index) => ({
  ...line,
  id: -1 - index,
  simulated: true,
}));

/**
 * Only an explicit false takes a platform's lines out; one without a switch keeps them. With
 * Twitch off, four of the six are left.
 */
export const samplesFrom = (platforms: Switches) =>
  SAMPLES.filter(({ platform }) => platforms[platform] !== false);
