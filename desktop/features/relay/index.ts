import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Broadcast } from '#shared/contract/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { streamAppName } from '#shared/streamApps/index.ts';
import type { Protection, RelayPorts } from '../../connectors/mediaMtx/index.ts';
import type { Emit } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import { oneAfterAnother } from '../../lib/oneAfterAnother.ts';
import { createPrograms } from '../../lib/programs.ts';
import type { Notifications } from '../../notices/notifications.ts';
import type { Store } from '../../store/index.ts';
import { createAlerts } from './alerts.ts';
import { createDestinations, type KeyAccounts, type KeySources } from './destinations.ts';
import { createEngine, toolIn } from './engine.ts';
import { settingsInForce } from './inForce.ts';
import { createStatus } from './status.ts';

export type { KeyAccounts, KeySources } from './destinations.ts';

/** OBS's usual sound, which the picture that stands in for the stream has too. */
const STAND_IN = { file: '', audio: { sampleRate: 48_000, channelCount: 2 } };
const PROTECTED: Protection = { main: STAND_IN, vertical: STAND_IN };

interface Deps {
  userDataDir: string;
  /** Holds FFmpeg and MediaMTX. */
  toolsDir: string;
  ports: RelayPorts;
  store: Pick<Store, 'settings' | 'relay' | 'setRelayDestinations' | 'getRelayDestinationsPublic'>;
  broadcast: Broadcast;
  emit: Emit;
  notifications: Pick<Notifications, 'add' | 'resolveByKey'>;
  /** The usage reports. */
  noteFeature(label: string, detail: string): unknown;
  obs: { isConnected(): boolean; isOpen(): boolean | null };
  keySources: KeySources;
  keyAccounts: KeyAccounts;
  t: Translate;
}

/** Takes the one stream that OBS sends to this PC, and sends it on to every platform that the streamer has added. */
export function createRelay(deps: Deps) {
  const { userDataDir, toolsDir, ports, store, noteFeature, keySources, t } = deps;
  const programs = createPrograms();
  const inForce = () => settingsInForce(store.settings.relay);
  const alerts = createAlerts(deps);
  let wasLive = false;
  let ended = false;

  const engine = createEngine({
    programs,
    toolsDir,
    workDir: join(userDataDir, 'relay'),
    ports,
    sourceName: () => streamAppName(inForce().ingestApp, t),
    t,
    onChange() {
      status.publish();
      noteGoingLive();
    },
    onEvent: alerts.tell,
    onTrouble: sentence => alerts.notify(sentence, 'error'),
    onRestartDue: () => void apply(),
  });
  const { channel } = engine;
  const destinations = createDestinations({
    store,
    keySources,
    t,
    onSaved(list) {
      channel.setDestinations(list);
      status.publish();
    },
  });

  const toolsPresent = () =>
    (['ffmpeg', 'mediamtx'] as const).every(name => existsSync(toolIn(toolsDir, name)));

  const status = createStatus({ ...deps, engine, inForce, toolsPresent });

  function noteGoingLive() {
    const live = new Set(status.platformsIn('live'));
    if (live.size > 0 && !wasLive) noteFeature('Relay on this PC sends', `${[...live].join(', ')} from OBS`);
    wasLive = live.size > 0;
  }

  const converge = oneAfterAnother(async () => {
    if (ended) return;
    const { enabled, protection, holdMin } = inForce();
    channel.setDestinations(store.relay.destinations);
    channel.setHoldMs(holdMin * 60_000);
    if (!enabled) {
      channel.arm(false);
      await engine.stop();
    } else if (toolsPresent()) {
      // Before the media server runs: the platforms wait from the first moment on.
      channel.arm(true);
      await engine.start(protection ? PROTECTED : {});
    }
    status.publish();
  });
  const apply = () => guard('relay', 'apply', converge);

  return {
    /** Brings everything in step with the settings. */
    apply,
    getStatus: status.get,
    saveDestination: destinations.save,
    /** With the stream key of the platform's connected account. */
    withFetchedKey: destinations.withFetchedKey,
    removeDestination: destinations.remove,
    startDestination: channel.startDestination,
    stopDestination: channel.stopDestination,
    onObsConnected: status.publish,
    onObsStreamEnded: () => channel.endSession(Date.now()),
    sendsTo: (platform: string) => status.platformsIn('live').includes(platform),
    /** A stream is on its way to a platform, or would be if that one answered. */
    isSending: () => status.platformsIn('connecting', 'live', 'reconnecting').length > 0,

    async stop() {
      ended = true;
      await engine.stop();
      // A start that was under way may have got past that.
      await apply();
      await engine.stop();
      status.stop();
      await programs.stopAll();
    },
  };
}
export type Relay = ReturnType<typeof createRelay>;
