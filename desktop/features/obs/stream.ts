import type { ObsLinkStatus, ObsStreamStatus } from '#shared/contract/obs.ts';
import { msg } from '#shared/msg.ts';
import { type Members, toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../connectors/obsWs/index.ts';
import type { Emit } from '../../hub/index.ts';
import { createTimers } from '../../lib/timers.ts';
import type { Store } from '../../store/index.ts';
import { numberIn, oneDecimal } from './health.ts';
import { createMissing } from './missing.ts';
import { sendsToFrom } from './sendsTo.ts';
import { createStreamState } from './state.ts';
import { createStreamUsage, type Usage } from './streamUsage.ts';

const TIMES = {
  /** How often OBS is asked while it streams, and while it doesn't. */
  liveMs: 2000,
  idleMs: 6000,
  transitionMs: 20_000,
  /** How often to look for an OBS that was lost in mid-stream. */
  missingMs: 15_000,
};

interface Deps {
  obs: ObsWs;
  /** Looks whether OBS runs on this PC; null where that can't be told. */
  isOpen: () => Promise<boolean | null>;
  store: Pick<Store, 'settings'>;
  onStatus(status: ObsStreamStatus): void;
  emit: Emit;
  /** OBS sends again after a drop. */
  onBack: () => void;
  usage: Usage;
  noteFail: (tag: string, error: unknown) => unknown;
  times?: typeof TIMES;
}

/** Starts, stops and watches the stream that OBS sends. The app itself sends no picture. */
export function createObsStream(deps: Deps) {
  const { obs, isOpen, store, onStatus, emit, onBack, usage, noteFail, times = TIMES } = deps;
  const reports = createStreamUsage(usage);
  const state = createStreamState({ store, emit, onBack, reports, transitionMs: times.transitionMs });
  const missing = createMissing({
    isOpen: async () => (obs.elsewhere() ? null : isOpen()),
    everyMs: times.missingMs,
  });
  const timers = createTimers();
  let dropPoll = () => {};
  let isPolling = false;
  /** Rises with all that OBS says by itself: an answer to an earlier question is outdated. */
  let news = 0;
  /** Until the next change. */
  const waiting: (() => void)[] = [];
  /** What the actions were last told of a stream whose link was lost. Null: there was none. */
  let lastTold: boolean | null = null;

  const getStatus = (): ObsStreamStatus => {
    const status = structuredClone(state.now());
    const reason = status.connected ? '' : (obs.failureReason() ?? '');
    return { ...status, reason, elsewhere: obs.elsewhere() };
  };
  function publish() {
    state.now().updatedAt = Date.now();
    onStatus(getStatus());
    for (const resolve of waiting.splice(0)) resolve();
  }
  const noting = (what: string) => (error: Error) => void noteFail(`obs-stream.${what}`, error);

  async function ask(question: () => Promise<Members>): Promise<Members> {
    const before = news;
    const answer = await question();
    return news === before ? answer : ask(question);
  }
  const askTarget = () => ask(() => obs.request('GetStreamServiceSettings'));

  async function look() {
    state.apply(await ask(obs.getStreamStatus));
    const { active } = state.now();
    const stats = active && (await obs.getStats().catch(() => null));
    if (stats) {
      const cpuPct = oneDecimal(numberIn(stats.cpuUsage));
      Object.assign(state.now(), { cpuPct, fps: Math.round(numberIn(stats.activeFps)) });
    }
    // A stream goes where it went at its start, whatever is set in OBS since.
    if (state.isOn() && state.now().sendsTo) return;
    const service = await askTarget().catch(noting('service-settings'));
    if (!service) return;
    const isPcChosen = store.settings.relay.where === 'pc';
    state.now().sendsTo = sendsToFrom(service, { isElsewhere: obs.elsewhere() !== '', isPcChosen });
  }
  async function poll() {
    if (!isPolling && obs.isConnected()) {
      isPolling = true;
      await look().then(publish, ({ message }: Error) => {
        if (!/not connected|disconnected/i.test(message)) console.warn('[obs-stream] poll failed:', message);
      });
      isPolling = false;
    }
    schedule();
  }
  function schedule() {
    const { connected, active, reconnecting } = state.now();
    dropPoll();
    if (connected) dropPoll = timers.after(active || reconnecting ? times.liveMs : times.idleMs, poll);
  }

  async function linkUp() {
    const isNews = lastTold !== null;
    state.reset({ connected: true, active: lastTold === true });
    lastTold = null;
    reports.connected();
    void missing.linked();
    const scene = await obs.getCurrentScene().catch(noting('scene'));
    state.now().scene ||= scene ?? '';
    const answer = await ask(obs.getStreamStatus).catch(noting('status-read'));
    if (answer) {
      // What ran before the app could look is no news.
      if (!isNews) state.now().active = Boolean(answer.outputActive);
      state.now().reconnecting = Boolean(answer.outputReconnecting);
      state.apply(answer);
    }
    publish();
    void poll();
  }

  function linkDown() {
    dropPoll();
    if (state.now().active) {
      console.warn(
        '[obs-stream] lost the OBS connection while OBS was live; the stream itself may still be going',
      );
      lastTold = true;
      missing.lost(() => {
        lastTold = false;
        state.tellEnd();
      });
    }
    state.reset();
    publish();
  }

  async function turn(to: 'starting' | 'stopping', ask: () => Promise<unknown>) {
    state.change(to);
    publish();
    try {
      await ask();
    } catch (error) {
      state.refused();
      publish();
      throw error;
    }
    schedule();
    return getStatus();
  }
  function requireLink() {
    if (!obs.isConnected()) throw new Error(msg('OBS is not connected'));
  }
  async function start() {
    requireLink();
    return state.now().active ? getStatus() : turn('starting', obs.startStream);
  }
  /** OBS takes a start at once, and says seconds later that it couldn't reach its server. */
  async function startForSure() {
    await start();
    while (state.now().state === 'starting') await new Promise<void>(resolve => waiting.push(resolve));
    if (!state.isOn()) throw new Error(msg('OBS did not start the stream'));
  }
  async function stop() {
    requireLink();
    const { active, state: phase } = state.now();
    return active || phase === 'starting' ? turn('stopping', obs.stopStream) : getStatus();
  }

  return {
    getStatus,
    start,
    stop,
    /** A step of the streamer's actions: "start", "stop" or "toggle", each only where the streamer lets actions do it. */
    async fromAction(mode = 'toggle') {
      const asked = mode.toLowerCase();
      const wanted = asked === 'toggle' ? (state.now().active ? 'stop' : 'start') : asked;
      const { allowStartFromActions, allowStopFromActions } = store.settings.obsControl;
      switch (wanted) {
        case 'start':
          if (allowStartFromActions !== false) return startForSure();
          throw new Error('starting the stream from actions is turned off');
        case 'stop':
          if (allowStopFromActions === true) return stop();
          throw new Error('stopping the stream from actions is turned off');
        default:
          throw new Error(`unknown stream mode "${mode}"`);
      }
    },

    async onObsStatus({ state: link }: ObsLinkStatus) {
      const isUp = link === 'connected';
      if (isUp === state.now().connected) return;
      if (isUp) await linkUp();
      else linkDown();
    },
    onObsEvent(type: string, data: Members) {
      if (type === 'StreamStateChanged') {
        news++;
        state.outputChanged(toText(data.outputState));
        publish();
        // Until it is known where it goes, it may be a private test.
        if (state.isOn() && !state.now().sendsTo) void poll();
        else schedule();
      } else if (type === 'ExitStarted' && state.now().active) {
        // It says nothing of its stream any more, and has asked the streamer about it.
        dropPoll();
        state.outputChanged('STOPPING');
        state.outputChanged('STOPPED');
        publish();
      } else if (type === 'CurrentProgramSceneChanged') {
        if (state.sceneChanged(toText(data.sceneName))) publish();
      } else if (type === 'VendorEvent' && data.vendorName === 'sendaro-vertical') {
        if (data.eventType === 'scene_changed') state.verticalSceneChanged(data.eventData);
      }
    },

    /** Once the link is down. */
    shutdown() {
      timers.stop();
      missing.stop();
      reports.stop();
    },
  };
}
export type ObsStream = ReturnType<typeof createObsStream>;
