import { beforeEach, expect, test } from 'vitest';
import { t } from '../../../src/i18n/node.ts';
import type { AskOutside } from '../../lib/outside.ts';
import { createYoutubeAuth, type GoogleRefusal, loginProblem } from './index.ts';

const addresses = {
  youtubeApi: 'https://api.test/v3',
  googleToken: 'https://token.test',
  googleConsent: 'https://consent.test/auth',
};
let sent: { address: string; method?: string; json?: unknown; form?: unknown }[];
let answers: { status?: number; body?: unknown }[];
const counted: unknown[][] = [];
let usedUp = 0;
const auth = createYoutubeAuth({
  t,
  addresses,
  usage: { spend: (...call) => void counted.push(call), hit: () => void usedUp++ },
  ask: (async (address, { method, json, form } = {}) => {
    sent.push({ address: address.replace(addresses.youtubeApi, ''), method, json, form });
    // Once the list runs out, a call gets a 200 with a null body, so a test that only looks at
    // requests needs no answers.
    const { status = 200, body = null } = answers.shift() ?? {};
    return { ok: status < 300, status, headers: new Headers(), body };
  }) as AskOutside,
});
beforeEach(() => {
  sent = [];
  answers = [];
  // Emptied in place because it is a constant; the others are replaced, which works as the
  // callbacks look them up on each call.
  counted.length = 0;
  usedUp = 0;
});
/**
 * Has the shape that readRefusal takes apart: the sentence under `error`, the reason in the first
 * of its `errors`.
 */
const refusal = (status: number, reason: string, message = '') => ({
  status,
  body: { error: { message, errors: [{ reason }] } },
});

test('a new title leaves everything else of the broadcast as it was', async () => {
  const snippet = {
    title: 'old',
    description: 'About',
    tags: ['a'],
    categoryId: '20',
    defaultLanguage: 'de',
    thumbnails: {},
  };
  answers = [{ body: { items: [{ snippet }] } }, {}];
  // 99 letters and an emoji make 101 UTF-16 units, one more than a title may have. Half an emoji
  // would be a broken character, so it goes as a whole and 99 letters stay.
  await auth.setVideoTitle('t', 'v/1', `${'x'.repeat(99)}😀`);
  const { thumbnails: _, ...kept } = snippet;
  expect(sent[1]).toMatchObject({
    address: '/videos?part=snippet',
    method: 'PUT',
    json: { id: 'v/1', snippet: { ...kept, title: 'x'.repeat(99) } },
  });
  // The slash in the id shows that it is encoded in the address, while the JSON above carries it
  // as it is.
  expect(sent[0]!.address).toBe('/videos?part=snippet&id=v%2F1');
  expect(counted).toEqual([
    ['GET', '/videos?part=snippet&id=v%2F1', 'stream title'],
    ['PUT', '/videos?part=snippet', undefined],
  ]);
});

test('the stream key is the one that stays, never that of a past broadcast', async () => {
  const stream = (streamName: string, snippet = {}, contentDetails = {}) => ({
    snippet,
    contentDetails,
    cdn: { ingestionInfo: { streamName, ingestionAddress: 'rtmp://a' } },
  });
  const once = stream('once');
  const reusable = stream('again', {}, { isReusable: true });
  // One answer for each call below. In the first, the default stream has an empty name, so the
  // reusable one is taken. In the second, the default wins although it stands last. The third has
  // only a one-off stream, which counts as no key.
  answers = [
    { body: { items: [once, reusable, stream('', { isDefaultStream: true })] } },
    { body: { items: [reusable, stream('main', { isDefaultStream: true })] } },
    { body: { items: [once] } },
  ];
  expect(await auth.getStreamKey('t')).toEqual({ key: 'again', server: 'rtmp://a' });
  expect((await auth.getStreamKey('t')).key).toBe('main');
  await expect(auth.getStreamKey('t')).rejects.toThrow(/no stream key for this channel yet/);
});

test('the standing broadcast counts where none is on, and a refusal is no "none"', async () => {
  const item = { id: 'v', snippet: { liveChatId: 'c', channelId: 'UC' } };
  // The first two answers serve one call, which asks again for the standing broadcast after an
  // empty list. The third refuses the next call, and its tags are gone from the message.
  answers = [
    { body: { items: [] } },
    { body: { items: [item] } },
    refusal(403, 'quotaExceeded', 'No <a>quota</a>'),
  ];
  expect(await auth.getActiveLiveChat('t')).toEqual({
    onAir: false,
    broadcastId: 'v',
    liveChatId: 'c',
    channelId: 'UC',
    startedAt: 0,
  });
  expect(sent[1]!.address).toContain('broadcastType=persistent&mine=true');
  await expect(auth.getActiveLiveChat('t')).rejects.toMatchObject({
    message: 'No quota',
    reason: 'quotaExceeded',
  } satisfies Partial<GoogleRefusal>);
  // The empty list didn't count as a used-up allowance; only the refusal did.
  expect(usedUp).toBe(1);
});

test('a message is cut before an emoji, and a timeout kept within what YouTube takes', async () => {
  await auth.sendLiveChatMessage('t', 'c', `${'x'.repeat(199)}😀`);
  expect(sent[0]!.json).toMatchObject({ snippet: { textMessageDetails: { messageText: 'x'.repeat(199) } } });
  // 1000 comes down to 300, 0.5 goes up to 1, and a word becomes 60. Zero and undefined ban for
  // good.
  for (const seconds of [1000, 0.5, 'soon', 0, undefined])
    await auth.banLiveChatUser('t', 'c', 'UC1', seconds);
  // The first request was the chat message, so the bans start at the second.
  const bans = sent.slice(1).map(({ json }) => (json as { snippet: Record<string, unknown> }).snippet);
  expect(bans.map(({ type, banDurationSeconds }) => banDurationSeconds ?? type)).toEqual([
    300,
    1,
    60,
    'permanent',
    'permanent',
  ]);
});

// The first row has a channel and still fails, as the scopes are checked before the answer. An
// empty scope skips that check and leaves the verdict to the answer.
test.each([
  ['openid', { status: 200, body: { items: [{}] } }, /tick the box/],
  ['', { status: 200, body: { items: [{}] } }, null],
  ['', { status: 200, body: { items: [] } }, /no YouTube channel yet/],
  ['', refusal(403, 'forbidden', 'Request had insufficient authentication scopes.'), /tick the box/],
  ['', refusal(403, 'youtubeSignupRequired'), /no YouTube channel yet/],
  ['', refusal(403, 'dailyLimitExceeded'), /daily limit is used up/],
  ['', { status: 500, body: null }, /didn't answer/],
])('a login with the scope "%s" and the answer %j', (scope, answer, problem) => {
  const found = loginProblem(scope, answer);
  if (problem) expect(found?.text).toMatch(problem);
  else expect(found).toBeNull();
  if (answer.status === 500) expect(found?.vars).toEqual({ detail: 'status 500' });
});
