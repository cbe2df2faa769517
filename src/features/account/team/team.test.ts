/*
 * Checks the team's rules without a service or a browser: how permissions depend on each other,
 * how log entries read, and which cookies and pages count. Only the cookie needs something of the
 * browser, so `document` is replaced for it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { activityWords } from './activityWords.ts';
import { allowedDashboardPages } from './helpedTeam.ts';
import { flipPermission, isCustomPermissions } from './permissions.ts';
import { readTeamCookie } from './teamCookie.ts';

// Takes the false `document` away again, so that it can't reach another test.
afterEach(() => vi.unstubAllGlobals());

test('nobody moderates a chat that they can’t read, and somebody who may do nothing is no teammate', () => {
  // chatMod goes along with chatRead, so nothing is left and the answer is null.
  expect(flipPermission(['chatRead', 'chatMod'], 'chatRead', false)).toBeNull();
  expect(flipPermission(['info', 'chatRead', 'chatMod'], 'chatRead', false)).toEqual(['info']);
  expect(flipPermission(['info'], 'chatMod', true)).toEqual(['chatRead', 'chatMod', 'info']);
  expect(isCustomPermissions('mod', ['info', 'bot', 'chatMod', 'chatRead'])).toBe(false);
  // Four ids, as many as the preset has, so it is 'live' that makes the difference and not the
  // length.
  expect(isCustomPermissions('mod', ['info', 'bot', 'chatMod', 'live'])).toBe(true);
});

test.each([
  ['perms', 'Ann: B: +info -live', 'changed what Ann: B can do: on Title and category, off Go live and end'],
  ['perms', 'Ann: +new', 'let Ann use new'],
  ['perms', 'Ann: -info', 'took Title and category away from Ann'],
  ['platform', 'X: on', 'turned X on'],
  ['platform', 'X', 'turned X off'],
  ['platformStart', '', 'restarted a platform'],
  ['invite', 'ann@example.com (producer, custom)', 'invited ann@example.com'],
  ['role', 'Ann: producer', 'made Ann Producer'],
  ['constructor', '', 'constructor'],
])('the log says of "%s" with "%s": %s', (action, detail, words) =>
  expect(activityWords(action, detail)).toBe(words),
);

test('the team that a browser helps is a number or none', () => {
  const team = (cookie: string) => {
    vi.stubGlobal('document', { cookie });
    return readTeamCookie();
  };
  // In turn: found behind another cookie, 13 digits where 12 are the most, no digits, a longer
  // cookie name that ends the same, and a letter behind the number.
  expect(
    ['a=1; sd_team=42', 'sd_team=1234567890123', 'sd_team=', 'xsd_team=4', 'sd_team=4x'].map(team),
  ).toEqual([42, 0, 0, 0, 0]);
  // The chat page asks for chatRead itself; chatMod alone doesn't open it.
  expect(allowedDashboardPages({ perms: ['chatMod'] })).toEqual([]);
  expect(allowedDashboardPages({})).toEqual(['/dashboard/chat', '/dashboard/bot', '/dashboard/stream-info']);
});
