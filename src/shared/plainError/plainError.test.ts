/*
 * Checks which sentence a beginner gets for a raw error, and which texts must stay untouched. Most
 * cases go through `plainError`. The notice, server answer and reward cases go through wrappers
 * that call it and add their own conditions. No translator is set, so the expected sentences are
 * the English ones with their values filled in. The site is state of the module, shared by all the
 * tests here.
 */
import { afterEach, expect, test } from 'vitest';
import { plainError, plainHttpError, plainNotice, rewardRefusal, setPlainErrorSite } from './index.ts';

// One test switches the site to "web"; without this reset, later tests would get the website's
// advice.
afterEach(() => setPlainErrorSite('app'));

test.each([
  // The app's own words and codes stay.
  ['no_auth', {}, null],
  ['forbidden', {}, null],
  ['That name is taken', { status: 409 }, null],
  ['Not Found', {}, null],
  ['', { status: 500 }, null],
  // A platform is known by the text or by the route.
  [
    'Not Found',
    { status: 404, path: '/api/twitch/x' },
    "Twitch couldn't find that. It may have been deleted.",
  ],
  [
    'HTTP 500',
    { path: '/api/youtube/x' },
    'YouTube is having problems right now. Try again in a few minutes.',
  ],
  [
    'missing scope: channel:manage:redemptions',
    {},
    'Twitch needs one more permission for this. Click Platforms at the top, then Reconnect next to Twitch.',
  ],
  [
    'Forbidden',
    {},
    "That wasn't allowed. Check you're logged in with the right account under Platforms at the top.",
  ],
  [
    '401 Unauthorized',
    {},
    'That account was logged out. Click Platforms at the top and reconnect that account.',
  ],
  [
    'HTTP 403: GET /api/v1/feed/ - 403 Forbidden; login_required',
    { platform: 'Instagram' },
    'Instagram logged Sendaro out. Click Platforms at the top, then Reconnect next to Instagram.',
  ],
  [
    "ERR_NAME_NOT_RESOLVED (-105) loading 'https://www.instagram.com/'",
    {},
    "Couldn't reach Instagram. Check your internet, then try again.",
  ],
  [
    'HTTP 401: {"status":401,"message":"Invalid token"}',
    { status: 400, path: '/api/import/commands' },
    expect.stringContaining('Get a new one from Nightbot'),
  ],
  [
    'create reward failed: 400 CREATE_CUSTOM_REWARD_TOO_MANY_REWARDS',
    { status: 400, path: '/api/twitch/rewards' },
    expect.stringMatching(/^Your channel has 50 rewards/),
  ],
  // What read-aloud refuses, also inside what an action says of it.
  [
    'ok=false reason="no aliases configured" alias="" Ann followed.',
    {},
    'No voice is set up yet. Add one in TTS, Voices.',
  ],
  ['per-user pending limit (2)', {}, expect.stringContaining('no TTS audio source is open')],
  ['rate limit: dropped (queue full, max 5)', {}, expect.stringContaining('too many messages')],
  ['platform kick disabled', {}, expect.stringContaining('off in that chat')],
  ['Not authorized', { status: 500 }, 'Connect Spotify in Music → Setup first.'],
  ['Player command failed: No active device found', {}, expect.stringMatching(/^Spotify isn't playing/)],
  // This PC, not the internet.
  [
    'connect ECONNREFUSED 127.0.0.1:4455',
    {},
    "A program on this PC isn't answering. Check that it's open, then try again.",
  ],
  ['connect ECONNREFUSED 10.1.2.3:443', {}, "Couldn't connect. Check your internet, then try again."],
  [
    'TypeError: Failed to fetch',
    {},
    "Couldn't reach Sendaro. Check that it's still running, then try again.",
  ],
  [
    'TypeError: x is not a function',
    { path: '/api/spotify/x' },
    'Something went wrong with Spotify. Try again. If it keeps happening, use Report a bug in the menu.',
  ],
  [{}, {}, 'Something went wrong. Try again. If it keeps happening, use Report a bug in the menu.'],
  [Object.create(null), {}, null],
])('%s %o', (raw, hints, sentence) => {
  // `toEqual` and not `toBe`, because some rows expect a matcher such as `stringContaining`. In
  // the last two rows, `{}` turns into "[object Object]", which counts as technical, while an
  // object without a prototype can't be turned into a string at all, so it is read as empty and
  // gives null.
  expect(plainError(raw, hints)).toEqual(sentence);
});

test.each([
  'unable to get local issuer certificate',
  'UNABLE_TO_VERIFY_LEAF_SIGNATURE',
  'DEPTH_ZERO_SELF_SIGNED_CERT',
  'CERT_HAS_EXPIRED',
  'net::ERR_CERT_AUTHORITY_INVALID',
])('%s is no fault of the internet', code => {
  // These must be caught by the rule for insecure connections, since checking the internet would
  // not help with a bad certificate.
  expect(plainError(code, { platform: 'Twitch' })).toMatch(/^Couldn't connect to Twitch securely/);
});

test('on the website a failed fetch is the internet, and the advice names its own pages', () => {
  setPlainErrorSite('web');
  // The rule that blames the app itself is only for "app", so here the text falls through to the
  // general connection rule.
  expect(plainError('Failed to fetch')).toBe("Couldn't connect. Check your internet, then try again.");
  expect(plainError('Error: invalid_grant', { platform: 'Kick' })).toBe(
    'Kick logged Sendaro out. Open Platforms in the dashboard menu and connect Kick again.',
  );
});

test("a notice keeps the app's own words before the raw error", () => {
  const connect = "Couldn't connect. Check your internet, then try again.";
  // The head has no full stop of its own, so one is added before the plain sentence.
  expect(plainNotice("The clip didn't save: fetch failed")).toBe(`The clip didn't save. ${connect}`);
  // With 121 characters the head is over the limit of 120, so it is dropped and the whole text is
  // judged.
  expect(plainNotice(`${'x'.repeat(121)}: fetch failed`)).toBe(connect);
  // A technical head is not kept either. The whole text then matches both the connection rule and
  // the one for 5xx, and the connection rule comes first.
  expect(plainNotice('HTTP 500: fetch failed')).toBe(connect);
  expect(plainNotice('Saved: all is well')).toBeNull();
});

test('a server answer keeps its raw error as the detail', () => {
  const failed = { ok: false, error: 'fetch failed', more: 1 };
  // The status is 200, but `ok: false` alone marks the answer as failed. Other fields are carried
  // over.
  expect(plainHttpError(failed, 200)).toEqual({
    ok: false,
    error: "Couldn't connect. Check your internet, then try again.",
    detail: 'fetch failed',
    more: 1,
  });
  // An array, an error that isn't text, a 200 without `ok: false`, and null: each must come back
  // as the very same value, not a copy.
  for (const fine of [['fetch failed'], { error: 5 }, { error: 'fetch failed' }, null]) {
    expect(plainHttpError(fine, 200)).toBe(fine);
  }
});

test.each([
  ['The broadcaster must have partner or affiliate status.', 'Channel points need Twitch Affiliate', false],
  ['CREATE_CUSTOM_REWARD_DUPLICATE_REWARD', 'You already have a Twitch reward with that name', false],
  ['401 Unauthorized', 'Twitch needs one more permission', true],
  ['request 4012 of my partner', 'Twitch refused to make changes', true],
  [undefined, 'Twitch refused to make changes', true],
])('a refused reward: %s', (raw, beginning, reconnect) => {
  // "request 4012 of my partner" contains "partner", but no rule has a sentence for it, so it goes
  // on to the later checks. There `\b401\b` doesn't match inside 4012, which leaves the general
  // refusal.
  const refusal = rewardRefusal(raw);
  expect(refusal.error).toContain(beginning);
  expect(refusal.reconnect).toBe(reconnect);
});
