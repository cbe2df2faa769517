/*
 * Ties song requests to the streamer's Spotify. A chat line, a reward or a page reaches `music`,
 * which asks Spotify with tokens from the sign-in and tells the pages through the hub. Sign-in,
 * Spotify and music need one another, so they are made in that order and look each other up
 * through callbacks. Last.fm stands beside them, with a notice about its key.
 */
import { musicCommands } from '#shared/chatCommands/allCommands.ts';
import { removalOf } from '#shared/removal.ts';
import { createLastFm } from '../../connectors/lastFm.ts';
import { createSpotify, createSpotifyAuth } from '../../connectors/spotify/index.ts';
import { createGenreKeyNotice, createMusic } from '../../features/music/index.ts';
import { END } from '../../hub/index.ts';
import { createSpotifySignIn } from '../../signIns/spotify/index.ts';
import { mountMusicRoutes } from '../routes/music.ts';
import { mountMusicRewardRoutes } from '../routes/musicReward.ts';
import { mountSpotifyRoutes } from '../routes/spotify.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireTwitch } from './twitch.ts';

/** The songs that viewers ask for, on the streamer's Spotify. */
export function wireMusic(ground: Ground, { actions: twitch, helixReward }: ReturnType<typeof wireTwitch>) {
  const { services: addresses, store, config, hub, notifications, t, tp } = ground;
  const { broadcast, broadcastSettings, postChat, pages, tell } = hub;
  const genreKey = createGenreKeyNotice({ store, notifications, t });
  const lastFm = createLastFm({ addresses, onKey: genreKey.note });
  const signIn = createSpotifySignIn({
    store,
    config,
    auth: createSpotifyAuth({ addresses }),
    broadcast,
    notifications,
    // `spotify` doesn't exist yet at this point, so it is looked up when asked. 0 means that no
    // limit holds.
    waitsUntil: () => spotify.rateLimit()?.until ?? 0,
    playerWaitsUntil: () => spotify.playerLimit()?.until ?? 0,
    onChange: () => music.signInChanged(),
    t,
    tp,
  });
  const spotify = createSpotify({ addresses, getToken: signIn.getAccessToken, tp });
  spotify.onRateLimitChange(signIn.tell);
  // Made after both others, yet the sign-in already refers to it in `onChange`. No change of the
  // sign-in may therefore be reported before this line has run.
  const music = createMusic({
    store,
    spotify,
    lastFm,
    updateRedemption: twitch.updateRedemptionStatus,
    helixReward,
    broadcast,
    broadcastSettings,
    postChat,
    viewerWords: ground.viewerWords,
    isPageOpen: pages.isOpen,
    personOf: hub.personOf,
    refreshAppState: () => tell('valuesChanged'),
  });

  const wired: Wired = {
    chatSteps: {
      // `END` keeps a line that was taken as a music command from the steps behind, such as
      // speech. A falsy answer lets it go on.
      music: (message, { calls, typed }) => music.maybeHandle(message, calls('music'), typed) && END,
    },
    // A function and not a list, so the commands follow the settings as they are when asked.
    commands: () => musicCommands(store.settings),
    on: {
      streamOnline: music.resetStream,
      pageOpened: music.notePageOpened,
      // Removals arrive here as shown messages too; only those of the kind `moderation` concern
      // the music.
      shown(message) {
        if (message.kind === 'moderation') music.noteRemoval(removalOf(message));
      },
    },
    hello: {
      spotifyAuth: signIn.view,
      nowplaying: music.shown,
      musicRequests: music.requests,
      musicEventLog: music.events.forHello,
    },
    routes({ route, control, app }) {
      mountSpotifyRoutes(route, app, { ...ground, spotify, signIn, noteWatcher: music.noteWatcher });
      mountMusicRoutes({ route, control }, { store, music, spotify, lastFm });
      mountMusicRewardRoutes(route, { ...ground, helixReward, sync: music.reward });
    },
    inside: { musicAudit: music.events.auditLog },
    // The sign-in isn't awaited: music starts at once, and hears through `onChange` when the
    // sign-in changes.
    start() {
      void signIn.start();
      music.start();
    },
    settingsSaved() {
      music.follow();
      genreKey.follow();
    },
    stop: music.stop,
    // For Twitch's answer.
    stopsWithinMs: 3000,
  };
  // `getSpotifyToken` is handed out so that other features use this sign-in and don't need one of
  // their own.
  return { ...wired, music, spotify, getSpotifyToken: signIn.getAccessToken };
}
