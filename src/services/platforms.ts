import { useMemo, useSyncExternalStore } from 'react';
import { builtInViews, type PlatformView } from '#shared/platforms/platformViews.ts';
import { t } from '../i18n/index.ts';
import { apiRequest } from './api.ts';

const REFRESH_EVERY = 15_000;

/** What the platforms can do right now, asked for only while somebody looks. */
export function createPlatformList(ask: () => Promise<readonly PlatformView[]>) {
  const listeners = new Set<() => void>();
  let views: readonly PlatformView[] | null = null;
  let askedAt = Number.NEGATIVE_INFINITY;
  let asking = false;
  let timer: ReturnType<typeof setInterval> | undefined;

  async function refresh() {
    if (asking) return;
    asking = true;
    // Without an answer the last list stays.
    const answer = await ask().catch(() => []);
    asking = false;
    askedAt = performance.now();
    if (answer.length === 0) return;
    views = answer;
    for (const listener of [...listeners]) listener();
  }

  return {
    refresh,
    /** Null until the app has answered once. */
    now: () => views,
    subscribe(listener: () => void) {
      if (listeners.size === 0) {
        timer = setInterval(refresh, REFRESH_EVERY);
        if (performance.now() - askedAt > REFRESH_EVERY) refresh();
      }
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
        if (listeners.size === 0) clearInterval(timer);
      };
    },
  };
}

const list = createPlatformList(() => apiRequest('GET /api/platforms').then(({ platforms }) => platforms));

/** For a page that has heard of a change: the streamer is looking whether their sign-in worked. */
export const refreshPlatforms = () => void list.refresh();

/** Every platform with what it can do, and why not. */
export function usePlatforms(): readonly PlatformView[] {
  const builtIn = useMemo(() => builtInViews(t), []);
  return useSyncExternalStore(list.subscribe, list.now) ?? builtIn;
}
