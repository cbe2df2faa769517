/*
 * Tests the reader from the pasted link to the callbacks, against a service started anew for each
 * test; the last two tests use the parser and the tracker directly. The callbacks fill `got`,
 * `statuses` and `stats`. A test changes what the service answers, waits until the reader has
 * looked or its status has changed, and then compares these lists.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ChatMessage, ConnectionStatus } from '#shared/records.ts';
import { t } from '../../../src/i18n/node.ts';
import { keeperIn, saveAll } from '../../../test/keeper.ts';
import { RUMBLE_LINK, type RumbleStandIn, startRumble } from '../../../test/services/rumble.ts';
import { newUserData } from '../../../test/store.ts';
import { until } from '../../../test/until.ts';
import {
  createRumble,
  createRumbleHeard,
  parse,
  type Rumble,
  type RumbleStats,
  toMessages,
} from './index.ts';
import { createTracker } from './tracker.ts';

/**
 * Leaves out `timeoutMs`, so the usual ten seconds hold unless a test sets its own.
 */
const QUICK = { liveMs: 5, idleMs: 5, errorMs: 5 };

let home: ReturnType<typeof newUserData>;
let service: RumbleStandIn;
let rumble: Rumble;
let got: ChatMessage[];
let statuses: ConnectionStatus[];
let stats: RumbleStats[];

// The service has to run before `create`, which reads its addresses.
beforeEach(async () => {
  home = newUserData();
  service = await startRumble();
  rumble = create(QUICK);
  got = [];
  statuses = [];
  stats = [];
});
// The reader stops first, or its loop would go on asking a service that is gone.
afterEach(async () => {
  rumble.disconnect();
  await service.stop();
  home.remove();
});

/**
 * Each call reads the same user data folder afresh, so a second call within a test acts as a
 * restart of the app.
 */
function create(times: Parameters<typeof createRumble>[0]['times'], isAfterOlder = false) {
  const heard = createRumbleHeard({ ...keeperIn(home.userData), isAfterOlder: () => isAfterOlder });
  return createRumble({ addresses: service.services, heard, t, times });
}
/**
 * Chat and events go into one list, which shows the order in which they were handed on.
 */
const connect = (link = RUMBLE_LINK) =>
  rumble.connect(link, {
    onChat: message => got.push(message),
    onEvent: event => got.push(event),
    onStatus: status => statuses.push(status),
    onStats: one => stats.push(one),
  });
/**
 * Counts successful answers only, as a failure gives no stats. An answer is passed on in one go,
 * so its items are in `got` by the time this returns.
 */
const looks = async (count: number) => {
  const before = stats.length;
  await until(() => stats.length >= before + count);
};

test('tells when a line was written by the PC’s own clock', async () => {
  connect();
  await looks(1);
  const aheadMs = 5 * 60_000;
  service.state.aheadMs = aheadMs;
  const saidAt = Date.now();
  // The line carries Rumble's time, five minutes behind this PC. It has to come out near `saidAt`;
  // uncorrected, it would be off by 300 seconds, far beyond the 20 allowed.
  service.say('Ann', 'hi', { created_on: new Date(saidAt - aheadMs).toISOString() });
  await until(() => got.length > 0);
  expect(Math.abs(got[0]!.timestamp! - saidAt)).toBeLessThan(20_000);
});

test('hands on what is new, once, however often Rumble tells it, and also after an outage', async () => {
  // Is there at the first look and so counts as known. The second look shows that it does not come
  // later either.
  service.say('Ann', 'before the app looked');
  connect();
  await looks(2);
  expect(got).toEqual([]);
  expect(stats[0]).toEqual({ live: true, viewers: 12, title: 'Late night chess', followerCount: 120 });

  // All that is added below comes during the outage and reaches the reader in one answer
  // afterwards.
  service.trouble(service.path, { status: 500 });
  await until(() => statuses.at(-1)?.state === 'error');
  service.say('Bob', 'hi', { badges: [{ type: 'Moderator' }, 'locals'] });
  // The 0 cents must not hide the amount of 5.
  service.state.rants.push({ username: 'Cy', text: '', amount_cents: 0, amount: 5 });
  service.state.giftedSubs.push({ purchased_by: 'Dee', total_gifts: 2.9 });
  service.state.followers.push({ username: 'Eve', followed_on: '2026-01-01T10:00:00Z' });
  service.trouble(service.path, null);
  await looks(3);
  // Ordered by kind, as `toMessages` builds it: the follow comes before the gift, though it was
  // added after it. The 2.9 gifts are rounded down to 2.
  expect(got).toEqual([
    {
      kind: 'chat',
      platform: 'rumble',
      user: 'Bob',
      text: 'hi',
      role: 'mod',
      isModerator: true,
      isSubscriber: true,
      timestamp: expect.any(Number),
    },
    expect.objectContaining({ type: 'tip', user: 'Cy', amount: 5, currency: 'USD', value: '$5.00' }),
    expect.objectContaining({ type: 'follow', user: 'Eve', timestamp: Date.parse('2026-01-01T10:00:00Z') }),
    expect.objectContaining({ type: 'gift', user: 'Dee', giftCount: 2, value: '2x' }),
  ]);
  // Counts what was handed on, so Ann's earlier line is not among the chats.
  expect(rumble.getStatus()).toEqual({
    state: 'connected',
    channel: 'LumaStreams',
    live: true,
    viewers: 12,
    chats: 1,
    rants: 1,
    error: '',
  });

  service.state.live = false;
  await until(() => statuses.at(-1)?.state === 'waiting_for_live');
  // One entry for each change, however many answers came between. 'connected' stands here twice
  // because the error came in between.
  expect(statuses).toEqual([
    { platform: 'rumble', state: 'connecting' },
    { platform: 'rumble', state: 'connected', channel: 'LumaStreams' },
    { platform: 'rumble', state: 'error', error: 'Rumble answered with an error (500).' },
    { platform: 'rumble', state: 'connected', channel: 'LumaStreams' },
    { platform: 'rumble', state: 'waiting_for_live', channel: 'LumaStreams' },
  ]);
});

test('connected anew in mid-stream, it goes on where it was', async () => {
  // With a minute between looks, the first loop cannot fetch the new line in time. It can only
  // come through the second `connect`, which has to keep the tracker.
  rumble = create({ ...QUICK, liveMs: 60_000 });
  connect();
  await looks(1);
  service.say('Ann', 'meanwhile');
  connect();
  await looks(1);
  expect(got).toMatchObject([{ user: 'Ann', text: 'meanwhile' }]);
});

test('says in one sentence why it gets nothing, goes on trying, and never shows the link', async () => {
  const failures: [Parameters<typeof service.trouble>[1], string][] = [
    [{ status: 403 }, 'Rumble did not accept this link. It may have been reset.'],
    [{ status: 429 }, 'Rumble asked the app to slow down.'],
    [{ silent: true }, 'Rumble did not answer in time.'],
  ];
  // Lets the silent service count as late after 300 ms.
  rumble = create({ ...QUICK, timeoutMs: 300 });
  connect();
  for (const [trouble, sentence] of failures) {
    service.trouble(service.path, trouble);
    await until(() => rumble.getStatus().error === sentence);
    const asked = service.requests.length;
    // Two more requests show that the loop goes on after each failure, a refused link included.
    await until(() => service.requests.length > asked + 1);
  }
  service.trouble(service.path, null);
  service.turnAway();
  await until(() => rumble.getStatus().error.startsWith('Rumble lets no programs in'));
  service.answer(`GET ${service.path}`, () => ({ body: { message: 'hello' } }));
  await until(() => rumble.getStatus().error.includes('not with stream data'));
  await service.stop();
  await until(() => rumble.getStatus().error.startsWith('Could not reach Rumble.'));
  // Only then another link helps.
  const refusals = statuses.filter(({ reason }) => reason === 'access_denied').map(({ error }) => error);
  // The 403 that comes with a page is missing here, since it says nothing about the link.
  expect(refusals).toEqual([failures[0]![1], expect.stringContaining('not with stream data')]);
  const errors = statuses.map(({ error }) => error);
  // No error stands right after the same error, although each was met several times.
  expect(errors.filter((error, index) => error && error === errors[index - 1])).toEqual([]);
  expect(JSON.stringify([statuses, rumble.getStatus()])).not.toMatch(/SECRET|get-data/);
});

test('follows a redirect only to where a link itself may lead', async () => {
  // The first target passes the check of host and path, the second fails on its host.
  const targets = ['https://www.rumble.com/-livestream-api/get-data-2?key=new', 'https://evil.test/?key=new'];
  // A user id is enough for a valid answer. Without a stream it is not live, hence
  // 'waiting_for_live'.
  service.answer('GET /-livestream-api/get-data-2', () => ({ body: { user_id: 1, followers: {} } }));
  for (const location of targets) {
    service.answer(`GET ${service.path}`, () => ({ status: 302, headers: { location } }));
    connect();
    // `connect` sets the state to 'connecting' at once, so the state of the round before cannot
    // end this wait.
    await until(() => ['waiting_for_live', 'error'].includes(rumble.getStatus().state));
  }
  expect(rumble.getStatus().error).toBe('Rumble answered with an error (302).');
  expect(statuses.map(({ state }) => state)).toContain('waiting_for_live');
});

test('an answer that comes after the end is dropped, and a bad link is never asked', async () => {
  // The usual three seconds between looks keep a further request out of the counts below.
  rumble = create({});
  service.trouble(service.path, { delayMs: 50 });
  connect();
  await until(() => service.requests.length === 1);
  // The question is on its way and its answer held back for 50 ms, so this ends the connection in
  // between.
  rumble.disconnect();
  connect('https://rumble.com/-livestream-api/get-data');
  // A bad link is reported within `connect` itself, so there is nothing to wait for.
  expect(statuses.at(-1)).toEqual({
    platform: 'rumble',
    state: 'error',
    reason: 'access_denied',
    error: 'The link has no key in it. Copy the whole link from Rumble.',
  });
  connect();
  await looks(1);
  // One request for the dropped answer and one for the last `connect`; the bad link made none.
  // Only the last gave stats.
  expect(service.requests).toHaveLength(2);
  expect(stats).toHaveLength(1);
});

// The rows follow the order of the checks in `validateUrl`. The second has no scheme and so cannot
// be parsed at all.
test.each([
  [' ', 'Paste your'],
  ['rumble.com/-livestream-api/get-data?key=1', 'That is not a link.'],
  ['http://rumble.com/-livestream-api/get-data?key=1', 'The link must start with https.'],
  ['https://rumble.com.evil.test/-livestream-api/get-data?key=1', 'That link is not from Rumble.'],
  ['https://rumble.com@evil.test/-livestream-api/get-data?key=1', 'That link is not from Rumble.'],
  ['https://rumble.com/v1?key=1', 'That is a Rumble link, but'],
  ['https://rumble.com/-livestream-api/get-data?key=', 'The link has no key'],
])('refuses %j', (pasted, reason) => {
  expect(rumble.validateUrl(pasted)).toEqual({ ok: false, error: expect.stringContaining(reason) });
});

test('a rant that comes while the app restarts is handed on, once', async () => {
  service.say('Ann', 'before the app looked');
  connect();
  await looks(2);
  service.say('Bob', 'one');
  await looks(2);
  rumble.disconnect();
  // Writes the notes to disk before the next reader loads them.
  await saveAll();
  // Comes while no reader runs. Only the saved keys can tell it from what was known before.
  service.state.rants.push({ username: 'Cy', text: 'Hi', amount: 20, created_on: new Date().toISOString() });
  rumble = create(QUICK);
  connect();
  await looks(3);
  // Switched off and on.
  rumble.disconnect();
  // The notes of the last run were dropped at the first answer, so this is a first connection:
  // what is shown now counts as known.
  connect();
  await looks(3);
  expect(got.map(({ user }) => user)).toEqual(['Bob', 'Cy']);
  rumble.disconnect();
  await saveAll();
  // An older version has shown and counted it.
  service.say('Dee', 'two');
  // `true` makes the reader ignore the saved keys, so Dee's line is taken as known and `got` stays
  // at two.
  rumble = create(QUICK, true);
  connect();
  await looks(3);
  expect(got).toHaveLength(2);
  rumble.disconnect();
  await saveAll();
  expect(readFileSync(join(home.userData, 'rumble-heard.json'), 'utf8')).not.toContain('SECRET');
});

// The gifts are alike and have no time, so only their number tells them apart. One at the first
// look is known, two make one new, two again none, four make two.
test('the same gift once more is another gift', () => {
  const { newItems } = createTracker();
  const gifts = (count: number) => {
    const recent_gifted_subs = Array(count).fill({ purchased_by: 'Dee', total_gifts: 5 });
    return newItems(parse({ gifted_subs: { recent_gifted_subs } })).giftedSubs.length;
  };
  expect([gifts(1), gifts(2), gifts(2), gifts(4)]).toEqual([0, 1, 0, 2]);
});

test('a rant that Rumble goes on showing stays known, however much chat comes after it', () => {
  const tracker = createTracker();
  const answer = (messages: object[]) =>
    parse({
      livestreams: [
        { chat: { recent_messages: messages, rants: [{ username: 'Cy', amount_dollars: 5, text: 'Hi' }] } },
      ],
    });
  const line = (text: number) => ({ username: 'Ann', text });
  tracker.newItems(answer([]));
  // Also where Rumble shows nothing for a moment once the app was started again.
  const restarted = createTracker(tracker.heard());
  restarted.newItems(parse({}));
  expect(restarted.newItems(answer([])).rants).toEqual([]);
  // 80 rounds of 50 new lines, with the same rant in each answer.
  for (let from = 0; from < 4000; from += 50) {
    const lines = Array.from({ length: 50 }, (_, index) => line(from + index));
    const { messages, rants } = tracker.newItems(answer(lines));
    expect([messages.length, rants.length]).toEqual([50, 0]);
  }
  // After 4000 lines the first one is no longer remembered and counts as new, while the rant,
  // shown all along, does not.
  expect(toMessages(tracker.newItems(answer([line(0)]))).chat).toMatchObject([{ user: 'Ann', text: '0' }]);
  // A busy chat, looked at twice.
  const busy = Array.from({ length: 3000 }, (_, index) => line(10_000 + index));
  // The number of lines in one answer must not push out its own keys: at the second look all 3000
  // are still known, and only the added line is new.
  expect(tracker.newItems(answer(busy)).messages).toHaveLength(3000);
  expect(tracker.newItems(answer([...busy, line(1)])).messages).toMatchObject([{ text: '1' }]);
});
