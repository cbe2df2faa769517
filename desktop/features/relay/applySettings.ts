import { guard } from '../../lib/guard.ts';
import { oneAfterAnother } from '../../lib/oneAfterAnother.ts';
import type { Store } from '../../store/index.ts';
import type { ObsOutput } from '../obs/index.ts';
import type { BrbClip } from './brb/brbClip.ts';
import type { Engine } from './engine.ts';
import type { ObsFeeder } from './obs/feeder.ts';
import type { settingsInForce } from './settingsInForce.ts';
import type { Tools } from './tools.ts';

interface Deps {
  store: Pick<Store, 'settings' | 'relay' | 'setRelayStartsWithPlatform'>;
  inForce: () => ReturnType<typeof settingsInForce>;
  tools: Pick<Tools, 'arePresent'>;
  output: ObsOutput;
  engine: Pick<Engine, 'channel' | 'start' | 'stop' | 'status'>;
  brb: Pick<BrbClip, 'refresh' | 'protection' | 'preparePlain' | 'cleanUp'>;
  feeder: Pick<ObsFeeder, 'settingsSaved'>;
  publish(): void;
}

/** Brings the media server, the platforms and OBS in step with the settings, one change after the other. */
export function createApplySettings(deps: Deps) {
  const { store, inForce, tools, output, engine, brb, feeder, publish } = deps;
  const { channel } = engine;
  let applying = 0;
  let isOver = false;

  const converge = oneAfterAnother(async () => {
    if (isOver) return;
    const { enabled, protection, holdMin } = inForce();
    if (store.settings.relay.enabled) store.setRelayStartsWithPlatform(false);
    channel.setDestinations(store.relay.destinations);
    channel.setHold(holdMin * 60_000, protection);
    if (!enabled) {
      channel.arm(false);
      await feeder.settingsSaved();
      await engine.stop();
    } else if (tools.arePresent()) {
      // Before the media server runs: the platforms wait from the first moment on.
      channel.arm(true);
      if (protection) {
        await guard('relay', "reading OBS's output", output.read);
        brb.refresh();
        // OBS may stream before that screen is made.
        if (!engine.status().running) await engine.start(brb.protection());
        await brb.preparePlain();
      }
      await engine.start(protection ? brb.protection() : {});
      await brb.cleanUp();
      await feeder.settingsSaved();
    }
    publish();
  });

  return {
    async apply() {
      applying++;
      await guard('relay', 'apply', converge);
      applying--;
    },
    /** No setting was changed that may start the media server anew. */
    isSettled: () => applying === 0,
    /** Nothing is started any more. */
    end() {
      isOver = true;
    },
  };
}
