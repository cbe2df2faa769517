/*
 * Checks the note and the button that `connectionNote` gives for Kick, one case for each place a
 * sign-in can live and each state its connections can be in. The two lists in the test are matched
 * by position, so a new case needs its expected value at the same index.
 */
import { expect, test } from 'vitest';
import type { AccountConnectionRow, SignInHere } from '#shared/contract/accountConnections.ts';
import { connectionNote } from './connectionNote.ts';

/**
 * A usable connection that is switched on, unless `more` says otherwise. The id equals the name,
 * which is why a `use` of "Fox" can be read directly in the expectations.
 */
const row = (name: string, more: Partial<AccountConnectionRow> = {}): AccountConnectionRow => ({
  id: name,
  platform: 'kick',
  label: 'Kick',
  name,
  login: name,
  error: '',
  lost: false,
  appAllowed: true,
  usedHere: false,
  on: true,
  running: true,
  ...more,
});
const nowhere: SignInHere = {
  from: '',
  connId: '',
  name: '',
  inAccount: false,
  afterStream: '',
  off: false,
  error: '',
};
/**
 * Shortens a note to its text, its button's label and the id to use, leaving out what is absent. A
 * plain text note becomes an array of one, and no note stays null.
 */
const note = (signIn: Partial<SignInHere>, ...connections: AccountConnectionRow[]) => {
  const kick = { ...nowhere, ...signIn };
  const found = connectionNote({ here: { twitch: nowhere, youtube: nowhere, kick }, connections }, 'kick');
  return found && [found.text, found.action?.label, found.action?.use].filter(Boolean);
};

test('says where a sign-in lives, and offers the one thing that makes it better', () => {
  // Lost and not allowed at once, to show that being lost decides the words.
  const lost = row('Elk', { lost: true, appAllowed: false });
  const held = row('Owl', { appAllowed: false });
  // Where `lost` is passed last, behind `Fox` and `held`, it is still the one reported, so the
  // order of the rows doesn't decide between two broken ones.
  expect([
    note({}),
    note({ from: 'account' }, row('Elk')),
    note({ from: 'account' }, row('Elk'), row('Owl')),
    note({ from: 'account', afterStream: 'Owl' }, row('Elk'), row('Owl')),
    note({ from: 'pc', name: 'Elk' }),
    note({ from: 'pc', inAccount: true }, row('Fox'), held, lost),
    note({ from: 'pc', inAccount: true }, row('Fox'), held),
    note({ from: 'pc', inAccount: true }, row('Fox')),
    note({}, lost, row('Fox')),
    note({}, lost),
  ]).toEqual([
    null,
    ['In your Sendaro account, so the website and your other PCs use it too.'],
    null,
    ['Switching to Owl after the stream.'],
    [expect.stringContaining('Elk is only signed in on this PC.'), 'Move to my account'],
    ['Elk is in your Sendaro account, but it needs signing in again.', 'Reconnect'],
    ["Owl is in your Sendaro account, but it doesn't let the app use it yet.", 'Allow the app'],
    null,
    ['Fox is in your Sendaro account.', 'Use it here', 'Fox'],
    ['Elk is in your Sendaro account, but it needs signing in again.', 'Reconnect'],
  ]);
});
