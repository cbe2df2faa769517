import { expect, onTestFinished, test, vi } from 'vitest';
import type { PusherErrorKind } from '#shared/contract/relay.ts';
import { type RelayDestination, sanitize } from '#shared/relay/destinations.ts';
import { t } from '../../../src/i18n/node.ts';
import type { Happening } from '../../hub/index.ts';
import type { NoticeRequest } from '../../notices/index.ts';
import type { RelayEvent } from './channel/index.ts';
import { createDestinations, type KeySources } from './destinations/index.ts';
import { createAlerts } from './trouble/alerts.ts';

/**
 * Runs the fields through the same sanitize as saved lists, so the tests work with complete
 * destinations. The id is 'one' unless the fields bring another, which is why the bell's keys
 * below end in 'one'.
 */
const destination = (fields: Partial<RelayDestination>) => sanitize([{ id: 'one', ...fields }])[0]!;

test('what happens to a platform reaches the streamer, the bell and the actions', () => {
  const shown: string[] = [];
  const bell: string[] = [];
  const happened: Happening[] = [];
  let notice: Partial<NoticeRequest> = {};
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { tell, line } = createAlerts({
    broadcast: (_, frame) => void shown.push((frame as { text: string }).text),
    emit: event => void happened.push(event),
    notifications: {
      add({ title, dedupKey, link, cooldownMs }) {
        bell.push(`${dedupKey}: ${title}`);
        notice = { link, cooldownMs };
        return null;
      },
      resolveByKey(key) {
        bell.push(`${key} is over`);
        return null;
      },
    },
    t,
  });
  // The last run may have ended in the middle of them.
  expect(bell.splice(0)).toContain('local:unseen is over');
  const rumble = destination({ platform: 'rumble', name: 'studio' });
  // Two seconds and a call of line follow each event, because a drop isn't told at once: it first
  // has to be clear whether other platforms went down with it.
  function happens(type: RelayEvent['type'], message = '', kind: PusherErrorKind = 'dropped') {
    tell({ type, destination: rumble, error: message ? { kind, message } : null } as RelayEvent);
    vi.advanceTimersByTime(2000);
    line([], true);
  }

  // Going live shows no text, but it does clear the drop notice, which is the first 'is over' in
  // the bell.
  happens('relay_destination_live');
  happens('relay_destination_dropped', 'Rumble (studio) closed the connection.');
  happens('relay_destination_dropped', 'Your internet is down.');
  happens('relay_destination_dropped');
  happens('relay_destination_reconnected');
  happens('relay_destination_failed', 'Rumble (studio) rejected the stream key.');
  // This destination has no name, so its message is shown without one in front. Rumble's messages
  // get the name put before them only where they don't contain it already.
  const error = { kind: 'dropped' as const, message: 'The platform closed the connection.' };
  tell({ type: 'relay_destination_dropped', destination: destination({ platform: 'custom' }), error });
  vi.advanceTimersByTime(2000);
  line([], true);
  tell({ type: 'relay_feed_stopped', feed: 'main' });

  expect(shown).toEqual([
    'Rumble (studio) closed the connection. Reconnecting…',
    'Rumble (studio): Your internet is down. Reconnecting…',
    'Rumble (studio) dropped. Reconnecting…',
    'Rumble (studio) is live again.',
    'Rumble (studio) rejected the stream key. Not trying any more: fix it, then press Start next to Rumble (studio) in Platforms.',
    'The platform closed the connection. Reconnecting…',
  ]);
  // The three entries come from going live, reconnecting and failing. The drops in between put
  // nothing in the bell, as the relay was still trying.
  expect(bell).toEqual([
    'local:drop:one is over',
    'local:drop:one is over',
    'local:drop:one: Rumble (studio) stopped during your stream',
  ]);
  // It leads to where that is mended, and comes once for all tries.
  expect(notice).toEqual({ link: { connections: 'rumble' }, cooldownMs: 10 * 60_000 });
  // Index 1 is the first drop, as going live was emitted before it.
  expect(happened[1]).toMatchObject({
    type: 'relay_destination_dropped',
    platform: 'relay',
    relayPlatform: 'rumble',
    relayDestination: 'studio',
    relayError: 'Rumble (studio) closed the connection.',
  });
  // A feed's event has no destination, so its platform arrives as an empty string.
  expect(happened.at(-1)).toMatchObject({ relayFeed: 'main', relayPlatform: '' });
});

test('a line of the streamer’s own that breaks is told once for all platforms, and so is its return', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const shown: string[] = [];
  const { tell, line } = createAlerts({
    broadcast: (_, frame) => void shown.push((frame as { text: string }).text),
    emit() {},
    notifications: { add: () => null, resolveByKey: () => null },
    t,
  });
  const happens = (type: 'dropped' | 'reconnected', id: string, kind: PusherErrorKind = 'timeout') =>
    tell({
      type: `relay_destination_${type}`,
      destination: destination({ id, platform: 'custom', name: id }),
      error: { kind, message: `${id} stopped answering.` },
    });
  // The stuck one still calls itself live but sends 0 kbps, so it has to count as down when the
  // line is judged.
  const [live, stuck, down] = [
    { state: 'live', kbps: 6000 },
    { state: 'live', kbps: 0 },
    { state: 'reconnecting' },
  ] as const;
  // Empties the list as it reads it, so each expectation sees only what was shown since the last
  // look.
  function look(...destinations: Parameters<typeof line>[0]) {
    vi.advanceTimersByTime(2000);
    line(destinations, true);
    return shown.splice(0);
  }

  // The other two still send, so the fault is Ann's alone and is told under that name.
  happens('dropped', 'Ann');
  expect(look(down, live, live)).toEqual(['Ann stopped answering. Reconnecting…']);
  happens('reconnected', 'Ann');
  expect(look(live, live, live)).toEqual(['Ann is live again.']);

  // Two are down and the third sends nothing, so one line about the internet takes the place of a
  // line for each platform.
  happens('dropped', 'Ann');
  happens('dropped', 'Bob');
  expect(look(down, down, stuck)).toEqual([
    'Your internet connection dropped, so no platform gets your stream. Reconnecting…',
  ]);
  // Cid joins an outage that has been told already, and adds nothing.
  happens('dropped', 'Cid');
  expect(look(down, down, down)).toEqual([]);
  // While Bob is still down, the returns of Cid and Ann stay untold. The outage ends with a single
  // line once all three are live.
  happens('reconnected', 'Cid');
  happens('reconnected', 'Ann');
  expect(look(live, down, live)).toEqual([]);
  happens('reconnected', 'Bob');
  expect(look(live, live, live)).toEqual(['Your internet is back, and your platforms are live again.']);

  // What this PC did itself isn't the line's fault.
  vi.advanceTimersByTime(60_000);
  // The states are the same as in the outage above, but the kind is 'killed' instead of 'timeout',
  // so each platform gets its own line.
  for (const id of ['Ann', 'Bob']) happens('dropped', id, 'killed');
  expect(look(down, down, stuck)).toEqual([
    'Ann stopped answering. Reconnecting…',
    'Bob stopped answering. Reconnecting…',
  ]);
});

test('an upload that is too slow is told once, until it has been well for a while', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const bell: string[] = [];
  const { line } = createAlerts({
    broadcast() {},
    emit() {},
    notifications: {
      add({ title }) {
        bell.push(`${title}`);
        return null;
      },
      resolveByKey(key) {
        bell.push(`${key} is over`);
        return null;
      },
    },
    t,
  });
  bell.splice(0);
  const told = ["Your upload can't carry this stream"];
  // Steps of 30 seconds: late at 30 and 90, well at 0, 60 and 120. The half minute of calm between
  // the two late spells doesn't end the notice, so the second spell isn't told again.
  for (const behindMs of [0, 12_000, 0, 20_000, 0]) {
    line([{ state: 'live', behindMs }], true);
    vi.advanceTimersByTime(30_000);
  }
  expect(bell).toEqual(told);
  // This makes 60 seconds since the upload was last seen to recover. With the clock then set back
  // an hour, a wait measured by the time of day would come out negative, yet the notice must still
  // end.
  vi.advanceTimersByTime(30_000);
  // Windows has put the clock right.
  vi.setSystemTime(Date.now() - 3_600_000);
  line([{ state: 'live', behindMs: 0 }], true);
  expect(bell).toEqual([...told, 'local:upload is over']);

  // The others have it in time: it may be the way to this one.
  line(
    [
      { state: 'live', behindMs: 12_000 },
      { state: 'live', behindMs: 0 },
    ],
    true,
  );
  expect(bell.at(-1)).toBe('Not every platform gets your stream in time');
});

/**
 * Hands out the very relay object that the store reads and writes, so a test can look at the saved
 * list and set startsWithPlatform in between. The turnOn here only counts its calls and changes
 * nothing.
 */
function openDestinations(keySources: KeySources) {
  const relay = { destinations: [] as RelayDestination[], startsWithPlatform: false };
  const turnOn = vi.fn();
  const operations = createDestinations({
    store: {
      relay: relay as never,
      setRelayDestinations(list) {
        relay.destinations = sanitize(list);
        return relay.destinations;
      },
    },
    turnOn,
    rtmpPort: 14_570,
    keySources,
    createInput: async patch => patch,
    t,
    onSaved() {},
  });
  return { ...operations, relay, turnOn };
}

test('a fetched key joins the list as it is by then, with a server only where everyone has another', async () => {
  // Kick's answer is held back until YouTube has been saved. If save wrote back a list read before
  // the fetch, YouTube would be lost, so the order youtube, kick shows that the list is read
  // afterwards.
  const answer = Promise.withResolvers<{ key: string; server: string }>();
  const fetched = { key: 'secret', server: 'rtmps://own.example/app' };
  const { save, remove, relay } = openDestinations({
    kick: () => answer.promise,
    youtube: async () => fetched,
  });
  const kick = save({ platform: 'kick', fetchKey: true });
  const youtube = await save({ platform: 'youtube', fetchKey: true });
  answer.resolve(fetched);
  // What save returns must not contain the key, though the list itself does.
  expect(JSON.stringify([await kick, youtube])).not.toContain('secret');
  expect(relay.destinations).toMatchObject([
    { platform: 'youtube', key: 'secret', server: '' },
    { platform: 'kick', key: 'secret', server: fetched.server },
  ]);
  remove(youtube.id);
  expect(relay.destinations).toHaveLength(1);
});

test('a key that can’t be fetched saves nothing', async () => {
  const refuse = () => Promise.reject(new Error('Connect Kick in Platforms first.'));
  const { save, relay } = openDestinations({ kick: refuse });
  // Two ways to fail: Kick's source rejects and its own message comes through, while Rumble has no
  // source at all. Neither may leave a half-made destination behind.
  await expect(save({ platform: 'kick', fetchKey: true })).rejects.toThrow('Connect Kick');
  await expect(save({ platform: 'rumble', fetchKey: true })).rejects.toThrow("can't fetch Rumble's key");
  expect(relay.destinations).toEqual([]);
});

test('the relay is no platform of its own, under whatever name of this PC', async () => {
  const { save, relay } = openDestinations({});
  // Port 14570 is the rtmpPort given above, so each of these addresses would send the relay's
  // stream back into itself. The same host with port 1935 is another program's server and is
  // accepted.
  for (const host of ['127.0.0.1', 'localhost', '[::1]']) {
    const server = `rtmp://${host}:14570/live`;
    await expect(save({ platform: 'custom', server, key: 'main' })).rejects.toThrow(/^That's Sendaro's own/);
  }
  expect(relay.destinations).toEqual([]);
  await save({ platform: 'custom', server: 'rtmp://127.0.0.1:1935/live', key: 'main' });
  expect(relay.destinations).toHaveLength(1);
});

// Even a custom platform without server or key sets the simulcast going. The test clears the flag
// by itself, and the second save then must not call turnOn again.
test('a simulcast that waits for a platform goes on with the first one', async () => {
  const { save, relay, turnOn } = openDestinations({});
  relay.startsWithPlatform = true;
  await expect(save({ platform: 'custom' })).resolves.toBeDefined();
  expect(turnOn).toHaveBeenCalledOnce();
  relay.startsWithPlatform = false;
  await save({ platform: 'twitch', key: 'k' });
  expect(turnOn).toHaveBeenCalledOnce();
});
