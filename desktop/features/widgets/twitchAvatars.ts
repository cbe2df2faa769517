import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { Helix } from '../../connectors/twitchAuth.ts';
import type { Store } from '../../store/index.ts';

const KEPT_MS = 60_000;
/** The scene is playing already. */
const PATIENCE_MS = 4000;

interface Deps {
  store: Pick<Store, 'twitchAuth'>;
  /** Of the stored key. */
  clientId: () => string;
  helix: Helix;
}

/** The pictures of Twitch viewers by their names, for scenes that show who started them. */
export function createTwitchAvatars({ store, clientId, helix }: Deps) {
  const known = new Map<string, { url: string | null; until: number }>();

  /** Null for who has none, and whenever Twitch doesn't tell. */
  return async (name: string): Promise<string | null> => {
    const key = name.toLowerCase();
    const now = Date.now();
    for (const [other, { until }] of known) if (until <= now) known.delete(other);
    const kept = known.get(key);
    if (kept) return kept.url;

    const token = store.twitchAuth.tokens?.access_token;
    if (!token || !clientId()) return null;
    const path = `/users?${new URLSearchParams({ login: key })}`;
    const answer = await helix(clientId(), token, path, { timeoutMs: PATIENCE_MS }).catch(() => null);
    if (!answer?.body) return null;
    const [viewer] = itemsOf(own(answer.body, 'data'));
    const url = toText(own(viewer, 'profile_image_url')) || null;
    known.set(key, { url, until: now + KEPT_MS });
    return url;
  };
}
export type TwitchAvatars = ReturnType<typeof createTwitchAvatars>;
