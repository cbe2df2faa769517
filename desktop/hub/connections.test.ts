/*
 * Drives a hub, started anew in each test, with status reports, saved settings and joined
 * features, then checks what reaches pages, the bell, the live state and the platform adapters. A
 * status given to `onStatus` is stored, judged for stability and broadcast, with notices raised on
 * the way. `apply` and `recheck` run the other way, from settings and pause rules to the adapters.
 * State builds up within a test, so its steps depend on their order.
 */
import { expect, it, vi } from 'vitest';
import { hubForTest as start } from '../../test/hub.ts';
import type { NoticeRequest } from '../notices/index.ts';

/** A bell that shows the keys of its open notices, and where the newest leads. */
function bell() {
  const open = new Map<string, string>();
  let link: unknown;
  const notifications = {
    add(notice: NoticeRequest) {
      open.set(notice.dedupKey ?? '', notice.body ?? '');
      ({ link } = notice);
    },
    resolveByKey: (key: string) => void open.delete(key),
  };
  // The hub's two tells about notices land here, so `open` holds exactly the rows that were raised
  // and not yet settled.
  const on = { notice: notifications.add, noticeSettled: notifications.resolveByKey };
  return { on, open, link: () => link };
}

it('tells pages how a connection stands, in words that help', async () => {
  const { hub, openPage } = await start();
  const { on, open, link } = bell();
  hub.join('notifications', { on });
  const page = await openPage();
  hub.onStatus({ platform: 'twitch', state: 'needs_auth', error: '401 Unauthorized' });
  await page.got('status');
  const { status } = page.of('status')[0]!;
  // The raw text moves to `detail` once `error` has become a plain sentence.
  expect(status).toMatchObject({ detail: '401 Unauthorized', unstable: false, recentReconnects: 0 });
  expect(status.error).toContain('Twitch');
  expect(open.get('auth_fail:twitch')).toContain('Twitch logged Sendaro out');
  expect(link()).toEqual({ connections: 'twitch' });
  expect((await openPage()).config.connStatus?.twitch).toMatchObject({
    state: 'needs_auth',
    error: status.error,
  });

  hub.onStatus({ platform: 'twitch', state: 'connected' });
  expect(open.size).toBe(0);

  // No drop was counted in this run, so the first "connected" with zero recent reconnects has to
  // settle the row by itself.
  open.set('unstable:tiktok', 'from the last run');
  hub.onStatus({ platform: 'tiktok', state: 'connected' });
  expect(open.size).toBe(0);
  // Only the step from connected to reconnecting is a drop, so three rounds give a count of 3.
  for (let drops = 0; drops < 3; drops++) {
    hub.onStatus({ platform: 'tiktok', state: 'connected' });
    hub.onStatus({ platform: 'tiktok', state: 'reconnecting' });
  }
  // Two statuses from Twitch, one from TikTok before the loop and six within it make nine.
  await page.got('status', 9);
  expect(page.of('status').at(-1)?.status).toMatchObject({ unstable: true, recentReconnects: 3 });
  expect(open.get('unstable:tiktok')).toMatch(/^TikTok has reconnected 3 times/);
  // One notice more or less never costs the page its status.
  on.notice = () => {
    throw new Error('disk full');
  };
  // Twitch was connected before, so this is a change that raises a notice, and the throw happens
  // on the way to the broadcast.
  hub.onStatus({ platform: 'twitch', state: 'needs_auth' });
  await page.got('status', 10);
});

it('feeds the live state with what each connection can know', async () => {
  const { hub } = await start();
  const asked: string[] = [];
  for (const id of ['youtube', 'twitch', 'kick'] as const) {
    hub.platforms.register({ id, askStream: () => asked.push(id) });
  }
  hub.platforms.register({ id: 'rumble', tellsStream: true });
  for (const platform of ['youtube', 'twitch', 'kick', 'rumble', 'instagram']) {
    hub.onStatus({ platform, state: 'connected' });
    // The repeat changes nothing, so each platform with `askStream` is asked once, not twice.
    hub.onStatus({ platform, state: 'connected' });
  }
  expect(asked).toEqual(['youtube', 'twitch', 'kick']);
  expect(hub.liveState().platforms).toMatchObject({ instagram: { live: true, source: 'connector' } });
  // `toMatchObject` lets further keys pass; this shows that the other four got no live state from
  // a mere connection.
  expect(Object.keys(hub.liveState().platforms)).toEqual(['instagram']);
  hub.onStatus({ platform: 'instagram', state: 'idle' });
  expect(hub.liveState().platforms).toEqual({});

  // What a platform says itself holds at once, and without its chat.
  const startedAt = Date.now() - 5000;
  hub.onStatus({ platform: 'youtube', state: 'connected', live: true, startedAt });
  hub.onStatus({ platform: 'tiktok', state: 'error', live: true });
  expect(hub.liveState().platforms).toMatchObject({
    youtube: { live: true, startedAt, source: 'stream' },
    tiktok: { live: true, source: 'connector' },
  });

  // A lost connection may come back. A live that is over doesn't.
  for (const platform of ['instagram', 'facebook']) hub.onStatus({ platform, state: 'connected' });
  // An explicit `live: false` confirms the end at once, while Facebook's status below leaves
  // `live` out and so stays on for now.
  hub.onStatus({ platform: 'instagram', state: 'waiting_for_live', live: false });
  hub.onStatus({ platform: 'facebook', state: 'waiting_for_live' });
  expect(hub.liveState().platforms).toMatchObject({ instagram: { live: false }, facebook: { live: true } });
});

it('connects platforms as their settings say, and one failure costs no other', async () => {
  const { hub, store } = await start();
  const applied: string[] = [];
  const register = (id: 'kick' | 'tiktok' | 'youtube' | 'kofi') =>
    hub.platforms.register({
      id,
      apply({ conn, onStatus }) {
        applied.push(`${id} ${conn.enabled ?? '-'}`);
        if (id === 'youtube') throw new Error('no quota');
        onStatus({ platform: id, state: conn.enabled ? 'connected' : 'idle' });
      },
    });
  // Registered in another order than they connect: the fixed order comes first, and Ko-fi, which
  // isn't in it, follows.
  for (const id of ['kofi', 'youtube', 'kick', 'tiktok'] as const) register(id);
  const applyEvents = vi.fn();
  hub.platforms.register({ id: 'twitch', isOn: () => true, apply: applyEvents });
  let paused = ['tiktok'];
  // Reads `paused` at each call, so assigning a new list below changes the rule without joining
  // again.
  hub.join('service rules', { pauses: platform => paused.includes(platform) });
  store.updateConnections({ kick: { enabled: true }, tiktok: { enabled: true } });

  hub.connections.apply();
  expect(applied.splice(0)).toEqual(['tiktok false', 'kick true', 'youtube false', 'kofi -']);
  expect(applyEvents).toHaveBeenCalledTimes(1);
  expect(hub.connections.status('youtube')).toMatchObject({ state: 'error', error: 'no quota' });
  // The adapter reports "idle" first, as it was applied with `enabled: false`; the paused status
  // comes after it and stays.
  expect(hub.connections.status('tiktok')).toMatchObject({
    state: 'paused',
    error: 'Paused until you update Sendaro',
  });
  expect(hub.platforms.runtime('kick')).toEqual({ enabled: true, connected: true, authed: false });

  // Twitch has its own `isOn` and is passed over. `constructor` is a name every plain object
  // inherits, and it must not be taken for a platform.
  hub.connections.apply({ kick: {}, twitch: {}, constructor: {} });
  expect(applied.splice(0)).toEqual(['kick true']);
  expect(applyEvents).toHaveBeenCalledTimes(1);

  // A rule that comes or goes restarts no other chat.
  paused = ['kick'];
  hub.connections.recheck();
  // The second look finds the same pauses as the first and applies nothing, so each change shows
  // up once.
  hub.connections.recheck();
  expect(applied.sort()).toEqual(['kick false', 'tiktok true']);
  expect(applyEvents).toHaveBeenCalledTimes(1);
  // Kick was paused already, so only Twitch differs from the last look.
  paused = ['kick', 'twitch'];
  hub.connections.recheck();
  expect(applyEvents).toHaveBeenCalledTimes(2);
});

it('names a further account only with a key that works', async () => {
  const { hub } = await start();
  // Nobody has joined as `account` yet, which answers with nothing instead of failing.
  expect(await hub.connections.extraAccount('2')).toBeNull();
  expect(await hub.connections.otherAccounts('kick')).toEqual([]);
  const second = { platform: 'kick', name: 'Second', login: 'second', accountId: '7', clientId: '' };
  hub.join('account', {
    accounts: {
      account: id => (id === '1' ? null : { id, ...second }),
      rows: () => ['2', '3'].map(id => ({ id, ...second })),
      connector: () => 'reader',
      isSwitchedOff: id => id === '4',
      // Account 3 exists but has no key: asked for alone it rejects with its name, in the list it
      // is left out.
      token: async id => (id === '2' ? 'key' : null),
    },
  });
  expect(await hub.connections.extraAccount('1')).toBeNull();
  expect(await hub.connections.extraAccount('2')).toMatchObject({
    name: 'Second',
    token: 'key',
    conn: 'reader',
  });
  await expect(hub.connections.extraAccount('3')).rejects.toThrow('no working sign-in for Second right now');
  expect(await hub.connections.otherAccounts('kick')).toMatchObject([{ id: '2', token: 'key' }]);
  expect(['3', '4'].map(hub.connections.isSwitchedOff)).toEqual([false, true]);
});
