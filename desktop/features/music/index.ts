import type { Words } from '#shared/amountWords.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { takesRedeems } from '#shared/music/rules.ts';
import type { HelixReward } from '../../adapters/index.ts';
import type { LastFm } from '../../connectors/lastFm.ts';
import { createSpotifyPoller, type Spotify } from '../../connectors/spotify/index.ts';
import type { PostChat } from '../../hub/index.ts';
import { createTimers } from '../../lib/timers.ts';
import type { PersonOf } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import { createMusicCommands } from './commands.ts';
import { createDemand } from './demand.ts';
import { dryRun } from './dryRun.ts';
import { createMusicEvents } from './events.ts';
import { createLookUp } from './lookUp.ts';
import { createNowPlaying } from './nowPlaying.ts';
import { createSettle } from './redemptions.ts';
import { createPlay } from './request.ts';
import { createRequests } from './requests.ts';
import { createRewardSync } from './reward.ts';
import { createSkips } from './skips.ts';
import { readState } from './state.ts';

export { createGenreKeyNotice } from './genreKeyNotice.ts';
export { isGone } from './reward.ts';

/** A crash or an update may have left the reward on while nobody served it. */
const FIRST_SYNC_MS = 5000;

interface Deps {
  store: Pick<Store, 'settings' | 'updateSettings' | 'spotifyAuth' | 'twitchAuth'>;
  spotify: Spotify;
  lastFm: LastFm;
  updateRedemption: Parameters<typeof createSettle>[0]['updateStatus'];
  helixReward: HelixReward;
  broadcast: Broadcast;
  broadcastSettings: () => void;
  postChat: PostChat;
  viewerWords: Pick<Words, 't'>;
  isPageOpen: (kind: string) => boolean;
  personOf: PersonOf;
  /** Overlays may depend on whether requests are on. */
  refreshAppState: () => unknown;
}

/** Runs when what it reads is another than the last time. */
function whenChanged(read: () => unknown, run: () => void) {
  let last = JSON.stringify(read());
  return () => {
    const now = JSON.stringify(read());
    if (now === last) return;
    last = now;
    run();
  };
}

/**
 * Song requests. A request's way through the files beside this one: `commands` finds it, `request` takes it through the
 * streamer's rules into Spotify's queue, `nowPlaying` sees it begin and end, and `redemptions` keeps the viewer's
 * points or gives them back. Whatever happens goes through `events`.
 */
export function createMusic(deps: Deps) {
  const { store, spotify, lastFm, updateRedemption, helixReward, broadcast, broadcastSettings, viewerWords } =
    deps;
  const timers = createTimers();
  const isSignedIn = () => Boolean(store.spotifyAuth.tokens?.access_token);
  const requests = createRequests(deps.personOf);
  const { counts } = requests;
  const events = createMusicEvents(deps);
  const settle = createSettle({ store, updateStatus: updateRedemption });
  const nowPlaying = createNowPlaying({ store, spotify, requests, events, settle, broadcast, timers });
  const { tellRequests } = nowPlaying;
  const { song, isPlaying } = createLookUp({ isSignedIn, spotify, seen: nowPlaying.seen });
  const demand = createDemand({
    isPageOpen: deps.isPageOpen,
    isRequestKnown: requests.isAnyKnown,
    onShown() {
      if (poller.isOn()) poller.nudge({ queue: true });
      else followPlayer();
    },
  });
  const poller = createSpotifyPoller({
    player: spotify,
    rateLimit: spotify.playerLimit,
    demand: demand.now,
    onLook(state) {
      nowPlaying.look(state);
      if (!isPlayerWanted()) followPlayer();
    },
    onQueue: nowPlaying.seeQueue,
    onMissed: nowPlaying.missed,
  });
  spotify.onSkipped(() => poller.nudge());
  let isEnding = false;
  const canServe = () => !isEnding && isSignedIn() && spotify.rateLimit() === null;
  const reward = createRewardSync({
    store,
    helixReward,
    canServe,
    broadcastSettings,
    viewerWords,
  });
  spotify.onRateLimitChange(() => void reward.syncPause());

  function onQueued() {
    tellRequests();
    poller.nudge({ queue: true });
  }
  const { checkQueue } = nowPlaying;
  const { play, inspect } = createPlay({
    store,
    spotify,
    lastFm,
    requests,
    events,
    settle,
    checkQueue,
    onQueued,
    viewerWords,
  });
  const skips = createSkips({ store, spotify, requests, events, settle, tellRequests });
  const maybeHandle = createMusicCommands({
    store,
    events,
    settle,
    noteTitle: reward.noteTitle,
    play,
    ...skips,
    viewerWords,
  });

  const music = () => store.settings.music;

  /** Songs that were paid for play on when requests are switched off. */
  const isPlayerWanted = () => isSignedIn() && (music().enabled || demand.isShown() || requests.isAnyKnown());

  /** Spotify's player is followed from scratch, or no longer. */
  function followPlayer() {
    if (isPlayerWanted()) return poller.start();
    poller.stop();
    nowPlaying.clear();
  }

  const followers = [
    whenChanged(() => music().enabled, followPlayer),
    whenChanged(
      () => [takesRedeems(music()), music().redeemHideWhenPaused, isSignedIn()],
      () => void reward.syncPause(),
    ),
    whenChanged(
      () => {
        const { redeemRewardPrompt, blockedGenres, blockedArtists, blockedTitleKeywords } = music();
        return [redeemRewardPrompt, blockedGenres, blockedArtists, blockedTitleKeywords];
      },
      () => void reward.syncPrompt(),
    ),
  ];

  /** After every save: only what it changed is done anew. */
  function follow() {
    for (const follower of followers) follower();
  }

  return {
    maybeHandle,
    inspect,
    events,
    reward,
    /** Somebody signed in to Spotify, or out. */
    signInChanged() {
      followPlayer();
      follow();
    },
    resetStream: counts.resetStream,
    noteRemoval: nowPlaying.noteRemoval,
    song,
    isPlaying,
    isSignedIn,
    /** Nothing of a player that nobody is signed in to. */
    shown: () => (isSignedIn() ? nowPlaying.shown() : null),
    requests: requests.list,
    noteWatcher: demand.noteWatcher,
    notePageOpened: demand.notePageOpened,
    dryRun: (viewer: Parameters<typeof dryRun>[2]) => dryRun(music(), counts, viewer),

    state: () => readState(music(), requests),

    start() {
      followPlayer();
      timers.after(FIRST_SYNC_MS, () => void reward.syncPause());
    },
    follow,
    /** Song requests, on or off. */
    turn(enabled: boolean) {
      store.updateSettings({ music: { enabled } });
      broadcastSettings();
      void deps.refreshAppState();
      follow();
    },
    async stop() {
      timers.stop();
      poller.stop();
      const isOpen = takesRedeems(music()) && canServe();
      isEnding = true;
      // Viewers would pay for songs that nobody queues.
      if (isOpen) await reward.syncPause();
      spotify.stop();
    },
  };
}
export type Music = ReturnType<typeof createMusic>;
