/*
 * Serves the build id, the languages and the masked configuration, and takes saves of settings in
 * two forms: edits by their place, or a patch. Both forms end in one save function, which drops
 * goals and timers and hands the rest to saveSettings. Apart from requests, sendOwnedValues
 * follows the store's writes and broadcasts the values that engines own once they differ from
 * those last sent.
 */
import type { Broadcast } from '#shared/contract/index.ts';
import type { AppInfo } from '#shared/contract/pages.ts';
import type { SignInViews } from '#shared/contract/settings.ts';
import { readEdits } from '#shared/settings/edits.ts';
import type { Members } from '#shared/settings/rules.ts';
import type { Store } from '../../store/index.ts';
import type { Route } from '../router.ts';
import type { SaveSettings } from '../saveSettings.ts';
import { editedSections, ownedValues, withoutOwned } from './ownedSettings.ts';

const OWNED_DELAY_MS = 300;

interface Deps {
  store: Store;
  broadcast: Broadcast;
  broadcastEdits: () => void;
  saveSettings: SaveSettings;
  buildId: string;
  appInfo: () => AppInfo;
  languages: () => { app: string; overlay: string };
  signIn: <Name extends keyof SignInViews>(name: Name) => SignInViews[Name];
}

export function mountConfigRoutes(route: Route, deps: Deps) {
  const { store, broadcast, broadcastEdits, saveSettings, buildId, appInfo, languages, signIn } = deps;

  route('GET /api/build', ({ res }) => {
    // A cached answer could tell the id of an earlier build.
    res.set('Cache-Control', 'no-store, no-cache, must-revalidate, max-age=0');
    return { buildId };
  });

  route('GET /api/language', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return languages();
  });

  route('GET /api/config', () => ({
    app: appInfo(),
    connections: store.safeConnections(),
    settings: store.safeSettings(),
    twitchAuth: signIn('twitchAuth'),
    twitchBotAuth: signIn('twitchBotAuth'),
    sharedBot: signIn('sharedBot'),
    spotifyAuth: signIn('spotifyAuth'),
    youtubeAuth: signIn('youtubeAuth'),
    instagramAuth: signIn('instagramAuth'),
    kickAuth: signIn('kickAuth'),
  }));

  // A patch of goals or timers alone is still answered with ok, and saveSettings gets an empty
  // object.
  function save(patch: Members, id: string | undefined) {
    // Their engines move them on, and they have routes of their own.
    const { goals: _, timers: __, ...sent } = patch;
    saveSettings(sent, id);
    return { ok: true } as const;
  }

  route('PATCH /api/settings', ({ body, query }) => {
    return save(editedSections(store, readEdits(body)), query.save);
  });

  // Owned values in a posted copy may be stale, so they are dropped unless _ownedEdits names them
  // as changed by the editor.
  route('POST /api/settings', ({ body: { _ownedEdits, ...patch }, query }) =>
    save(withoutOwned(patch, _ownedEdits), query.save),
  );

  sendOwnedValues({ store, broadcast, broadcastEdits });
}

/**
 * Keeps the editors' copies current while engines write by themselves. A whole settings frame each time would make
 * every overlay apply its settings anew whenever a counter ticks.
 */
function sendOwnedValues({
  store,
  broadcast,
  broadcastEdits,
}: Pick<Deps, 'store' | 'broadcast' | 'broadcastEdits'>) {
  // Taken at mounting, so a first write that changes no owned value sends nothing. As text it is a
  // snapshot that later changes in place can't alter.
  let sent = JSON.stringify(ownedValues(store));
  let waiting = false;

  function send() {
    // Cleared first, so that a write from here on starts a new timer and is not lost.
    waiting = false;
    // Comes before the comparison, so it runs after each delay even if the owned values are the
    // same.
    broadcastEdits();
    const values = ownedValues(store);
    const text = JSON.stringify(values);
    if (text === sent) return;
    sent = text;
    broadcast('settingsOwned', { values });
  }

  store.onPersist(() => {
    // Later writes don't push the timer back, so steady writing still gives a frame about every
    // 300 ms. With unref, a waiting timer doesn't keep the process alive.
    if (!waiting) setTimeout(send, OWNED_DELAY_MS).unref();
    waiting = true;
  });
}
