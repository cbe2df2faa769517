import { expect, it, vi } from 'vitest';
import type { TikTokPageReport } from '#shared/contract/tiktok.ts';
import { hubForTest as start } from '../../test/hub.ts';
import type { NoticeRequest } from '../notices/index.ts';
import type { HubFeatures, ObsLinkOptions } from './index.ts';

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
  } as unknown as HubFeatures['notifications'];
  return { notifications, open, link: () => link };
}

it('tells pages how a connection stands, in words that help', async () => {
  const { hub, openPage } = await start();
  const { notifications, open, link } = bell();
  hub.use({ notifications });
  const page = await openPage();
  hub.onStatus({ platform: 'twitch', state: 'error', error: '401 Unauthorized' });
  await page.got('status');
  const { status } = page.of('status')[0]!;
  expect(status).toMatchObject({ detail: '401 Unauthorized', unstable: false, recentReconnects: 0 });
  expect(status.error).toContain('Twitch');
  expect(open.get('auth_fail:twitch')).toContain('Twitch logged Sendaro out');
  expect(link()).toEqual({ connections: 'twitch' });
  expect((await openPage()).config.connStatus?.twitch).toMatchObject({ state: 'error', error: status.error });

  open.clear();
  hub.onStatus({ platform: 'twitch', state: 'error', error: '401 Unauthorized' });
  expect(open.size).toBe(0);
  hub.onStatus({ platform: 'twitch', state: 'reconnecting', attempt: 3 });
  expect([...open.keys()]).toEqual(['auth_fail:twitch']);
  hub.onStatus({ platform: 'twitch', state: 'connected' });
  expect(open.size).toBe(0);

  open.set('unstable:tiktok', 'from the last run');
  hub.onStatus({ platform: 'tiktok', state: 'connected' });
  expect(open.size).toBe(0);
  for (let drops = 0; drops < 3; drops++) {
    hub.onStatus({ platform: 'tiktok', state: 'connected' });
    hub.onStatus({ platform: 'tiktok', state: 'reconnecting' });
  }
  await page.got('status', 11);
  expect(page.of('status').at(-1)?.status).toMatchObject({ unstable: true, recentReconnects: 3 });
  expect(open.get('unstable:tiktok')).toMatch(/^TikTok has reconnected 3 times/);
  // One notice more or less never costs the page its status.
  hub.use({ notifications: {} as never });
  hub.onStatus({ platform: 'twitch', state: 'needs_auth' });
  await page.got('status', 12);
});

it('feeds the live state with what each connection can know', async () => {
  const { hub } = await start();
  const pollLive = vi.fn(async () => {});
  hub.use({ youtube: { pollLive, currentChat: () => null } });
  for (const platform of ['youtube', 'twitch', 'kick', 'rumble', 'instagram']) {
    hub.onStatus({ platform, state: 'connected' });
    hub.onStatus({ platform, state: 'connected' });
  }
  expect(pollLive).toHaveBeenCalledTimes(1);
  expect(hub.liveState().platforms).toMatchObject({ instagram: { live: true, source: 'connector' } });
  expect(Object.keys(hub.liveState().platforms)).toEqual(['instagram']);
  hub.onStatus({ platform: 'instagram', state: 'idle' });
  expect(hub.liveState().platforms).toEqual({});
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
  for (const id of ['kofi', 'youtube', 'kick', 'tiktok'] as const) register(id);
  hub.platforms.register({ id: 'twitch' });
  const applyEvents = vi.fn(async () => {});
  let paused = ['tiktok'];
  hub.use({
    twitchSignIn: { applyEvents },
    appRules: { paused: name => paused.includes(name) } as HubFeatures['appRules'],
  });
  store.updateConnections({ kick: { enabled: true }, tiktok: { enabled: true } });

  await hub.connections.apply();
  expect(applied.splice(0)).toEqual(['tiktok false', 'kick true', 'youtube false', 'kofi -']);
  expect(applyEvents).toHaveBeenCalledTimes(1);
  expect(hub.connections.status('youtube')).toMatchObject({ state: 'error', error: 'no quota' });
  expect(hub.connections.status('tiktok')).toMatchObject({
    state: 'paused',
    error: 'Paused until you update Sendaro',
  });
  expect(hub.platforms.runtime('kick')).toEqual({ enabled: true, connected: true, authed: false });

  await hub.connections.apply({ kick: {}, twitch: {}, constructor: {} });
  expect(applied.splice(0)).toEqual(['kick true']);
  expect(applyEvents).toHaveBeenCalledTimes(1);

  // A rule that comes or goes restarts no other chat.
  paused = ['kick'];
  hub.connections.recheck();
  hub.connections.recheck();
  expect(applied.sort()).toEqual(['kick false', 'tiktok true']);
  expect(applyEvents).toHaveBeenCalledTimes(1);
  paused = ['kick', 'twitch'];
  hub.connections.recheck();
  expect(applyEvents).toHaveBeenCalledTimes(2);
});

it('reconnects to OBS only when its settings changed', async () => {
  const { hub, store, openPage } = await start();
  const page = await openPage();
  const links: ObsLinkOptions[] = [];
  const disconnect = vi.fn();
  const onObsStreamEnded = vi.fn();
  hub.use({
    obs: {
      connect: options => void links.push(options),
      disconnect,
      isConnected: () => true,
      isStreaming: () => false,
      onObsStatus() {},
      onObsEvent() {
        throw new Error('odd event');
      },
    },
  });
  hub.join('relay', { on: { obsStreamEnded: onObsStreamEnded } });
  const { obs } = store.settings.actions;
  Object.assign(obs, { enabled: true, host: '127.0.0.1', port: 4455, password: 'p' });
  hub.obsLink.apply();
  hub.obsLink.apply();
  expect(links).toHaveLength(1);
  links[0]!.onStatus({ state: 'connected', error: null, kind: null });
  links[0]!.onEvent('StreamStateChanged', { outputState: 'OBS_WEBSOCKET_OUTPUT_STOPPED' });
  expect(onObsStreamEnded).toHaveBeenCalledTimes(1);

  hub.obsLink.forget();
  hub.obsLink.apply();
  expect(links).toHaveLength(2);
  obs.enabled = false;
  hub.obsLink.apply();
  expect([links.length, disconnect.mock.calls.length]).toEqual([2, 3]);
  await page.got('obsStatus', 2);
  expect(page.of('obsStatus').map(({ status }) => status.state)).toEqual(['connected', 'idle']);
});

it('names a further account only with a key that works', async () => {
  const { hub } = await start();
  expect(await hub.connections.extraAccount('2')).toBeNull();
  expect(await hub.connections.otherAccounts('kick')).toEqual([]);
  const second = { platform: 'kick', name: 'Second', login: 'second', accountId: '7', clientId: '' };
  hub.use({
    extraChannels: {
      account: id => (id === '1' ? null : { id, ...second }),
      rows: () => ['2', '3'].map(id => ({ id, ...second })),
      connector: () => 'reader',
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
});

it('follows TikTok’s signed-in page, for those who ever signed in', async () => {
  const { hub, store } = await start();
  const { notifications, open } = bell();
  const page = {
    state: 'signed_out',
    signedIn: false,
    running: false,
    reloads: 0,
    frames: 0,
  } as TikTokPageReport;
  hub.use({ notifications, tiktokPage: { notePrimaryState() {}, getStatus: () => page } });
  hub.onStatus({ platform: 'tiktok', state: 'connected' });
  expect(open.size).toBe(0);
  hub.tiktokPage.onState({ ...page, state: 'waiting', signedIn: true });
  expect(store.connections.tiktok.pageSignedInOnce).toBe(true);
  hub.onStatus({ platform: 'tiktok', state: 'connected' });
  hub.tiktokPage.onState({ ...page, state: 'loading', running: true, reloads: 2 });
  expect([...open.keys()]).toEqual(['auth_fail:tiktok_page', 'tiktok_page_stalled']);
  hub.tiktokPage.onState({ ...page, state: 'capturing', signedIn: true, running: true, frames: 5 });
  expect(open.size).toBe(0);
});
