/** Platforms that the relay can stream to, in the order that the add dialog lists them. */
export const RELAY_PLATFORM_IDS = [
  'twitch',
  'youtube',
  'kick',
  'tiktok',
  'instagram',
  'facebook',
  'x',
  'linkedin',
  'rumble',
  'picarto',
  'steam',
  'vimeo',
  'dailymotion',
  'mixcloud',
  'telegram',
  'vk',
  'bilibili',
  'soop',
  'chzzk',
  'nimo',
  'vaughn',
  'joystick',
  'amazon',
  'substack',
  'fc2',
  'navertv',
  'douyu',
  'huya',
  'mux',
  'cloudflare',
  'ivs',
  'custom',
  'srt',
] as const;

/** No longer offered, but a saved destination keeps its platform, so that it can say why it won't start. */
export const RETIRED_PLATFORM_IDS = ['trovo', 'dlive', 'kakaotv'] as const;

export type RelayPlatformId = (typeof RELAY_PLATFORM_IDS | typeof RETIRED_PLATFORM_IDS)[number];

export const TITLE_MODES = ['default', 'custom', 'off'] as const;
export const TITLE_MAX = 140;
export const ID_RE = /^[A-Za-z0-9_-]{1,40}$/;

/** One platform account that the relay streams to. */
export interface RelayDestination {
  id: string;
  platform: RelayPlatformId;
  /** The streamer's own name for this account. */
  name: string;
  /** Empty: the platform's default ingest address. */
  server: string;
  /** The stream key, a secret. */
  key: string;
  feed: 'main' | 'vertical';
  enabled: boolean;
  /** When the key last changed; 0 when unknown. */
  keySetAt: number;
  titleMode?: (typeof TITLE_MODES)[number];
  title?: string;
}

export type PublicDestination = Omit<RelayDestination, 'key'> & { keyConfigured: boolean };

const KNOWN: ReadonlySet<unknown> = new Set([...RELAY_PLATFORM_IDS, ...RETIRED_PLATFORM_IDS]);

const text = (value: unknown, max: number) => (typeof value === 'string' ? value.trim().slice(0, max) : '');

function clean(saved: Record<string, unknown>): RelayDestination {
  const title = text(typeof saved.title === 'string' ? saved.title.replace(/\s+/g, ' ') : '', TITLE_MAX);
  const titleMode = TITLE_MODES.find(mode => mode === saved.titleMode);
  const keySetAt = Number(saved.keySetAt);
  return {
    id: saved.id as string,
    platform: KNOWN.has(saved.platform) ? (saved.platform as RelayPlatformId) : 'custom',
    name: text(saved.name, 60),
    server: text(saved.server, 500),
    key: text(saved.key, 500),
    feed: saved.feed === 'vertical' ? 'vertical' : 'main',
    enabled: saved.enabled !== false,
    keySetAt: Number.isInteger(keySetAt) && keySetAt > 0 ? keySetAt : 0,
    ...(titleMode && { titleMode }),
    ...(title && { title }),
  };
}

export function sanitize(list: unknown, max = 20): RelayDestination[] {
  if (!Array.isArray(list)) return [];
  const taken = new Set<string>();
  return list.slice(0, max).flatMap(entry => {
    const id = entry?.id;
    if (typeof id !== 'string' || !ID_RE.test(id) || taken.has(id)) return [];
    taken.add(id);
    return [clean(entry)];
  });
}

export const publicView = (list: readonly RelayDestination[]): PublicDestination[] =>
  list.map(({ key, ...rest }) => ({ ...rest, keyConfigured: key !== '' }));
