import { afterEach, expect, test, vi } from 'vitest';
import type { ChatMessage, ConnectionStatus } from '#shared/records.ts';
import { t } from '../../../src/i18n/node.ts';
import { keeperIn, saveAll } from '../../../test/keeper.ts';
import {
  chat,
  part,
  startTiktok,
  type TiktokStandIn,
  UNREADABLE,
  viewer,
} from '../../../test/services/tiktok.ts';
import { newUserData } from '../../../test/store.ts';
import { createTiktok, type Tiktok } from './index.ts';

/**
 * `start` fills these three and `afterEach` takes them down, so a test has to call `start` before
 * anything else.
 */
let service: TiktokStandIn;
let tiktok: Tiktok;
let home: ReturnType<typeof newUserData>;
// The connector stops ahead of the service; the other way round it would take the closing sockets
// for a lost connection and plan another try.
afterEach(async () => {
  tiktok.stop();
  await service.stop();
  home.remove();
  vi.useRealTimers();
});

async function start() {
  service = await startTiktok();
  home = newUserData();
  // Sockets and requests go on by themselves.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  const said = vi.spyOn(console, 'log').mockImplementation(() => {});
  const seen: ChatMessage[] = [];
  const statuses: ConnectionStatus[] = [];
  // Counts and the end of a live share one list, so that a test can also see in which order they
  // came.
  const live: (number | string)[] = [];
  const titles: string[] = [];
  const logged: Record<string, unknown>[] = [];
  // Each `createTiktok` puts its own callback here. The `wakeUp` returned below looks it up only
  // when called, so after `restart` it reaches the new instance.
  let wakeUp = () => {};
  const open = () =>
    createTiktok({
      keeper: keeperIn(home.userData),
      addresses: service.services,
      log: { record: (channel, fields) => logged.push({ ...fields, file: channel }), breadcrumb() {} },
      wake: {
        onWake(_, callback) {
          wakeUp = callback;
          return () => {};
        },
      },
      live: {
        onViewerCount: count => live.push(count),
        onStreamEnd: () => live.push('over'),
        onTitle: title => titles.push(title),
      },
      isPageFeedLive: () => false,
      t,
      verbose: { chat: false, gifts: false, errors: false },
    });
  tiktok = open();
  return {
    seen,
    statuses,
    // Opens a second instance on the same user data folder once everything is saved. What it still
    // knows afterwards has been through the disk; the lists of the test simply go on.
    async restart() {
      tiktok.stop();
      await saveAll();
      tiktok = open();
    },
    live,
    titles,
    logged,
    said,
    wakeUp: () => wakeUp(),
    asked: (path: string) => service.requests.filter(request => request.path === path),
    texts: () => seen.map(({ text }) => text),
    // A chat line has no `repeatCount` and shows up as undefined, which keeps its place among the
    // gifts visible.
    gifts: () => seen.map(({ repeatCount }) => repeatCount),
    /** A state is told again where TikTok has said more of the live. */
    states: () =>
      statuses
        .map(({ state, reason }) => (reason ? `${state}: ${reason}` : state))
        .filter((state, at, all) => state !== all[at - 1]),
    error: () => statuses.at(-1)?.error,
    detail: () => statuses.at(-1)?.detail,
    // Resolves when the first try has ended, well or badly, so its states can be read without
    // polling. Later tries need `expect.poll`.
    connect: (name = 'ann', signApiKey = '') =>
      tiktok.connect(name, {
        signApiKey,
        onChat: message => seen.push(message),
        onStatus: status => statuses.push(status),
      }),
  };
}
/**
 * Longer than the 5000 ms that the connection takes as base and floor for its looks. The async
 * variant lets promises run between timers, which a try needs to get anywhere.
 */
const retryIsDue = () => vi.advanceTimersByTimeAsync(6250);
const TWO_MINUTES = 120_000;
/**
 * The path of one room, as `asked` compares it. `JOIN_ROUTE` is the pattern under which
 * `service.answer` takes a handler. A join of another room, such as 78, is not counted under this
 * path.
 */
const JOIN = '/webcast/rooms/77/connect';
const JOIN_ROUTE = 'GET /webcast/rooms/:room/connect';

test('every line arrives in its order, and one that nobody can read costs no other', async () => {
  const { texts, states, connect, logged, live, titles } = await start();
  // The client drops control messages from what a join brings. Were this one taken for the end,
  // `live` would hold an 'over' besides the 12 expected below.
  const interrupted = { type: 'WebcastControlMessage', fields: { action: 4 } };
  service.state.first = [interrupted, chat('Bea', 'early'), UNREADABLE];
  // The name is trimmed, loses its "@" and becomes lower case, so this is the channel `ann`.
  await connect(' @Ann');
  expect(states()).toEqual(['connecting', 'connected']);
  expect(titles).toEqual(['Ann sings']);
  const large = 'x'.repeat(100_000);
  service.send(chat('Bea', large), UNREADABLE, { ...UNREADABLE, type: 'WebcastNewMessage' });
  service.send(chat('Cid', 'second'), { type: 'WebcastRoomUserSeqMessage', fields: { viewerCount: 12 } });
  await expect.poll(texts).toEqual(['early', large, 'second']);
  expect(live).toEqual([12]);
  // Three unreadable messages went out, one with the join and two over the socket, and together
  // they leave a single entry.
  expect(logged.filter(({ file }) => file === 'tiktok-decode-error')).toHaveLength(1);

  // Same name after lower-casing and the same empty key: `connect` returns early, and no state is
  // added.
  await connect('ANN');
  expect(states()).toEqual(['connecting', 'connected']);
});

test('a frame that unpacks to more than any room says is left alone', async () => {
  const { texts, connect, logged } = await start();
  await connect();
  service.sendPacked(new Uint8Array(20_000_000));
  // Goes over the same socket after the huge frame, so its arrival shows that the connection
  // outlived it.
  service.send(chat('Bea', 'still here'));
  await expect.poll(texts).toEqual(['still here']);
  expect(logged.filter(({ file }) => file === 'tiktok-decode-error')).toHaveLength(1);
});

test('who is not live is waited for without using up the signing service', async () => {
  const { states, connect, asked, error } = await start();
  service.state.live = false;
  await connect();
  expect(states()).toEqual(['connecting', 'error: offline']);
  // The room lookup already says "not live", and `join` throws before `connection.connect`, the
  // step that costs a signature.
  expect(asked(JOIN)).toEqual([]);
  service.state.live = true;
  await retryIsDue();
  await expect.poll(states).toEqual(['connecting', 'error: offline', 'connecting', 'connected']);

  await connect('nobody');
  expect(error()).toBe('TikTok has no account called @nobody. Check the spelling.');
  // The space fails the name pattern, so `createTikTokLiveClient` throws before any request. Both
  // this and the unknown account end as `not_found` without a planned retry, which is why two
  // minutes add no state.
  await connect('no body');
  expect(error()).toBe('Invalid TikTok username: no body');
  await vi.advanceTimersByTimeAsync(TWO_MINUTES);
  expect(states().slice(4)).toEqual(['connecting', 'error: not_found', 'connecting', 'error: not_found']);
});

test('a room is found as long as anybody knows it, and trusted when nobody tells of its end', async () => {
  const { states, connect } = await start();
  service.trouble('/api-live/user/room/', { status: 500 });
  service.state.live = false;
  await connect();
  expect(states()).toEqual(['connecting', 'error: offline']);
  // Now both sources fail. The client turns back only at `live === false`, so an unknown answer
  // lets the join go ahead.
  service.trouble('/@ann/live', { status: 500 });
  service.state.live = true;
  await retryIsDue();
  await expect.poll(states).toEqual(['connecting', 'error: offline', 'connecting', 'connected']);
});

test('a live that is over ends once, whether TikTok tells or only its answers do', async () => {
  const { states, connect, live } = await start();
  await connect();
  service.state.live = false;
  service.send({ type: 'WebcastControlMessage', fields: { action: 3 } });
  await expect.poll(() => states().at(-1)).toBe('disconnected');
  // The end is already told while the state is still 'disconnected', not first when the next try
  // finds nobody. `splice` empties the list for the part that follows.
  expect(live.splice(0)).toEqual(['over']);
  await retryIsDue();
  await expect.poll(() => states().at(-1)).toBe('error: offline');

  service.state.live = true;
  await vi.advanceTimersByTimeAsync(10_000);
  await expect.poll(() => states().at(-1)).toBe('connected');
  /** TikTok sends something every few seconds; a silent socket is a dead one. */
  async function passTwoMinutes() {
    // Three steps of 40 seconds make the two minutes. Each starts with a message that resets the
    // 60 second silence timer, and the poll makes sure it has arrived before the clock moves;
    // otherwise the socket would be dropped as dead.
    for (let step = 1; step <= 3; step++) {
      service.send({ type: 'WebcastRoomUserSeqMessage', fields: { viewerCount: step } });
      await expect.poll(() => live.at(-1)).toBe(step);
      await vi.advanceTimersByTimeAsync(40_000);
    }
  }
  // Nothing is sent about this end, so only the repeated question to TikTok can find it. The first
  // two minutes must not end the live yet, as a single "not live" may be wrong; the next two must.
  service.state.live = false;
  await passTwoMinutes();
  expect(states().at(-1)).toBe('connected');
  await passTwoMinutes();
  await expect.poll(() => states().at(-1)).toBe('error: offline');
  expect(live.at(-1)).toBe('over');

  service.state.live = true;
  await retryIsDue();
  await expect.poll(() => states().at(-1)).toBe('connected');
  // She started again at once, and nothing told of the end.
  service.state.roomId = '78';
  // The client keeps asking about the room it joined, 77. That one counts as over although she is
  // live, and only the retry looks up the room anew and finds 78.
  await passTwoMinutes();
  await passTwoMinutes();
  await expect.poll(() => states().at(-1)).toBe('error: offline');
  await retryIsDue();
  await expect.poll(() => states().at(-1)).toBe('connected');
});

test('a dead socket is replaced by one new connection, and nothing said meanwhile is lost', async () => {
  const { states, connect, wakeUp, texts } = await start();
  await connect();
  service.state.feeds.client = false;
  // As long as the default `silenceMs`: with no frame since the socket opened, the client hangs up
  // by itself.
  await vi.advanceTimersByTimeAsync(60_000);
  await expect.poll(() => states().at(-1)).toBe('disconnected');
  // Said when the old socket has been given up, so it can only come with a later connection.
  service.send(chat('Bea', 'anybody here?'));
  service.state.feeds.client = true;
  await retryIsDue();
  await expect.poll(() => states().at(-1)).toBe('connected');
  // The connection works, yet waking replaces it, since a socket may look open after sleep. That
  // adds the last 'connecting' and 'connected': two states at first, then five, make the seven.
  wakeUp();
  await expect.poll(states).toHaveLength(7);
  expect(states().slice(2)).toEqual(['disconnected', 'connecting', 'connected', 'connecting', 'connected']);
  // The old client has to leave when the new one takes over; two open sockets would bring each
  // line twice.
  await expect.poll(() => service.sockets.size).toBe(1);
  service.send(chat('Bea', 'still here'));
  await expect.poll(texts).toEqual(['anybody here?', 'still here']);
});

test('a new connection brings what the last one missed, and nothing a second time', async () => {
  const { states, connect, wakeUp, restart, gifts, texts } = await start();
  const gift = (msgId: string, repeatCount: number) => ({
    type: 'WebcastGiftMessage',
    msgId,
    fields: { giftId: 5, repeatCount, repeatEnd: 1, user: viewer('Bea') },
  });
  await connect();
  service.send(gift('1', 10));
  await expect.poll(gifts).toEqual([10]);
  await vi.advanceTimersByTimeAsync(5000);
  // Gift 1 was already shown and is known by its `msgId`; only gift 2 is new.
  service.state.first = [gift('1', 10), gift('2', 20)];
  wakeUp();
  await expect.poll(states).toHaveLength(4);
  await expect.poll(gifts).toEqual([10, 20]);

  const said = { ...chat('Bea', 'hello'), msgId: '3' };
  service.send(said);
  await expect.poll(() => texts().at(-1)).toBe('hello');
  // A page that loads shows none of its old lines.
  const old = { msgId: '5', createTime: String(Date.now() - TWO_MINUTES - 1000) };
  // This line is 121 seconds old and stays hidden here. It must not be remembered as shown either,
  // because the join after the restart brings it with the same id.
  tiktok.ingestPageChat({ common: old, comment: 'missed' });
  // Ids 1, 2 and 3 come again after this, so the memory of what was shown has to survive on disk.
  await restart();
  service.state.first = [
    gift('1', 10),
    said,
    gift('2', 20),
    { ...chat('Bea', 'missed'), msgId: '5' },
    gift('4', 30),
  ];
  await connect();
  await expect.poll(() => gifts().at(-1)).toBe(30);
  // The page, and the socket itself, tell of the past too.
  tiktok.ingestPageChat({ msgId: '3', comment: 'hello' });
  service.send(said, chat('Bea', 'and now'));
  await expect.poll(() => texts().at(-1)).toBe('and now');
  // In order: gift 1, gift 2, "hello", "missed", gift 4 and "and now".
  expect(gifts()).toEqual([10, 20, undefined, undefined, 30, undefined]);
});

test('it is known that a live is on ahead of its first lines', async () => {
  const { connect, seen, statuses } = await start();
  service.state.first = [chat('Bea', 'early')];
  const heard: unknown[] = [];
  // The replaced `push` only notes the order, so `seen` and `statuses` themselves stay empty in
  // this test.
  vi.spyOn(seen, 'push').mockImplementation(() => heard.push('line'));
  vi.spyOn(statuses, 'push').mockImplementation(({ live }) => heard.push(live));
  await connect();
  // First 'connecting', when no live is known; then the same state told again by `onFound`, now
  // with `live`; then the early line as the socket opens; last 'connected'.
  expect(heard).toEqual([undefined, true, 'line', true]);
});

test('a row of gifts that a lost connection cuts counts once, and whole', async () => {
  const { states, connect, wakeUp, gifts } = await start();
  const giftDetails = part('Gift', { giftType: 1, giftName: 'Rose', diamondCount: 1 });
  const roses = (repeatCount: number, repeatEnd: number) => ({
    type: 'WebcastGiftMessage',
    fields: { giftId: 5, groupId: '9', repeatCount, repeatEnd, user: viewer('Bea'), giftDetails },
  });
  await connect();
  service.send(roses(30, 0), chat('Cid', 'nice'));
  // The one entry is Cid's line. The 30 roses are held back, since `repeatEnd` 0 says that the row
  // goes on.
  await expect.poll(gifts).toHaveLength(1);
  // Stays below the 60 seconds of silence, so it is `wakeUp` that cuts the connection and not the
  // client.
  await vi.advanceTimersByTimeAsync(45_000);
  service.state.first = [chat('Cid', 'more'), roses(50, 1)];
  wakeUp();
  await expect.poll(states).toHaveLength(4);
  await expect.poll(() => gifts().filter(Boolean)).toEqual([50]);
  service.send(roses(50, 1), chat('Cid', 'wow'));
  // "nice", "more", the 50 roses and "wow". The repeated end of the row adds nothing, and the 30
  // are part of the 50.
  await expect.poll(gifts).toHaveLength(4);
  expect(gifts().filter(Boolean)).toEqual([50]);
});

test('EulerStream is asked at its new address, and at the old one where that is missing', async () => {
  const { connect, states, asked } = await start();
  service.trouble(JOIN, { status: 404 });
  service.answer('GET /webcast/fetch', service.letIn);
  await connect('ann', 'euler_SECRET');
  expect(states()).toEqual(['connecting', 'connected']);
  const [joins, old] = [asked(JOIN), asked('/webcast/fetch')];
  // The old address has no room in its path, so the id must travel in the query.
  expect([joins.length, old.length, old[0]?.query.get('room_id')]).toEqual([1, 1, '77']);
  const query = Object.fromEntries(joins[0]!.query);
  expect(query).toMatchObject({ client: 'ttlive-node', cursor: '', client_enter: 'true', platform: 'web' });
  expect(joins[0]?.headers['x-api-key']).toBe('euler_SECRET');

  service.trouble(JOIN, null);
  // Leaving out the key makes this a different channel setting, so it connects again. The new
  // address is asked first once more: the earlier 404 isn't held against it, and no key header is
  // left over.
  await connect('ann');
  expect(states().at(-1)).toBe('connected');
  expect([asked('/webcast/fetch').length, asked(JOIN)[1]?.headers['x-api-key']]).toEqual([1, undefined]);
});

test('a join that may not be is tried again when EulerStream says, and no error tells the key', async () => {
  const { states, connect, asked, error, detail } = await start();
  service.answer(JOIN_ROUTE, ({ headers }) => ({
    status: 429,
    headers: { 'ratelimit-reset': '7200' },
    body: { message: `${headers['x-api-key']} is used up`, limit_label: 'rate_limit_account_day' },
  }));
  await connect('ann', 'euler_SECRET');
  expect(states()).toEqual(['connecting', 'error']);
  // The answer repeats the key, and the client replaces it with "…" before the text becomes a
  // status.
  expect([error(), detail()]).toEqual([expect.stringMatching(/^Your EulerStream key/), '… is used up']);

  await connect('ann');
  expect(error()).toMatch(/^Today's free joins .* Add a free key/);
  // One second short of the 7200 that the answer asks for. The two joins are the one with the key
  // and the one without; the first one's retry was cancelled by the second `connect`.
  await vi.advanceTimersByTimeAsync(7_199_000);
  expect(asked(JOIN)).toHaveLength(2);
  service.answer(JOIN_ROUTE, service.letIn);
  await vi.advanceTimersByTimeAsync(1000);
  await expect.poll(() => states().at(-1)).toBe('connected');
});

test('a refused signing key is named, told to the log and not tried again; a new one is', async () => {
  const { connect, states, error, asked } = await start();
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  service.trouble(JOIN, { status: 401 });
  await connect('ann', 'euler_old');
  expect(states()).toEqual(['connecting', 'error: sign_key']);
  expect(error()).toMatch(/^EulerStream didn't accept your sign key/);
  // A refused key is final: no retry is planned, so time alone changes nothing. Only a `connect`
  // with another key starts again.
  await vi.advanceTimersByTimeAsync(TWO_MINUTES);
  expect([asked(JOIN).length, warned.mock.calls.length]).toEqual([1, 1]);

  service.trouble(JOIN, null);
  await connect('ann', 'euler_new');
  expect(states().at(-1)).toBe('connected');
});

test('an evening of trouble leaves joins for the next one, and a steady connection returns at once', async () => {
  const { connect, states, asked, error } = await start();
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  service.answer(JOIN_ROUTE, () => ({
    status: 400,
    headers: { 'ratelimit-reset': '80000' },
    body: { message: 'Come back on Monday' },
  }));
  await connect();
  expect(error()).toContain('“Come back on Monday”');
  const HOUR = 3_600_000;
  for (let passed = 0; passed < 3 * HOUR; passed += 60_000) {
    await vi.advanceTimersByTimeAsync(60_000);
    // A try that has begun ends before the clock goes on.
    await expect.poll(() => states().at(-1)).toBe('error');
  }
  // The 80000 seconds in the header are not waited out here, or three hours would show one join.
  // The waits still grow enough to keep the count below 25.
  expect(asked(JOIN).length).toBeGreaterThan(12);
  expect(asked(JOIN).length).toBeLessThan(25);
  // The same reason is warned of once, however many tries repeat it.
  expect(warned.mock.calls).toHaveLength(1);

  service.answer(JOIN_ROUTE, service.letIn);
  await vi.advanceTimersByTimeAsync(HOUR / 3);
  await expect.poll(() => states().at(-1)).toBe('connected');
  // Moves the date by ten minutes without running timers. The connection looks long-lived, while
  // the silence timer doesn't fire; the drop then has to be followed by a short wait, not by the
  // long ones of before.
  vi.setSystemTime(Date.now() + HOUR / 6);
  for (const socket of service.sockets) socket.terminate();
  await expect.poll(() => states().at(-1)).toBe('disconnected');
  await retryIsDue();
  await expect.poll(() => states().at(-1)).toBe('connected');
});

test('test gifts have their picture and price before the live begins, also after a restart without EulerStream', async () => {
  const { connect, restart } = await start();
  service.state.live = false;
  const rose = {
    giftId: 5655,
    giftName: 'Rose',
    diamondCount: 1,
    giftImageUrl: 'https://gifts.test/rose.png',
  };
  await connect();
  // The catalog is loaded even though nobody is live, and a lower case name finds the gift.
  await expect.poll(() => tiktok.lookupGift('rose')).toEqual(rose);
  service.trouble('/webcast/gifts', { status: 500 });
  await restart();
  // No `connect` and no polling after the restart: the gift has to come from what was saved.
  expect(tiktok.lookupGift('rose')).toEqual(rose);
});
