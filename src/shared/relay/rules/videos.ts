/** What the platforms ask of whoever streams a recording. */
import { msg } from '../../msg.ts';
import type { Translate } from '../../platforms/capabilities.ts';
import type { RelayPlatformId } from '../platforms/index.ts';
import { checkItem, type RelayCheckItem } from './items.ts';

interface VideoRule {
  platform: RelayPlatformId;
  /** For a video that loops, or one that doesn't; both where it isn't said. */
  loop?: boolean;
  level: RelayCheckItem['level'];
  id: string;
  title: string;
  detail: string;
}

const VIDEO_RULES: readonly VideoRule[] = [
  {
    platform: 'facebook',
    loop: true,
    level: 'warn',
    id: 'video-facebook-loop',
    title: msg('Facebook: its Live rules say not to loop videos.'),
    detail: msg(
      "Facebook's Live policy says Live shouldn't be used for looping videos, and pre-recorded video must be labelled. Turn off Loop, or turn Facebook off for this stream.",
    ),
  },
  {
    platform: 'facebook',
    loop: false,
    level: 'warn',
    id: 'video-facebook',
    title: msg('Facebook: say the video is pre-recorded.'),
    detail: msg(
      "Facebook's Live policy asks for pre-recorded video to be labelled clearly, in the title, the description or on screen. Facebook has no way for an app to change the title, so add it when you set up the stream on Facebook.",
    ),
  },
  {
    platform: 'twitch',
    level: 'info',
    id: 'video-twitch',
    title: msg('Twitch: mark the stream as a Rerun.'),
    detail: msg(
      'Twitch asks for pre-recorded streams to be labelled: tick Rerun in Edit Stream Info and start the title and go-live notification with [Rerun].',
    ),
  },
  {
    platform: 'tiktok',
    level: 'warn',
    id: 'video-tiktok',
    title: msg("TikTok doesn't recommend streaming recordings on LIVE."),
    detail: msg(
      "TikTok's LIVE guidelines ask creators to be present and on screen. A recording can be treated as recorded content and shown to fewer people.",
    ),
  },
  {
    platform: 'kick',
    level: 'info',
    id: 'video-kick',
    title: msg("Kick: let viewers know it's pre-recorded."),
    detail: msg(
      "Kick's guidelines don't allow deceptive content. Saying it's a replay in the title keeps you clear.",
    ),
  },
  {
    platform: 'youtube',
    level: 'info',
    id: 'video-youtube',
    title: msg('YouTube: want a countdown and premiere chat instead?'),
    detail: msg(
      "For one video, YouTube's own Premiere shows a countdown and lets viewers watch it together. Use Sendaro to send it everywhere at once.",
    ),
  },
];

export const videoRuleItems = (
  platforms: ReadonlySet<RelayPlatformId>,
  loop: boolean,
  t: Translate,
): RelayCheckItem[] =>
  VIDEO_RULES.filter(rule => platforms.has(rule.platform) && (rule.loop ?? loop) === loop).map(
    ({ level, id, title, detail }) => checkItem(level, id, t(title), t(detail)),
  );
