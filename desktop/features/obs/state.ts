import type { ObsStreamStatus } from '#shared/contract/obs.ts';
import { type Members, own, toText } from '#shared/settings/rules.ts';
import type { Emit } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import type { Store } from '../../store/index.ts';
import { createHealth, numberIn } from './health.ts';
import type { StreamUsage } from './streamUsage.ts';

const fresh = (): Omit<ObsStreamStatus, 'reason' | 'elsewhere'> => ({
  connected: false,
  active: false,
  reconnecting: false,
  state: 'idle',
  failedAt: 0,
  durationMs: 0,
  timecode: '',
  bitrateKbps: 0,
  droppedPct: 0,
  skippedFrames: 0,
  totalFrames: 0,
  congestion: 0,
  cpuPct: 0,
  fps: 0,
  scene: '',
  sendsTo: null,
  updatedAt: 0,
});

interface Deps {
  store: Pick<Store, 'settings'>;
  emit: Emit;
  /** OBS sends again after a drop. */
  onBack: () => void;
  reports: StreamUsage;
  /** OBS may never follow a start through, as with a bad stream key. */
  transitionMs: number;
}

/** What is known of OBS's stream. The streamer's actions hear of every change, whether an event or a poll saw it. */
export function createStreamState({ store, emit, onBack, reports, transitionMs }: Deps) {
  const health = createHealth();
  let status = fresh();
  let changingSince = 0;

  function tell(type: string, fields: object = {}) {
    const { scene, bitrateKbps, droppedPct } = status;
    const now = { obsScene: scene, obsBitrateKbps: bitrateKbps, obsDroppedPct: droppedPct };
    guard('obs-stream', 'emit', () => emit({ type, platform: 'obs', ...now, ...fields }));
  }
  function tellEnd() {
    reports.ended();
    tell('obs_stream_stopped');
  }

  function settle(active: boolean, reconnecting: boolean) {
    const before = { ...status };
    Object.assign(status, { active, reconnecting });
    if (active !== before.active) {
      health.reset();
      Object.assign(status, { bitrateKbps: 0, droppedPct: 0 });
      if (!active) return tellEnd();
      reports.started();
      tell('obs_stream_started');
    }
    if (reconnecting && !before.reconnecting) tell('obs_stream_reconnecting');
    if (!reconnecting && before.reconnecting) onBack();
  }
  const settledState = () => (status.reconnecting ? 'reconnecting' : status.active ? 'live' : 'idle');
  function settleState() {
    if (status.active) status.failedAt = 0;
    else if (status.state === 'starting') status.failedAt = Date.now();
    status.state = settledState();
  }

  function change(state: 'starting' | 'stopping') {
    status.state = state;
    status.failedAt = 0;
    // It may have been changed since OBS was asked last.
    if (state === 'starting') status.sendsTo = null;
    changingSince = performance.now();
  }
  /** The goal isn't reached yet, and there is still time. */
  const isChanging = () =>
    status.state === (status.active ? 'stopping' : 'starting') &&
    performance.now() - changingSince <= transitionMs;

  return {
    now: () => status,
    /** It streams, or begins to. */
    isOn: () => status.active || status.state === 'starting',
    /** With every link that comes or goes. */
    reset(known: Partial<typeof status> = {}) {
      status = { ...fresh(), ...known };
      health.reset();
    },
    tellEnd,
    change,
    /** OBS refused a start or an end, and said why. */
    refused() {
      status.state = settledState();
    },

    /** OBS's answer to "GetStreamStatus". */
    apply(answer: Members) {
      Object.assign(status, {
        durationMs: numberIn(answer.outputDuration),
        timecode: toText(answer.outputTimecode),
        congestion: numberIn(answer.outputCongestion),
        skippedFrames: numberIn(answer.outputSkippedFrames),
        totalFrames: numberIn(answer.outputTotalFrames),
      });
      settle(Boolean(answer.outputActive), Boolean(answer.outputReconnecting));
      if (!isChanging()) settleState();
      if (!status.active) return;
      const { bitrateKbps, droppedPct, isAlarm } = health.read(answer, store.settings.obsControl.dropWarnPct);
      Object.assign(status, { droppedPct, ...(bitrateKbps !== null && { bitrateKbps }) });
      if (isAlarm) tell('obs_dropped_frames', { value: droppedPct });
    },

    /** OBS's own word for the state of its stream. */
    outputChanged(word: string) {
      switch (word.replace('OBS_WEBSOCKET_OUTPUT_', '')) {
        case 'STARTING':
          return change('starting');
        case 'STOPPING':
          return change('stopping');
        case 'STARTED':
          settle(true, false);
          break;
        case 'STOPPED':
          settle(false, false);
          Object.assign(status, { durationMs: 0, timecode: '' });
          break;
        case 'RECONNECTING':
          settle(status.active, true);
          break;
        case 'RECONNECTED':
          settle(status.active, false);
          break;
      }
      settleState();
    },

    /** False when it was on air already. */
    sceneChanged(scene: string) {
      const { scene: previous, active } = status;
      if (!scene || scene === previous) return false;
      status.scene = scene;
      if (active) reports.switchedScene();
      tell('obs_scene_changed', { obsPreviousScene: previous, value: scene, obsCanvas: 'main' });
      return true;
    },
    verticalSceneChanged(data: unknown) {
      const scene = toText(own(data, 'scene'));
      const obsPreviousScene = toText(own(data, 'previous'));
      if (!scene) return;
      tell('obs_scene_changed', { obsScene: scene, obsPreviousScene, value: scene, obsCanvas: 'vertical' });
    },
  };
}
