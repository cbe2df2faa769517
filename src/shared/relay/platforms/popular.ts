/*
 * Describes the best-known streaming platforms as plain data: where a stream goes, what helps a
 * streamer find the key, what the platform demands and how it is drawn. The platform index spreads
 * this table ahead of the other one, so the order of entries here is also their order in the add
 * dialog. The keys become the ids by which saved destinations name their platform, and the bitrate
 * limits feed the ceilings that a stream is measured against. Apart from `msg` around sentences
 * for the reader, nothing is computed here.
 */
import { msg } from '../../msg.ts';
import type { PlatformPreset } from './preset.ts';

/**
 * Facebook's two help entries both spread this after their own `text`, so a change here reaches
 * both. Don't add a `text` to it: being spread last, it would replace theirs.
 */
const LIVE_PRODUCER = { url: 'https://www.facebook.com/live/producer', site: 'Live Producer' };

/**
 * `satisfies` checks each entry but keeps the literal keys, from which `PresetId` is made; a
 * `Record<string, PlatformPreset>` annotation would widen that to any string. Renaming a key turns
 * saved destinations of that platform into "custom" when they are next sanitized, unless the old
 * id is listed among the retired ones. Without `mostKbps` a platform counts as unlimited: Twitch,
 * Kick and YouTube together give a ceiling of 6000, and with the slack of 1.1 a stream is too much
 * for Twitch only above 6600. An entry without a `server` has a `serverHint` instead; X has both,
 * as its default can be replaced by a region's.
 */
export const POPULAR = {
  twitch: {
    label: 'Twitch',
    blurb: msg('Gaming & live streaming'),
    category: 'popular',
    server: 'rtmps://ingest.global-contribute.live-video.net:443/app',
    keyHelp: {
      text: msg('Creator Dashboard → Settings → Stream → Primary Stream key.'),
      url: 'https://dashboard.twitch.tv/settings/stream',
      site: 'Twitch',
    },
    mostKbps: 6000,
    color: '#9146FF',
  },
  youtube: {
    label: 'YouTube',
    blurb: msg('Video & live streaming'),
    category: 'popular',
    server: 'rtmps://a.rtmps.youtube.com:443/live2',
    keyHelp: {
      text: msg(
        'YouTube Studio → Create → Go live. The copy button at the top right of the preview copies your stream key.',
      ),
      url: 'https://studio.youtube.com',
      site: 'YouTube Studio',
    },
    color: '#FF0000',
  },
  kick: {
    label: 'Kick',
    blurb: msg('Gaming & creator streaming'),
    category: 'popular',
    serverHint: msg(
      "Open Kick's Creator Dashboard (dashboard.kick.com/channel/stream), find Stream URL & Key and copy the Stream URL here. It starts with rtmps://.",
    ),
    needsAppPath: true,
    mostKbps: 8000,
    color: '#53FC18',
    ink: '#0b0e0f',
  },
  tiktok: {
    label: 'TikTok',
    blurb: msg('Short video & LIVE'),
    category: 'popular',
    serverHint: msg("TikTok LIVE Studio or TikTok's LIVE settings show the server URL and key."),
    keyPerSession: true,
    eligibility: msg(
      'TikTok only gives a stream key to accounts it has allowed to go live from streaming software.',
    ),
    vertical: true,
    color: '#FE2C55',
  },
  instagram: {
    label: 'Instagram',
    blurb: msg('Photos, video & Live'),
    category: 'popular',
    serverHint: msg('instagram.com → Create → Live video gives a new URL and key each time.'),
    keyPerSession: true,
    goLiveHelp: {
      text: msg('Viewers see it once you press Go live on Instagram.'),
      url: 'https://www.instagram.com',
      site: 'Instagram',
    },
    vertical: true,
    color: '#E4405F',
  },
  facebook: {
    label: 'Facebook',
    blurb: msg('Social & live video'),
    category: 'popular',
    server: 'rtmps://rtmp-api.facebook.com:443/rtmp',
    keyHelp: {
      text: msg(
        'Live Producer → Streaming software → Stream key. Turn on “Use a persistent stream key” so it stays the same.',
      ),
      ...LIVE_PRODUCER,
    },
    goLiveHelp: { text: msg('Viewers see it once you press Go live in Live Producer.'), ...LIVE_PRODUCER },
    mostKbps: 9000,
    color: '#1877F2',
    mark: 'f',
  },
  x: {
    label: 'X',
    blurb: msg('Real-time posts & live'),
    category: 'popular',
    server: 'rtmp://va.pscp.tv:80/x',
    serverHint: msg("Leave empty for X's US East server, or paste the one X shows for your region."),
    keyHelp: {
      text: msg('X Live Studio → Sources → create a source: it shows the server and the stream key.'),
      url: 'https://studio.x.com/live',
      site: 'Live Studio',
    },
    eligibility: msg('X lets Premium accounts go live from streaming software.'),
    color: '#E7E9EA',
    ink: '#0F1419',
  },
  linkedin: {
    label: 'LinkedIn',
    blurb: msg('Professional live events'),
    category: 'popular',
    serverHint: msg(
      'LinkedIn Live → Prepare to go live → Stream settings → pick a region → Get URL. Every stream gets its own URL and key.',
    ),
    keyPerSession: true,
    eligibility: msg(
      'LinkedIn Live needs 150+ followers or connections and an account at least 30 days old.',
    ),
    color: '#0A66C2',
    mark: 'in',
  },
  rumble: {
    label: 'Rumble',
    blurb: msg('Video platform'),
    category: 'popular',
    server: 'rtmp://rtmp.rumble.com/live',
    keyHelp: {
      text: msg(
        'Rumble → Go live → Live stream using your own software → Get the Streamer Configuration. Copy the stream key.',
      ),
    },
    eligibility: msg(
      'Rumble lets an account go live once it has 5 followers, a Premium subscription, or a phone number verified on the account.',
    ),
    color: '#85C742',
  },
} satisfies Record<string, PlatformPreset>;
