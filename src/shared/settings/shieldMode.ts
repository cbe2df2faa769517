import { whole } from './rules.ts';
import { section } from './schema.ts';

/** The lockdown that shield mode puts on every Twitch channel. */
export const shieldMode = section({
  clearChat: false,
  followerOnly: true,
  /** Up to Twitch's 90 days, which is more than other settings may hold. */
  followerOnlyMinutes: whole(0, 129_600, 10_080),
  slowMode: true,
  slowSeconds: 30,
  subOnly: false,
  emoteOnly: false,
});
