/*
 * Gathers everything the deck's keys show into one `DeckState`. A read takes the keys in view,
 * asks OBS, chat and relay side by side, and only then the music, since that depends on whether
 * OBS is connected. Answers from outside are kept for a while and shared between reads, so
 * `forget` has to follow a press, or the keys would go on showing the old state. The presses use
 * `relay` and `beforeBreak` from here too, and so work with the same relay answer and the same
 * memory of the time before a break.
 */
import type { DeckKeySettings } from '#shared/contract/deck.ts';
import { own, toNumber } from '#shared/settings/rules.ts';
import { ttsEnabledAny } from '#shared/speechCatalog.ts';
import type { DeckState } from '../catalog/index.ts';
import { createBeforeBreak } from './beforeBreak.ts';
import type { Handed } from './handed.ts';
import type { ObsReadings } from './obsReadings.ts';
import { platformsOf } from './platformState.ts';
import { createReading } from './reading.ts';
import { createStreamState } from './streamState.ts';

/** What a moderator changes there shows within ten seconds. */
const CHAT_MODES_MS = 9000;
/**
 * Kept just under a second, so a read that comes once a second finds the answer expired and asks
 * again.
 */
const RELAY_MS = 900;
const SONG_MS = 1000;

export interface AskedKey {
  id: string;
  settings: DeckKeySettings;
}

/**
 * These ids serve twice: they decide whether chat is asked at all, and which presses throw its
 * answer away.
 */
const CHAT_MODE_KEYS = ['slow', 'emoteonly', 'subonly', 'followersonly'];

/** Reads of the app what the keys show, and asks outside only for keys that somebody looks at. */
export function createState(handed: Handed, readings: ObsReadings) {
  const { store, obs, relay, twitch, shield, speech, music, polls, timers } = handed;
  const beforeBreak = createBeforeBreak(handed.keeper);
  const streamState = createStreamState(handed);
  const relayStatus = createReading({ ask: relay.status, everyMs: RELAY_MS });
  const chatModes = createReading({ ask: twitch.getChatSettings, everyMs: CHAT_MODES_MS });
  const songPlays = createReading({ ask: music.isPlaying, everyMs: SONG_MS });
  /** Only our plugin in OBS knows, and says so when it changes. */
  let verticalScene = '';

  // Parts that no key needs, or that gave no answer, are left out of the result instead of being
  // set to a default. Scenes are read in any case, since `beforeBreak` needs them even when no
  // scene key is in view.
  async function readObs(keys: readonly AskedKey[]): Promise<DeckState['obs']> {
    if (!obs.isConnected()) return { connected: false };
    const shows = (id: string) => keys.some(key => key.id === id);
    const when = async <T>(isShown: boolean, read: () => Promise<T>) => (isShown ? read() : undefined);
    // Only microphone keys with an input of their own count here; one without shows the special
    // `mic`. Two keys with the same input read it twice and end up as one entry in `inputs`.
    const chosen = keys.flatMap(({ id, settings }) => (id === 'mic' && settings.mic ? settings.mic : []));
    // The fixed reads come first and in the order of the names on the left. `inputs` takes the
    // rest, so `inputs[0]` belongs to `chosen[0]`; a new read has to go before the spread, in both
    // lists at the same place.
    const [scenes, vscenes, mic, recording, replay, visible, ...inputs] = await Promise.all([
      readings.scenes(),
      when(shows('vscene'), readings.verticalScenes),
      when(shows('mic') || shows('brb'), () => readings.special('mic')),
      when(shows('record'), readings.recording),
      when(shows('replay'), readings.replay),
      when(shows('source'), readings.visible),
      ...chosen.map(readings.soundOf),
    ]);
    if (scenes) beforeBreak.sceneChanged(scenes.current);
    return {
      connected: true,
      ...(scenes && { scenes: scenes.names, current: scenes.current }),
      ...(shows('vscene') && { vertical: vscenes !== undefined, vscenes, vcurrent: verticalScene }),
      ...(mic && { mic }),
      ...(recording !== undefined && { recording }),
      ...(replay !== undefined && { replay }),
      ...(visible && { visible }),
      inputs: Object.fromEntries(chosen.map((name, index) => [name, inputs[index]])),
    };
  }

  async function readChat(keys: readonly AskedKey[]): Promise<DeckState['chat']> {
    const isShown = twitch.isSignedIn() && keys.some(({ id }) => CHAT_MODE_KEYS.includes(id));
    if (!isShown) return { shield: shield.isActive() };
    const modes = await chatModes.now();
    // Nothing but a literal true turns a mode on. With `slow_mode` on and a wait of 30, `slow` is
    // 30; with it off, `slow` is 0 whatever the wait says.
    const is = (mode: string) => own(modes, mode) === true;
    return {
      slow: is('slow_mode') ? toNumber(own(modes, 'slow_mode_wait_time')) || 0 : 0,
      emoteOnly: is('emote_mode'),
      subOnly: is('subscriber_mode'),
      followersOnly: is('follower_mode'),
      shield: shield.isActive(),
    };
  }

  /** A deck shows its keys all day, and all copies share Spotify's quota: while OBS is closed, only a press asks. */
  async function readSong(keys: readonly AskedKey[], obsState: DeckState['obs']) {
    const isWanted = obsState?.connected || !music.isSignedIn();
    return isWanted && keys.some(({ id }) => id === 'songskip') ? songPlays.now() : undefined;
  }

  function readFun(): DeckState['fun'] {
    const { chatPoll } = polls.getState();
    // The first timer on the overlay wins. It shows time left only while it runs or is paused, and
    // 0 in any other state.
    const timer = timers.list().find(({ showOnOverlay }) => showOnOverlay);
    const isUnderWay = timer?.state === 'running' || timer?.state === 'paused';
    return {
      poll: chatPoll?.status === 'active' ? { left: chatPoll.endsAt - Date.now() } : null,
      timer: timer && { running: timer.state === 'running', left: isUnderWay ? timer.remainingMs : 0 },
    };
  }

  return {
    async read(keys: readonly AskedKey[]): Promise<DeckState> {
      const [obsState, chat, sending] = await Promise.all([readObs(keys), readChat(keys), relayStatus.now()]);
      const { settings } = store;
      // In the cloud, the account says whether it is on. An older one doesn't say, and sends.
      const isRelayOn = Boolean(sending) && sending?.enabled !== false;
      // The queue leaves out the line being spoken: a size of 3 with one of them current shows 2.
      // `playing` is awaited last, so a slow answer about the song holds back the whole state.
      return {
        app: true,
        stream: streamState((isRelayOn && sending) || null),
        obs: obsState,
        twitch: { connected: twitch.isSignedIn(), live: handed.live().platforms.twitch?.live === true },
        platforms: platformsOf(sending ?? null, isRelayOn),
        chat,
        censor: settings.censor.enabled,
        testAlertsBlocked: settings.productionMode !== false,
        tts: { on: ttsEnabledAny(settings.tts), queue: speech.size() - (speech.current() ? 1 : 0) },
        music: {
          requests: settings.music.enabled,
          playing: await readSong(keys, obsState),
        },
        fun: readFun(),
        actions: settings.actions.items.map(({ id, name, enabled }) => ({ id, name, enabled })),
      };
    },
    /** After a press, the next reading is a new one. */
    forget(pressed: string) {
      readings.forget();
      relayStatus.forget();
      // Other presses leave the chat modes alone, so they cost no extra request to Twitch.
      if (pressed === 'shield' || CHAT_MODE_KEYS.includes(pressed)) chatModes.forget();
    },
    beforeBreak,
    // The name is pushed in from outside, as no read here fetches it. Until the first call it is
    // empty.
    verticalSceneChanged(scene: string) {
      verticalScene = scene;
    },
    relay: relayStatus.now,
  };
}
export type ReadState = ReturnType<typeof createState>;
