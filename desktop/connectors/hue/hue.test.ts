/*
 * Drives createHue against local bridges, where `isPro` picks one that speaks HTTPS with a
 * certificate or one that is asked by HTTP. Each test starts its bridges, then connects with a
 * host, the trusted roots and a `saved` object that stands for the stored pairing. That object is
 * shared: the connector reads it before each question, and onIdentified writes the id into it.
 */
import { afterEach, expect, test } from 'vitest';
import { startHue } from '../../../test/services/hue.ts';
import { createHue } from './index.ts';

const running: { stop(): Promise<void> }[] = [];
// splice(0) empties the list as it hands the bridges over, so the next test doesn't stop them a
// second time.
afterEach(() => Promise.all(running.splice(0).map(bridge => bridge.stop())));

async function start(isPro: boolean) {
  const bridge = await startHue({ isPro });
  running.push(bridge);
  bridge.state.buttonPressed = true;
  return bridge;
}
function connect(host: string, roots: string[], saved = { bridgeIp: host, username: '', bridgeId: '' }) {
  const onIdentified = (bridgeId: string) => void Object.assign(saved, { bridgeId });
  const hue = createHue({
    addresses: { hueDiscovery: '' },
    saved: () => saved,
    onIdentified,
    t: text => text,
    roots,
  });
  return { ...hue, saved };
}
const ID = 'c42996fffe0a1b2c';

test('a newer bridge is paired and asked by HTTPS alone, as the one that its certificate names', async () => {
  const { host, roots, state } = await start(true);
  const hue = connect(host, roots);
  const paired = await hue.pair(host);
  expect(paired).toEqual({ bridgeIp: host, username: state.key, bridgeId: ID });
  // pair only returns the pairing. Without this copy the saved username stays empty and listLights
  // throws "Hue not paired".
  Object.assign(hue.saved, paired);
  expect(await hue.listLights()).toHaveLength(2);

  // Paired when it still spoke HTTP, before its update.
  const old = connect(host, roots, { bridgeIp: host, username: state.key, bridgeId: '' });
  await old.setLight('all', { on: true });
  expect(old.saved.bridgeId).toBe(ID);
});

test('the key goes to no other device that has come to stand at the address', async () => {
  const [pro, plain] = [await start(true), await start(false)];
  const username = pro.state.key;
  // In turn: a bridge without HTTPS where an id is saved, a certificate that names another id, and
  // the right bridge with no root to vouch for it.
  for (const [bridge, roots, bridgeId] of [
    [plain, pro.roots, ID],
    [pro, pro.roots, 'c42996fffe000000'],
    [pro, [], ID],
  ] as const) {
    bridge.requests.length = 0;
    const hue = connect(bridge.host, [...roots], { bridgeIp: bridge.host, username, bridgeId });
    await expect(hue.listLights()).rejects.toThrow("isn't at its old address");
    // The key is part of the request's path, so even one refused request would have given it away.
    expect(bridge.requests).toEqual([]);
  }
});

test('an older bridge is asked by HTTP, also at an address that was copied from a browser', async () => {
  const { host, roots, state } = await start(false);
  const hue = connect(host, roots);
  expect(await hue.pair(`http://${host}/`)).toEqual({ bridgeIp: host, username: state.key, bridgeId: '' });
});

test('what is no address, and one where no bridge answers, are told as that', async () => {
  const bridge = await start(false);
  const { host, roots } = bridge;
  const hue = connect(host, roots, { bridgeIp: host, username: 'key', bridgeId: '' });
  await expect(hue.pair('my bridge')).rejects.toThrow("isn't an address");
  bridge.trouble('/api', { status: 404 });
  await expect(hue.pair(host)).rejects.toThrow('No Hue bridge answers');
  // Taken out of the list by pop, as afterEach would otherwise stop it again.
  await running.pop()!.stop();
  await expect(hue.pair(host)).rejects.toThrow('No Hue bridge answers');
  await expect(hue.listLights()).rejects.toThrow('No Hue bridge answers');
});
