import { isText } from '../settings/rules.ts';
import { PRESETS, RETIRED, type RelayPlatformId } from './platforms/index.ts';
import { maskServer } from './serverSecrets.ts';

/** The two pictures that come in: OBS's own stream, and an upright one beside it. */
export const FEEDS = ['main', 'vertical'] as const;
export type Feed = (typeof FEEDS)[number];

export const TITLE_MODES = ['default', 'custom', 'off'] as const;
export const TITLE_MAX = 140;
export const MAX_DESTINATIONS = 20;
export const ID_RE = /^[A-Za-z0-9_-]{1,40}$/;

/** One platform account that the relay streams to. */
export interface RelayDestination {
  id: string;
  platform: RelayPlatformId;
  /** The streamer's own name for this account. */
  name: string;
  /** Empty: the platform's default ingest address. It may hold a password or a key. */
  server: string;
  /** The stream key, a secret. */
  key: string;
  feed: Feed;
  enabled: boolean;
  /** When the key last changed; 0 when unknown. */
  keySetAt: number;
  titleMode?: (typeof TITLE_MODES)[number];
  title?: string;
}

export type PublicDestination = Omit<RelayDestination, 'key'> & { keyConfigured: boolean };

const isKnown = (id: unknown): id is RelayPlatformId =>
  isText(id) && (Object.hasOwn(PRESETS, id) || Object.hasOwn(RETIRED, id));

const text = (value: unknown, max: number) => (isText(value) ? value.trim().slice(0, max) : '');

function clean(saved: Record<string, unknown>): RelayDestination {
  const title = text(isText(saved.title) ? saved.title.replace(/\s+/g, ' ') : '', TITLE_MAX);
  const titleMode = TITLE_MODES.find(mode => mode === saved.titleMode);
  const keySetAt = Number(saved.keySetAt);
  return {
    id: saved.id as string,
    platform: isKnown(saved.platform) ? saved.platform : 'custom',
    name: text(saved.name, 60),
    server: text(saved.server, 500),
    key: text(saved.key, 500),
    feed: saved.feed === 'vertical' ? 'vertical' : 'main',
    enabled: saved.enabled !== false,
    keySetAt: Number.isFinite(keySetAt) && keySetAt > 0 ? Math.floor(keySetAt) : 0,
    ...(titleMode && { titleMode }),
    ...(title && { title }),
  };
}

export function sanitize(list: unknown): RelayDestination[] {
  if (!Array.isArray(list)) return [];
  const taken = new Set<string>();
  return list.slice(0, MAX_DESTINATIONS).flatMap(entry => {
    const id = entry?.id;
    if (!isText(id) || !ID_RE.test(id) || taken.has(id)) return [];
    taken.add(id);
    return [clean(entry)];
  });
}

export const publicView = (list: readonly RelayDestination[]): PublicDestination[] =>
  list.map(({ key, ...rest }) => ({ ...rest, server: maskServer(rest.server), keyConfigured: key !== '' }));
