/** What the platforms themselves ask of whoever streams to several places at once. */
import { msg } from '../../msg.ts';
import type { Translate } from '../../platforms/capabilities.ts';
import type { RelayPlatformId } from '../platforms/index.ts';
import { checkItem, type RelayCheckItem } from './items.ts';

interface Situation {
  /** Where the stream goes. */
  platforms: ReadonlySet<RelayPlatformId>;
  /** Twitch gets it too, from the relay or from OBS itself. */
  onTwitch: boolean;
  /** The app takes YouTube live by itself. */
  youtubeAuto: boolean;
  /** No Kick channel of the streamer can earn anything there. */
  kickNoPayout: boolean;
}

interface Reminder {
  level: RelayCheckItem['level'];
  id: string;
  title: string;
  detail: string;
  applies(situation: Situation): boolean;
}

const LONG_FORM = ['youtube', 'rumble', 'facebook'] as const;

const REMINDERS: readonly Reminder[] = [
  {
    level: 'warn',
    id: 'kick-partner',
    title: msg("Kick Partners: turn on Kick's multistreaming toggle."),
    detail: msg(
      "Type /multi on in your Kick chat or use the dashboard toggle. Kick halves that stream's payout, and multistreaming without the toggle breaks the Partner terms. Not a Partner? Hide this.",
    ),
    applies: ({ platforms, onTwitch, kickNoPayout }) =>
      platforms.has('kick') && (onTwitch || LONG_FORM.some(id => platforms.has(id))) && !kickNoPayout,
  },
  {
    level: 'info',
    id: 'twitch-rules',
    title: msg("Twitch: don't point viewers to your other streams."),
    detail: msg(
      "No links, titles, go-live posts or chat commands sending Twitch viewers to the same stream elsewhere, and keep Twitch's stream at least as good as the others.",
    ),
    applies: ({ platforms, onTwitch }) => onTwitch && platforms.size > 0,
  },
  {
    level: 'info',
    id: 'tiktok-rules',
    title: msg("TikTok: don't send viewers to your other streams."),
    detail: msg(
      'No "also live on" banners, links or QR codes pointing TikTok viewers to the same stream elsewhere.',
    ),
    applies: ({ platforms }) => platforms.has('tiktok'),
  },
  {
    level: 'info',
    id: 'youtube-live',
    title: msg('YouTube: live streaming must be turned on for your channel.'),
    detail: msg(
      'The first time, YouTube can take 24 hours or more to turn it on (YouTube Studio → Create → Go live).',
    ),
    applies: ({ platforms }) => platforms.has('youtube'),
  },
  {
    level: 'info',
    id: 'youtube-autostart',
    title: msg('YouTube: turn on Auto-start.'),
    detail: msg(
      "Otherwise YouTube gets your stream but stays in preview until you press Go live in YouTube Studio. It's in YouTube Studio → Create → Go live, in the stream settings.",
    ),
    applies: ({ platforms, youtubeAuto }) => platforms.has('youtube') && !youtubeAuto,
  },
];

/** The reminders that the streamer has hidden, each once. */
export const cleanHidden = (saved: unknown): string[] =>
  Array.isArray(saved) ? REMINDERS.map(({ id }) => id).filter(id => saved.includes(id)) : [];

export const ruleItems = (situation: Situation, hidden: readonly string[], t: Translate): RelayCheckItem[] =>
  REMINDERS.filter(({ id, applies }) => applies(situation) && !hidden.includes(id)).map(
    ({ level, id, title, detail }) => ({ ...checkItem(level, id, t(title), t(detail)), hideable: true }),
  );
