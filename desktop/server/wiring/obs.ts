/*
 * Builds the connection to OBS and the parts that hang on it, then returns them together with the
 * hooks of a Wired. Stream status flows from the stream through note to the hub's live state and
 * by broadcast to the pages, while stream events pass through emit, which updates that state and
 * tells the hub before passing them on. The callbacks share the one stream, so they may run only
 * after it has been created.
 */
import type { ObsStreamStatus } from '#shared/contract/obs.ts';
import { createObsWs } from '../../connectors/obsWs/index.ts';
import {
  createObsFix,
  createObsLink,
  createObsOutput,
  createObsPlugin,
  createObsProgram,
  createObsStream,
  OBS_DROP,
  obsWord,
} from '../../features/obs/index.ts';
import type { Happening } from '../../hub/index.ts';
import { featuresOn } from '../../logs/usageObs.ts';
import { mountObsRoutes } from '../routes/obs.ts';
import type { Ground, Wired } from './ground.ts';

/** The link to OBS, the stream that it sends, and OBS as a program of this PC. */
export function wireObs(ground: Ground) {
  const { shell, switches, service, store, crashLogger, hub, usage, t } = ground;
  const { broadcast } = hub;
  const obs = createObsWs({ t });
  const output = createObsOutput(obs);
  const fix = createObsFix({ obs, t });
  const plugin = createObsPlugin({
    obs,
    website: service.address,
    pretends: switches.testPort !== null,
  });
  const program = createObsProgram({
    userDataDir: shell.paths.userData(),
    shell,
    onOpened: () => void obs.retryNow(),
  });
  /** The programs of another PC can't be seen here. */
  const isOpen = () => (obs.elsewhere() ? null : program.peek());

  const dropIsOver = () => hub.tell('noticeSettled', OBS_DROP);
  const note = (status: ObsStreamStatus, isOver = false) =>
    hub.live.noteSender('obs', obsWord(status, isOver), status.state === 'starting');
  // It reads stream, a const declared below. createObsStream gets emit as a callback and must not
  // call it before returning, or the read throws. hub.emit comes last, so whoever hears the event
  // finds the live word and the drop notice already brought up to date.
  function emit(happening: Happening) {
    if (happening.type === 'obs_stream_started') note(stream.getStatus());
    if (happening.type === 'obs_stream_stopped') {
      note(stream.getStatus(), true);
      dropIsOver();
    }
    if (happening.type === 'obs_stream_reconnecting') hub.tell('obsStreamDropped');
    hub.emit(happening);
  }
  const stream = createObsStream({
    obs,
    isOpen: program.look,
    store,
    onStatus(status) {
      note(status);
      broadcast('obsStream', { status });
    },
    emit,
    onBack: dropIsOver,
    usage: {
      feature: usage.feature,
      obsSnapshot: () => usage.obsSnapshot(obs),
      featuresOn: () => featuresOn(store.settings),
    },
    noteFail: crashLogger.noteFail,
  });

  const link = createObsLink({ store, obs, stream, broadcast, tell: hub.tell, t });
  /** Viewers may still see what stands in for an OBS that was lost in mid-stream. */
  async function endStream() {
    const status = await stream.stop();
    // Told only when the stop has left the stream inactive; a stop that leaves it active returns
    // its status without a word to the hub.
    if (!status.active) hub.tell('obsStreamEnded');
    return status;
  }
  const isStreaming = () => stream.getStatus().active;

  const wired: Wired = {
    hello: { obsStream: stream.getStatus },
    obsState: () => ({ connected: obs.isConnected(), streaming: isStreaming() }),
    // Wherever it sends to.
    sendsTo: isStreaming,
    routes: ({ route }) => mountObsRoutes(route, { t, obs, link, stream, isOpen, endStream }),
    start: link.apply,
    settingsSaved: link.apply,
    stop() {
      obs.disconnect();
      stream.shutdown();
    },
  };
  return { ...wired, obs, link, stream, program, isOpen, output, plugin, fix };
}
