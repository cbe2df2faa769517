/*
 * Gathers the controls of many features into the one object that the deck presses its keys
 * through. What a key does stays with the feature it belongs to; the deck only gets functions and
 * state to read. News from OBS flows the other way, through the hub's events into the deck, and
 * the routes offer the deck to the app's pages.
 */
import { toText } from '#shared/settings/rules.ts';
import { createDeck, createStreamDeckProgram } from '../../features/deck/index.ts';
import { clearOverlayChat } from '../clearOverlayChat.ts';
import { mountDeckRoutes } from '../routes/deck.ts';
import type { wireActions } from './actions.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireModeration } from './moderation.ts';
import type { wireMusic } from './music.ts';
import type { wireObs } from './obs.ts';
import type { wireRelay } from './relay.ts';
import type { wireSpeech } from './speech.ts';
import type { wireTwitch } from './twitch.ts';
import type { wireWidgets } from './widgets.ts';

interface Others {
  twitch: ReturnType<typeof wireTwitch>;
  widgets: ReturnType<typeof wireWidgets>;
  moderation: ReturnType<typeof wireModeration>;
  speech: ReturnType<typeof wireSpeech>;
  music: ReturnType<typeof wireMusic>;
  obs: ReturnType<typeof wireObs>;
  relay: ReturnType<typeof wireRelay>;
  actions: ReturnType<typeof wireActions>;
}

/** Real keys on the streamer's desk, and the same ones on Home. */
export function wireDeck(ground: Ground, others: Others): Wired {
  const { keeper, shell, store, saveSettings, hub, windows, t, language } = ground;
  const { twitch, widgets, music, obs } = others;
  // Later entries win in these spreads: `isSignedIn` is added to Twitch's actions, and `skip` is
  // Spotify's, whatever the music feature may have under that name.
  const deck = createDeck({
    keeper,
    store,
    saveSettings,
    obs: obs.obs,
    stream: obs.stream,
    relay: others.relay.simulcast,
    live: hub.liveState,
    twitch: {
      ...twitch.actions,
      // A token alone isn't enough: a sign-in that Twitch's part reports as dead counts as signed
      // out.
      isSignedIn: () => Boolean(store.twitchAuth.tokens?.access_token) && !twitch.twitch.isDead(),
    },
    shield: others.moderation.shield,
    speech: others.speech.speech.queue,
    music: { ...music.music, skip: music.spotify.skip },
    wheel: widgets.wheel,
    polls: widgets.polls,
    timers: widgets.timers,
    runAction: others.actions.actions.press,
    clearOverlay: () => clearOverlayChat(hub),
    // Looked up at the press and not now. Where the windows offer no such function, the press does
    // nothing.
    openAppPage: page => windows.openAppPage?.(page),
    t,
  });
  const program = createStreamDeckProgram({ resources: shell.paths.resources() });
  // Without a connection to OBS the list is empty and OBS isn't asked at all.
  const inputs = async () =>
    obs.obs.isConnected() ? (await obs.obs.listInputs()).map(({ inputName }) => toText(inputName)) : [];

  // A new connection takes the same path as an OBS event, only without a name or data.
  return {
    on: { obsChanged: deck.onObsEvent, obsConnected: () => deck.onObsEvent('', {}) },
    routes: ({ route }) => mountDeckRoutes(route, { deck, program, inputs, store, shell, t, language }),
    stop: deck.stop,
  };
}
