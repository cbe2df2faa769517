import type { ViewerVariables } from '#shared/contract/actions.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { searchLetters, searchName } from '#shared/searchLetters.ts';
import { isObject, type Members, membersOf, own } from '#shared/settings/rules.ts';
import { coalesce } from '../../lib/coalesce.ts';
import type { Store } from '../../store/index.ts';
import type { Tokens } from './tokens.ts';

/** Greetings come by the hundred. */
const NEWS_EVERY_MS = 1000;
/** More than anybody looks through. */
const SHOWN_MAX = 12;
const REFUSED = new Set(['', '__proto__', 'constructor', 'prototype']);

const lower = (name: string | undefined) => (name ?? '').trim().toLowerCase();

/**
 * Under what a viewer's values are kept; empty when no viewer is behind the run. Older versions knew them by their
 * display name alone, and so did events of Twitch.
 */
function keysOf(tokens: Tokens) {
  const { userName, uniqueId, user, userId, platform, viewerPlatform } = tokens;
  const from = lower(viewerPlatform || platform);
  const at = (who = '') => (who && from ? `${from}:${who}` : who);
  const who = [userName, uniqueId, user, userId].map(lower).find(Boolean);
  return { key: at(who), older: [userName ? at(lower(user)) : '', lower(user) || lower(userId)] };
}

interface Deps {
  store: Pick<Store, 'settings' | 'persist' | 'persistSoon'>;
  broadcast: Broadcast;
}

/** What actions remember: one value for all, or one for each viewer. They live in the settings and are changed in place. */
export function createVariables({ store, broadcast }: Deps) {
  const news = coalesce(() => broadcast('viewerVariables', {}), NEWS_EVERY_MS);

  const shared = () => store.settings.actions.variables;
  const byViewer = () => store.settings.actions.userVariables;

  function isRefused(what: string, name: string) {
    if (REFUSED.has(name)) console.warn(`[actions] setVariable rejected: dangerous ${what} "${name}"`);
    return REFUSED.has(name);
  }

  /** The viewer's own map, which takes over what was kept under an older key. */
  function mapFor({ key, older }: ReturnType<typeof keysOf>): Members {
    const known = own(byViewer(), key);
    if (isObject(known)) return known;
    const map = { ...older.map(name => own(byViewer(), name)).find(isObject) };
    byViewer()[key] = map;
    return map;
  }

  return {
    get: (name: string) => own(shared(), name),
    getFor(tokens: Tokens, name: string) {
      const { key, older } = keysOf(tokens);
      return [key, ...older]
        .map(viewer => own(own(byViewer(), viewer), name))
        .find(value => value !== undefined);
    },
    viewerOf: (tokens: Tokens) => keysOf(tokens).key,

    set(name: string, value: string | number) {
      if (isRefused('variable name', name)) return;
      shared()[name] = value;
      store.persistSoon();
    },
    setFor(tokens: Tokens, name: string, value: string | number) {
      const keys = keysOf(tokens);
      if (isRefused('variable name', name) || isRefused('user key', keys.key)) return;
      mapFor(keys)[name] = value;
      store.persistSoon();
      news.request();
    },

    /** Those whose names hold the text, the newest first. */
    viewers(search: string): { total: number; viewers: ViewerVariables[] } {
      const names = Object.keys(byViewer());
      const wanted = searchName(search.trim());
      const found = names
        .filter(name => searchLetters(name).includes(wanted))
        .slice(-SHOWN_MAX)
        .reverse();
      const viewers = found.map(viewer => ({
        viewer,
        values: membersOf(byViewer()[viewer]) as ViewerVariables['values'],
      }));
      return { total: names.length, viewers };
    },
    /** By the streamer's hand. Without a name, all that is remembered of the viewer goes. */
    changeFor(viewer: string, name: string, value: string) {
      const values = own(byViewer(), viewer);
      if (name && isObject(values) && own(values, name) !== undefined) values[name] = value;
      else if (!name && values !== undefined) delete byViewer()[viewer];
      store.persist();
    },
    stop: news.cancel,
  };
}
export type Variables = ReturnType<typeof createVariables>;
