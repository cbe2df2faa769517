/*
 * Feeds the same store to both name functions: the signed-in user goes before the typed channel,
 * which loses outer spaces and a leading @, and the login comes out in lower case.
 */
import { expect, test } from 'vitest';
import type { Store } from '../store/index.ts';
import { twitchChannelLogin, twitchChannelName } from './twitchChannelName.ts';

test.each([
  [{ display_name: 'Ann☆', login: 'ann' }, 'typed', 'Ann☆', 'ann'],
  [{ login: 'ann' }, 'typed', 'ann', 'ann'],
  [null, ' @TypedName ', 'TypedName', 'typedname'],
  [null, '', '', ''],
])('%o and "%s" are the channel "%s"', (user, channel, name, login) => {
  const store = { twitchAuth: { user }, connections: { twitch: { channel } } } as unknown as Store;
  expect(twitchChannelName(store)).toBe(name);
  expect(twitchChannelLogin(store)).toBe(login);
});
