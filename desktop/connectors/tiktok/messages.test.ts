/*
 * Runs the handlers of chat, events and gifts on small made-up messages and compares the records
 * they emit. `listen` connects the real handlers as the app does, but collects what they emit in
 * `sent` and lets a test set the state of the normal feed by `primary`. Time stands still until a
 * test moves it, so windows for repeats and ages can be checked to the millisecond. The other
 * tests call the pure readers of texts, badges, pictures and gifts directly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChatMessage } from '#shared/records.ts';
import { extractBadges } from './badges.ts';
import { sanitizeOutboundMsg } from './boundary.ts';
import { createChat } from './chat.ts';
import { createDiagnostics } from './diagnostics.ts';
import { createTiktokEvents } from './events.ts';
import { isNoSuchAccount } from './failures.ts';
import { createFeedLedger } from './feedLedger.ts';
import { buildChatFragments } from './fragments.ts';
import { lookupGift } from './giftCatalog.ts';
import { createGifts } from './gifts.ts';
import { resolveUserName, textStructToString } from './payload.ts';
import { createUserNames } from './userNames.ts';

// A fixed start makes `createTime` and each measured wait exact; the clock moves only by
// `advanceTimersByTime`.
beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000_000_000 });
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * Each call builds new handlers, so names, streaks and counts don't carry over from one test to
 * the next. `heard` calls every id new here: copies that are held back were recognized by the
 * ledger itself.
 */
function listen() {
  const sent: Record<string, unknown>[] = [];
  const emit = (message: ChatMessage) => void sent.push(message);
  const log = { record() {}, breadcrumb() {} };
  const diagnostics = createDiagnostics({ log, handledTypes: () => [] });
  const names = createUserNames();
  const primary = { live: true, room: '77' };
  const ledger = createFeedLedger({
    log,
    heard: { add: () => true, isOfLastRun: () => false },
    isPrimaryLive: () => primary.live,
    isPageFeedLive: () => true,
  });
  return {
    sent,
    primary,
    ledger,
    diagnostics,
    chat: createChat({ emit, ledger, names, diagnostics, verbose: false }),
    events: createTiktokEvents({
      emit,
      names,
      diagnostics,
      // Read at each call, so that a test can change the room halfway.
      room: () => primary.room,
      live: { onViewerCount() {}, onStreamEnd() {}, onTitle() {} },
    }),
    gifts: createGifts({ emit, diagnostics, verbose: false }),
  };
}

const emote = (placeInComment: unknown, url: string) => ({
  placeInComment,
  emote: { image: { imageUrl: url } },
});
/**
 * `fields` comes last and replaces whole members: a test that passes `common` has to bring its own
 * `msgId` and `createTime`.
 */
const line = (msgId: string, comment: unknown, fields = {}) => ({
  common: { msgId, createTime: String(Date.now()) },
  user: { userId: '7', nickname: 'Bea', uniqueId: 'bea' },
  comment,
  ...fields,
});

// The second template has a place but no piece for it, so the filled pattern is empty and the
// trimmed `key` is used. In the third there is no pattern: the pieces are joined, without the
// empty one. A `userId` of '0' means that none was sent, which leaves 'anon'.
test('text is read out of templates of every generation', () => {
  expect(textStructToString({ defaultPattern: 'hi {0}', piecesList: [{ stringValue: 'Bea' }] })).toBe(
    'hi Bea',
  );
  expect(textStructToString({ default_pattern: '{0}', pieces: [], key: ' label ' })).toBe('label');
  expect(textStructToString({ pieces: ['a', { key: 'b' }, {}] })).toBe('a b');
  expect(resolveUserName({ nickname: {}, displayId: 'bea' })).toBe('bea');
  expect(resolveUserName({ userId: '0' })).toBe('anon');
});

// The emoji takes two UTF-16 units but counts as one place, so place 1 lies between it and the
// 'b'. Place 9 is past the end and goes last. Two emotes at the same place keep their order, and a
// path inside TikTok has no address and gives no part.
test('emotes stand where the viewer put them, counted in whole characters', () => {
  const emotes = [
    emote(9, 'https://x/z'),
    emote(1, 'https://x/a'),
    emote('1', '//x/b'),
    emote(0, 'inner/path'),
  ];
  expect(
    buildChatFragments('😀b', emotes)?.map(part => (part.type === 'text' ? part.text : part.url)),
  ).toEqual(['😀', 'https://x/a', 'https://x/b', 'b', 'https://x/z']);
  expect(buildChatFragments('hi', [])).toBeNull();
});

const badge = (badgeScene: number, combine: object) => ({ badgeScene, combine });
const icon = (name: string) => ({ url: [`https://x/${name}`] });

// `topGifterRank` alone shows nothing, and beside a badge with the same rank it adds no second
// one. The level on the badge wins over the one in `userHonor`: 7, not 12. A club's picture has no
// text, so name and level come from `fansClub`.
test.each([
  ['a rank in the picture', { badges: [badge(6, { icon: icon('ranklist_top_gifter_2.png') })] }, ['#2']],
  ['a rank as a label', { badges: [badge(6, { text: { key: 'No. 3' } })] }, ['#3']],
  ['the same rank twice', { badges: [badge(6, { str: '#1' })], topGifterRank: 1 }, ['#1']],
  ['a rank that nobody shows', { topGifterRank: 4 }, []],
  ['a level beside its picture', { badges: [badge(8, { str: '7' })], userHonor: { level: 12 } }, ['Lv.7']],
  [
    'a club in two halves',
    { badges: [badge(10, { icon: icon('club.png') })], fansClub: { data: { clubName: 'Otters', level: 5 } } },
    ['Otters Lv.5'],
  ],
])('badges: %s', (_, user, texts) => {
  expect(extractBadges({ user }).map(({ text }) => text)).toEqual(texts);
});

test('a line names its sender without an id that would make a first-timer of every regular', () => {
  const { chat, sent } = listen();
  chat.handleChat(line('1', 'hi', { userIdentity: { isModeratorOfAnchor: true } }));
  const sender = { user: 'Bea', uniqueId: 'bea', role: 'mod' };
  expect(sent[0]).toMatchObject({ ...sender, platformUserId: '7', platformMessageId: '1' });
  for (const name of ['userId', 'msgId']) expect(sent[0]).not.toHaveProperty(name);
  // A notice with an unfilled place is dropped, while a line with an empty text still goes out.
  chat.handleChat(line('2', '{0:User} joined'));
  chat.handleChat(line('3', ''));
  expect(sent.map(({ text }) => text)).toEqual(['hi', '']);
});

test('what both feeds bring shows once, and the count tells what each was good for', () => {
  const { chat, sent, ledger, primary } = listen();
  chat.handleChat(line('1', 'both'), 'page');
  vi.advanceTimersByTime(500);
  chat.handleChat(line('1', 'both'));
  // The page alone brings this one while the normal feed is live, which makes it rescued. The line
  // before it came by both, the page 500 ms ahead.
  chat.handleChat(line('2', 'rescued'), 'page');
  chat.handleChat(line('3', 'missed by the page'));
  // With the normal feed down, a line from the page counts as carried, not as rescued.
  primary.live = false;
  chat.handleChat(line('4', 'carried'), 'page');
  // At 121 seconds old, this is history that the page loaded: it is counted as stale and not
  // shown.
  const old = { msgId: '5', createTime: String(Date.now() - 121_000) };
  chat.handleChat(line('5', 'history', { common: old }), 'page');
  // The schema writes 0 for an id that wasn't sent.
  for (const text of ['a', 'b']) chat.handleChat(line('0', text));
  expect(sent.map(({ text }) => text)).toEqual([
    'both',
    'rescued',
    'missed by the page',
    'carried',
    'a',
    'b',
  ]);

  vi.advanceTimersByTime(60_000);
  // A minute later the id is still known. With the copy that came after 500 ms, that makes two
  // suppressed. The three compared are the one by both, the rescued one and the one by the normal
  // feed only.
  chat.handleChat(line('1', 'a late copy'));
  expect(sent).toHaveLength(6);
  expect(ledger.getFeedStats()).toMatchObject({
    both: 1,
    rescued: 1,
    primaryOnly: 1,
    pageCarried: 1,
    pageStale: 1,
    duplicatesSuppressed: 2,
    compared: 3,
    avgPageLeadMs: 500,
    recentRescued: [{ user: 'Bea', preview: 'rescued' }],
  });
  ledger.stop();
});

/**
 * The price is 0 in `giftDetails` and 2 in `extendedGiftInfo`, so the coins come out right only if
 * the 0 is passed over. A `groupId` of '0' reads as none.
 */
const rose = (repeatCount: number, repeatEnd: number, fields = {}) => ({
  giftId: 5,
  repeatCount,
  repeatEnd,
  groupId: '0',
  user: { userId: '7', nickname: 'Bea' },
  giftDetails: { giftType: 1, giftName: 'Rose', diamondCount: 0 },
  extendedGiftInfo: { diamond_count: 2, image: { url_list: ['//x/rose.png'] } },
  ...fields,
});

// The 29 taps with `repeatEnd` 0 emit nothing. The three ends have different message ids and still
// make one record: 30 roses at 2 coins, 60 in all.
test('a streak of gifts counts once with its total, however often its end is sent', () => {
  const { gifts, sent } = listen();
  const gift = gifts.handle;
  for (let taps = 1; taps < 30; taps++) gift(rose(taps, 0));
  for (const msgId of ['1', '2', '3']) gift(rose(30, 1, { common: { msgId } }));
  expect(sent).toHaveLength(1);
  expect(sent[0]).toMatchObject({ repeatCount: 30, coins: 60, value: '30x Rose', userId: '7' });
  expect(sent[0]?.giftImageUrl).toBe('https://x/rose.png');
  // Repeats don't keep it alive.
  vi.advanceTimersByTime(3000);
  // Still a repeat after 3000 ms. The next comes 4001 ms after the first end but only 1001 ms
  // after this one, so it counts only because this one didn't renew the entry.
  gift(rose(30, 1));
  vi.advanceTimersByTime(1001);
  gift(rose(30, 1));
  expect(sent).toHaveLength(2);
});

// Group 2 ends properly with 20, and its late tap must not open it again. Group 1 stops at 12
// without an end: `countLost` has to count it once it has been quiet for long enough, and the end
// that comes afterwards must add nothing.
test('a streak counts once also where its end was lost with the connection, or comes late', () => {
  const { gifts, sent } = listen();
  const taps = (groupId: string, repeatCount: number, repeatEnd = 0) =>
    gifts.handle(rose(repeatCount, repeatEnd, { groupId }));
  taps('1', 12);
  taps('2', 20, 1);
  taps('2', 20);
  gifts.countLost();
  vi.advanceTimersByTime(30_000);
  gifts.countLost();
  taps('1', 12, 1);
  expect(sent.map(({ repeatCount }) => repeatCount)).toEqual([20, 12]);
});

test('the removal of a viewer comes before the line that tells of it, which carries the same id', () => {
  const { events, chat, sent } = listen();
  chat.handleChat(line('1', 'rude'));
  // Emptied in place, since `emit` holds this same array. The chat line was needed only to teach
  // the shared names that viewer 7 is Bea; viewer 8 never spoke and gets a general name.
  sent.length = 0;
  events.deletion({ deleteUserIdsList: ['7', '7', '8'], deleteMsgIdsList: ['1', '2'] });
  expect(sent.map(({ kind, userId, user, value }) => [kind, userId, user, value])).toEqual([
    ['moderation', '7', undefined, undefined],
    ['event', '7', 'Bea', 2],
    ['moderation', '8', undefined, undefined],
    ['event', '8', 'TikTok viewer', 2],
  ]);
  sent.length = 0;
  // Without viewers the order is the other way round: first the event, then a removal for each
  // message. The empty id gets no removal, though the event's 2 includes it.
  events.deletion({ deleteUserIdsList: [], deleteMsgIdsList: ['1', ''] });
  expect(sent.map(({ kind, msgId, value }) => [kind, msgId, value])).toEqual([
    ['event', undefined, 2],
    ['moderation', '1', undefined],
  ]);
});

// What tells these gifts apart is the group. A new message id with a known group is the same gift
// sent again.
test('the same gift once more counts once more, and what TikTok sends again does not', () => {
  const { gifts, sent } = listen();
  const galaxy = (groupId: string, msgId: string) =>
    gifts.handle(
      rose(1, 1, { groupId, common: { msgId }, giftDetails: { giftType: 2, giftName: 'Galaxy' } }),
    );
  for (const id of ['1', '2', '3']) galaxy(`group ${id}`, id);
  galaxy('group 3', 'sent again');
  expect(sent).toHaveLength(3);
});

// New likes are the rise over the highest total so far: 400 after 100 gives 300, although the
// message itself has 15. The late 390 gives 0 and doesn't lower the mark, so 405 gives 5 and not
// 15. The first total of a room has nothing to be compared with, a total of 0 tells nothing, and
// another room starts afresh: 3, then 20, gives 17.
test('of a busy live’s likes, those are known whose messages TikTok leaves out', () => {
  const { events, sent, primary } = listen();
  const like = (likeCount: number, totalLikeCount: number) => events.like({ likeCount, totalLikeCount });
  like(15, 100);
  // One message in twenty arrives, and some come in another order.
  like(15, 400);
  like(10, 390);
  like(5, 405);
  like(5, 0);
  primary.room = '78';
  like(3, 3);
  like(1, 20);
  expect(sent.map(({ value, newLikes }) => [value, newLikes])).toEqual([
    [15, undefined],
    [15, 300],
    [10, 0],
    [5, 5],
    [5, undefined],
    [3, undefined],
    [1, 17],
  ]);
});

// Chat has the id as `platformUserId`, the others as `userId`. Six calls have to give six records,
// even where the message holds nothing but the user.
test('whatever a viewer does first, they are known by the same id', () => {
  const { events, chat, gifts, sent } = listen();
  const person = { user: { userId: '7', nickname: 'Bea' } };
  events.join(person);
  events.like(person);
  events.social({ ...person, common: { displayText: { displayType: 'pm_main_follow_message' } } });
  chat.handleEmote(person);
  chat.handleChat(line('1', 'hi'));
  gifts.handle(rose(1, 1));
  expect(sent.map(({ platformUserId, userId }) => platformUserId ?? userId)).toEqual(Array(6).fill('7'));
});

// The number 5 finds the gift named '5' before the one whose id is 5. No gift is named '06', so it
// is compared as a number and finds id 6. The empty last address of the rose is skipped for the
// one before it.
test('a gift is found by its name first, since ids differ between regions', () => {
  const gifts = [
    { id: 5, name: 'Rose', diamond_count: 1, image: { url_list: ['https://x/1', ''] } },
    { id: 6, name: '5' },
  ];
  expect(lookupGift(gifts, ' ROSE ')).toMatchObject({ giftId: 5, giftImageUrl: 'https://x/1' });
  expect(lookupGift(gifts, 5)).toMatchObject({ giftId: 6 });
  expect(lookupGift(gifts, '06')).toMatchObject({ giftId: 6 });
  expect(lookupGift(gifts, '')).toBeNull();
});

test('no object reaches the hub as a text, and every record says whose live it is from', () => {
  const { diagnostics } = listen();
  const gift = {
    kind: 'event',
    type: 'gift',
    platform: 'tiktok',
    user: {},
    giftName: { key: 'Rose' },
  } as const;
  // The cast is needed because the type allows no objects in these places. An empty one becomes
  // the usual 'anon', and one with a `key` becomes that text.
  expect(sanitizeOutboundMsg({ ...gift } as unknown as ChatMessage, 'ann', diagnostics)).toMatchObject({
    user: 'anon',
    giftName: 'Rose',
    streamChannel: 'ann',
  });
});

// The last three rows contain words like those of a wrong name, but come from a server or a
// parser. Taking them for a wrong name would blame the user for a passing failure.
test.each([
  ['User not found', true],
  ["The account @bea doesn't exist", true],
  ['Invalid username', true],
  ['Unexpected sign server status 404 Not Found', false],
  ['Unexpected token < is not valid JSON', false],
  ['Invalid response from API', false],
])('"%s" means a wrong name: %s', (message, wrong) => {
  expect(isNoSuchAccount(new Error(message))).toBe(wrong);
  // One such reason among the inner errors is enough, so this holds for every row, whatever the
  // outer message says.
  expect(isNoSuchAccount(new AggregateError([new Error('API Error 19881007')], message))).toBe(true);
});
