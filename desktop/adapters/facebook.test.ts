/*
 * Drives the Facebook adapter with a stub reader whose status the test replaces by hand, and
 * collects what reaches the callbacks given to `apply`.
 */
import { expect, test } from 'vitest';
import type { FacebookReaderStatus } from '#shared/contract/facebook.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import { createFacebookAdapter } from './facebook.ts';

test('says once how the reader stands, and again whenever its settings are applied', () => {
  let now = { state: 'waiting', targetError: '' } as FacebookReaderStatus;
  const adapter = createFacebookAdapter({
    store: { connections: { facebook: { target: '' } } } as never,
    reader: { configure() {}, getStatus: () => now },
    t: text => text,
  });
  const told: ConnectionStatus[] = [];
  const heard: string[] = [];
  const apply = () =>
    adapter.apply?.({
      conn: { enabled: true },
      onChat: ({ user }) => heard.push(`chat ${user}`),
      onEvent: ({ user }) => heard.push(`event ${user}`),
      onStatus: status => told.push(status),
    });
  // Works like the reader: `getStatus` gives the new state before the adapter is told of it.
  const change = (state: FacebookReaderStatus['state'], targetError = '', isOver = false) => {
    now = { ...now, state, targetError };
    adapter.onStateChange(now, isOver);
  };

  // Nobody has called `apply` yet, so there is no callback to take this message and it is dropped.
  adapter.onMessage({ platform: 'facebook', user: 'Early', text: 'lost' });
  apply();
  change('looking');
  // The same state, detail and error as just before, so this one adds no row below.
  change('looking');
  change('bad_target', 'No such link.');
  // A leftover `targetError` counts for `bad_target` alone, hence the idle row without an error.
  change('off', 'No such link.');
  change('reading');
  apply();
  expect(told.map(({ state, detail, error }) => [state, detail, error])).toEqual([
    ['waiting_for_live', 'waiting', undefined],
    ['waiting_for_live', 'looking', undefined],
    ['error', 'bad_target', 'No such link.'],
    ['idle', 'off', undefined],
    ['connected', 'reading', undefined],
    ['connected', 'reading', undefined],
  ]);
  adapter.onMessage({ kind: 'event', type: 'tip', platform: 'facebook', user: 'Cy' });
  adapter.onMessage({ platform: 'facebook', user: 'Ann', text: 'hi' });
  expect(heard).toEqual(['event Cy', 'chat Ann']);

  // The third argument says that the live is over, which adds `live: false` to the status.
  change('looking', '', true);
  expect(told.at(-1)).toMatchObject({ state: 'waiting_for_live', live: false });
});
