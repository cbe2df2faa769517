/*
 * Plays the bridge's HTTP API on one plain server, which also answers as the discovery service.
 * For the newer kind a secure line stands in front of that server, and `host` then names the line
 * instead. A test presses the button through `state`, the app fetches the key and sends it in the
 * path from then on. Accepted changes are merged into the lamps and also kept in `changes`, in
 * order.
 */
import { type Members, toText } from '#shared/settings/rules.ts';
import { BRIDGE_ID, ROOT } from './hue/certificate.ts';
import { startSecureLine } from './hue/secureLine.ts';
import { startStandIn } from './standIn.ts';

/**
 * An error comes in the body as a list, and no status is set: a caller has to read the body to
 * notice it.
 */
const refused = (type: number, description: string) => ({
  body: [{ error: { type, address: '/', description } }],
});

/**
 * A Philips Hue bridge with two lamps, and the service that finds it. Its address is `host`. With `isPro` it is a newer
 * one, which speaks HTTPS alone.
 */
export async function startHue({ isPro = false } = {}) {
  const server = await startStandIn();
  const secure = isPro ? await startSecureLine(server.address) : null;
  const host = secure?.host ?? new URL(server.address).host;
  const lamp = (name: string) => ({ name, state: { on: false, bri: 254, reachable: true } as Members });
  const state = {
    /** Somebody has just pressed the button on top. */
    buttonPressed: false,
    key: 'SECRET-hue',
    lights: new Map([
      ['1', lamp('Desk')],
      ['2', lamp('Wall')],
    ]),
    /** Every change, with the light's number or "all". */
    changes: [] as [light: string, change: unknown][],
  };

  function change(light: string, wanted: Members) {
    // Checked before any lamp is touched, so a refused change leaves neither a new state nor an
    // entry in `changes`.
    if (wanted.bri === 0) return refused(7, 'invalid value, 0, for parameter, bri');
    // An unknown number gives a list holding `undefined`, which the next line turns into an error.
    const lamps = light === 'all' ? [...state.lights.values()] : [state.lights.get(light)];
    if (!lamps[0]) return refused(3, `resource, /lights/${light}/state, not available`);
    // Fields that aren't named stay: `{ on: true }` on a fresh lamp leaves `bri` at 254.
    for (const one of lamps) Object.assign(one!.state, wanted);
    state.changes.push([light, wanted]);
    return { body: Object.keys(wanted).map(name => ({ success: { [name]: wanted[name] } })) };
  }
  // Wraps an answer so that it runs only with the right key in the path.
  const keyed =
    (answer: (params: Members, body: Members) => object) =>
    ({ params, body }: { params: Members; body: unknown }) =>
      params.key === state.key ? answer(params, body as Members) : refused(1, 'unauthorized user');

  // `host` already includes the real port, which differs from the one named beside it.
  server.answer('GET /', () => ({ body: [{ id: 'a', internalipaddress: host, port: 80 }] }));
  server.answer('GET /api/config', () => ({
    body: { name: 'Hue Bridge', bridgeid: BRIDGE_ID.toUpperCase() },
  }));
  // The key is given out for as long as `buttonPressed` is true; nothing here resets it.
  server.answer('POST /api', () =>
    state.buttonPressed
      ? { body: [{ success: { username: state.key } }] }
      : refused(101, 'link button not pressed'),
  );
  server.answer(
    'GET /api/:key/lights',
    keyed(() => ({ body: Object.fromEntries(state.lights) })),
  );
  server.answer(
    'PUT /api/:key/lights/:id/state',
    keyed(({ id }, body) => change(toText(id), body)),
  );
  server.answer(
    'PUT /api/:key/groups/0/action',
    keyed((_, body) => change('all', body)),
  );

  return {
    ...server,
    services: { hueDiscovery: server.address },
    host,
    state,
    /** Of its certificate. */
    roots: [ROOT],
    // Stands after the spread and so replaces the server's own `stop`, closing the secure line
    // before the server behind it.
    async stop() {
      secure?.stop();
      await server.stop();
    },
  };
}
export type HueStandIn = Awaited<ReturnType<typeof startHue>>;
