import { startServer } from '../test/server.ts';
import { startObs } from '../test/services/obs.ts';
import { startStreamDeck } from '../test/services/streamDeck.ts';
import { median } from './hub.ts';
import type { Measure } from './run.ts';

const TIMES = 60;

/** A whole XL that asks for its pictures, with all that the deck and OBS themselves cost in this process. */
export async function run(): Promise<Measure[]> {
  const obs = await startObs();
  const { port, state } = obs;
  const app = await startServer({
    prepare: store =>
      store.updateSettings({
        actions: { obs: { enabled: true, host: 'localhost', port, password: state.password } },
      }),
  });
  const deck = await startStreamDeck({ port: app.port });
  // It asks when it is told to.
  deck.state.isPluggedIn = false;
  const times: number[] = [];
  for (let turn = 0; turn < TIMES; turn++) {
    // Some keys look different each time.
    state.scene = turn % 2 ? 'Live' : 'Starting soon';
    obs.tell('CurrentProgramSceneChanged', { sceneName: state.scene });
    const before = process.cpuUsage();
    await deck.look();
    const { user, system } = process.cpuUsage(before);
    times.push((user + system) / 1000);
  }
  const cost = median(times.slice(TIMES / 3));
  await deck.stop();
  await app.end();
  await obs.stop();
  return [
    {
      what: `the ${deck.keys.size} keys of a Stream Deck XL, drawn once`,
      result: `${cost.toFixed(1)} ms`,
      goal: 'under 10 ms',
      ok: cost < 10,
    },
  ];
}
