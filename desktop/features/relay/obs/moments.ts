import { isDeepStrictEqual } from 'node:util';
import { FEEDS } from '#shared/relay/destinations.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import { guard } from '../../../lib/guard.ts';
import type { ObsOutput } from '../../obs/index.ts';
import type { Engine } from '../engine.ts';
import type { Gatekeeper } from '../gate/gatekeeper.ts';
import type { settingsInForce } from '../settingsInForce.ts';
import type { ObsFeeder } from './feeder.ts';

interface Deps {
  gate: Pick<Gatekeeper, 'isPrivate'>;
  engine: Pick<Engine, 'channel' | 'endSession' | 'isTurnedAway'>;
  feeder: Pick<ObsFeeder, 'catchUp' | 'noteOpened' | 'readTarget'>;
  obs: Pick<ObsWs, 'isConnected' | 'elsewhere' | 'getStreamStatus'> & { output: ObsOutput };
  inForce: () => ReturnType<typeof settingsInForce>;
  /** The relay's stream is the video's. */
  isVideoOn(): boolean;
  /** OBS sends another picture or sound than before. */
  onFormat(): void;
  publish(): void;
}

/** What the relay makes of OBS's news. */
export function createObsMoments(deps: Deps) {
  const { gate, engine, feeder, obs, inForce, isVideoOn, onFormat, publish } = deps;

  /** One on another PC can't stream to here: what it does says nothing of this stream. */
  const isElsewhere = () => obs.elsewhere() !== '';

  /** A private test ends with the program's stream, and a broken line is no end: an OBS that is linked knows. */
  async function noteEnd(hasHungUp: boolean) {
    if (!gate.isPrivate()) return;
    if (inForce().ingestApp === 'obs' && obs.isConnected() && !isElsewhere()) {
      const { outputActive, outputReconnecting } = await obs.getStreamStatus();
      const { feeds } = engine.channel.status();
      const isSentByAnother = !hasHungUp && FEEDS.some(feed => feeds[feed].online);
      if (outputActive || outputReconnecting || isSentByAnother) return;
    } else if (!hasHungUp) return;
    engine.endSession();
  }

  async function follow() {
    const { enabled, protection } = inForce();
    const before = obs.output.known();
    if (enabled && protection) await guard('relay', "reading OBS's output", obs.output.read);
    if (!isDeepStrictEqual(obs.output.known(), before)) onFormat();
    await guard('relay', 'looking for the end of the test', () => noteEnd(false));
    await feeder.catchUp();
    publish();
  }

  return {
    noteEnd,
    /** It is there, or has another profile open. */
    changed() {
      feeder.noteOpened();
      return follow();
    },
    /** Its settings may have been changed in OBS since. */
    async started() {
      if (!obs.isConnected()) return;
      await guard('relay', "reading OBS's target", feeder.readTarget);
      publish();
    },
    /** It has stopped streaming. */
    ended() {
      // It streams elsewhere then: the relay's stream is the video's. Or it must stop to change what keeps it out.
      const isOther = isElsewhere() || (gate.isPrivate() && inForce().ingestApp !== 'obs');
      if (!isVideoOn() && !engine.isTurnedAway() && !isOther) engine.endSession();
      return follow();
    },
  };
}
