/*
 * Keeps the list of keys on the deck and the catalog of possible keys, and gives the names to show
 * for them. The catalog is polled, while the list comes from the settings or, without an own one,
 * from the defaults. `saved` is the full list and `shown` the part that the catalog knows. Changes
 * are built from `saved`, so keys that are hidden for now are not lost when another one is added
 * or removed.
 */
import { useState } from 'react';
import type { DeckCatalog } from '#shared/contract/deck.ts';
import { ttsEngineOf } from '#shared/speechCatalog.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLive, useSetting } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { usePoll } from '../../../services/usePoll.ts';
import { defaultDeckKeys } from './defaultKeys.ts';
import { parseDeckKeyId } from './keyIds.ts';

const ASK_EVERY_MS = 15_000;
const NOTHING = { scenes: [], actions: [] };

/** The streamer's keys, and all that there are. */
export function useDeckList() {
  const { updateSetting } = useAppWindow();
  const [catalog, setCatalog] = useState<DeckCatalog | null>(null);
  async function ask() {
    // A failed request becomes null, and the last catalog stays in use.
    const answer = await apiRequest('GET /api/deck/catalog').catch(() => null);
    // Drawn again only for another one.
    if (answer && Array.isArray(answer.keys)) {
      // Giving back the old object tells React that nothing changed, so an equal answer causes no
      // new render.
      setCatalog(old => (JSON.stringify(old) === JSON.stringify(answer) ? old : answer));
    }
  }
  usePoll(ask, ASK_EVERY_MS);

  const { keys, keysCustom: isOwn } = useSetting('homeDashboard');
  const hasTwitch = useLive('twitchAuth', ({ connected, tokenInvalid }) => connected && !tokenInvalid);
  const hasMusic = useSetting('music').enabled;
  const hasOverlay = useLive('settings', ({ relay }) => relay.ingestSource !== 'phone');
  const hasOwnVoice = useLive('settings', settings => ttsEngineOf(settings) === 'native');
  const saved = isOwn
    ? keys
    : defaultDeckKeys({ catalog: catalog ?? NOTHING, hasTwitch, hasMusic, hasOverlay, hasOwnVoice });
  // Until the first catalog arrives every key counts as known, so the saved deck shows at once.
  const isKnown = (key: string) => !catalog || catalog.keys.some(({ id }) => id === parseDeckKeyId(key).id);
  const shown = saved.filter(isKnown);

  // The first change made to the defaults saves the whole list as the streamer's own. The flag is
  // kept apart from the keys so that an own list can also be empty.
  const save = (next: readonly string[]) =>
    updateSetting('homeDashboard', old => ({ ...old, keys: [...next], keysCustom: true }));
  return {
    catalog,
    ask,
    shown,
    isOwn,
    // The key is taken out before it is appended, so it can't stand in the list twice.
    add: (key: string) => save([...saved.filter(one => one !== key), key]),
    remove: (key: string) => save(saved.filter(one => one !== key)),
    /** Keys that nobody knows just now keep their place at the end. */
    reorder: (order: readonly string[]) => save([...order, ...saved.filter(key => !isKnown(key))]),
    startOver: () => updateSetting('homeDashboard', old => ({ ...old, keys: [], keysCustom: false })),
  };
}
export type DeckList = ReturnType<typeof useDeckList>;

/** What a key is called on the page. */
export function keyWords(key: string, catalog: DeckCatalog | null) {
  const { id, settings } = parseDeckKeyId(key);
  const known = catalog?.keys.find(one => one.id === id);
  // The most specific name wins: the action's own, the scene, or the platform's. Without a catalog
  // entry it falls back to the general name or the bare id.
  function name() {
    if (id === 'action') {
      return catalog?.actions.find(one => one.id === settings.action)?.name ?? known?.name ?? t('Action');
    }
    if (settings.scene) return settings.scene;
    if (settings.platform) {
      return catalog?.platforms.find(one => one.id === settings.platform)?.name ?? settings.platform;
    }
    return known?.name ?? id;
  }
  const words = name();
  return { name: words, title: known?.tip ? t('{name}: {why}', { name: words, why: known.tip }) : words };
}
