/*
 * Drives one OBS link through connecting, a refused password, a forced reconnect and switching
 * off, with a fake connector that records the options it gets. The test plays OBS by calling the
 * recorded `onStatus` and `onEvent`, then checks what was told and broadcast. The steps share one
 * link and one settings object, so later counts include the earlier calls.
 */
import { expect, it, vi } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { t } from '../../../src/i18n/node.ts';
import type { ObsWs } from '../../connectors/obsWs/index.ts';
import { createObsLink } from './link.ts';

it('reconnects to OBS only when its settings changed, and tells who needs to know', () => {
  const settings = structuredClone(DEFAULTS.settings);
  const links: Parameters<ObsWs['connect']>[0][] = [];
  const disconnect = vi.fn();
  const states: string[] = [];
  const tell = vi.fn();
  const link = createObsLink({
    store: { settings },
    obs: { connect: options => void links.push(options), disconnect },
    stream: {
      async onObsStatus() {},
      // The hub is still told of the event below, although this listener fails.
      onObsEvent() {
        throw new Error('odd event');
      },
    },
    broadcast: (_, fields) => void states.push((fields as { status: { state: string } }).status.state),
    tell,
    t,
  });
  const { obs } = settings.actions;
  Object.assign(obs, { enabled: true, host: '127.0.0.1', port: 4455, password: 'p' });
  link.apply();
  // Nothing changed since the first call, so no second connect follows.
  link.apply();
  expect(links).toHaveLength(1);
  const fine = { error: null, kind: null, elsewhere: '' };
  links[0]!.onStatus({ state: 'connected', ...fine });
  links[0]!.onEvent('StreamStateChanged', { outputState: 'OBS_WEBSOCKET_OUTPUT_STOPPED' });
  expect(tell.mock.calls).toEqual([
    ['noticeSettled', 'obs:password'],
    ['obsConnected'],
    ['obsChanged', 'StreamStateChanged', expect.anything()],
    ['obsStreamEnded'],
  ]);

  tell.mockClear();
  const refusal = { error: 'That password is wrong.', kind: 'password', elsewhere: '' } as const;
  // A try in between doesn't clear the refusal, so the second one gives no further notice.
  for (const state of ['disconnected', 'connecting', 'disconnected'] as const) {
    links[0]!.onStatus({ state, ...(state === 'connecting' ? fine : refusal) });
  }
  expect(tell.mock.calls).toEqual([['notice', expect.objectContaining({ body: refusal.error })]]);

  link.forget();
  link.apply();
  expect(links).toHaveLength(2);
  obs.enabled = false;
  link.apply();
  // Three disconnects for two connects: the first `apply`, the one after `forget`, and switching
  // off.
  expect([links.length, disconnect.mock.calls.length]).toEqual([2, 3]);
  expect(states).toEqual(['connected', 'disconnected', 'connecting', 'disconnected', 'idle']);
});
