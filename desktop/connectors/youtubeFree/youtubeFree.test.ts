/*
 * Feeds small hand-made pieces of YouTube's website data to the page readers, the money parser and
 * toItem, and pins what comes out. Chat lines take the longest path: toItem turns a website action
 * into an item, and classifyMessage turns that item into what the app shows, so a change in either
 * can fail the same test. The other functions are called directly on strings and errors.
 */
import { expect, test } from 'vitest';
import { classifyMessage } from '../youtube/items.ts';
import { jsonAfter, readChatPage, readLivePage, readViewers, textOf } from './pages.ts';
import { money, toItem } from './toItem.ts';
import { whyOf } from './whyOf.ts';

const shown = (kind: string, renderer: object) =>
  classifyMessage(
    toItem({
      addChatItemAction: {
        item: {
          [kind]: {
            id: 'm1',
            timestampUsec: '1767225600000000',
            authorName: { simpleText: 'Ann' },
            authorExternalChannelId: 'UC1',
            ...renderer,
          },
        },
      },
    }),
  );
const badge = (fields: object) => ({ liveChatAuthorBadgeRenderer: fields });

test('every kind of message on the website becomes what the app shows', () => {
  // A custom emoji becomes its shortcut, an ordinary one its emojiId although it has a shortcut
  // too, and one without either adds nothing, which gives 'hi :owl:😀'.
  const message = {
    runs: [
      { text: 'hi ' },
      { emoji: { isCustomEmoji: true, emojiId: 'UC/x', shortcuts: [':owl:'] } },
      { emoji: { emojiId: '😀', shortcuts: [':grin:'] } },
      { emoji: {} },
    ],
  };
  // With toEqual a surplus field fails too. The last picture is the one taken, and the badge with
  // a custom thumbnail makes a sponsor while the role stays mod.
  expect(
    shown('liveChatTextMessageRenderer', {
      message,
      authorBadges: [badge({ icon: { iconType: 'MODERATOR' } }), badge({ customThumbnail: {} })],
      authorPhoto: { thumbnails: [{ url: 'small' }, { url: 'large' }] },
    }),
  ).toEqual({
    platform: 'youtube',
    user: 'Ann',
    text: 'hi :owl:😀',
    avatarUrl: 'large',
    role: 'mod',
    isModerator: true,
    isSubscriber: true,
    isBroadcaster: false,
    badges: ['mod', 'sponsor'],
    timestamp: 1767225600000,
    msgId: 'm1',
    youtubeChannelId: 'UC1',
  });

  const purchaseAmountText = { simpleText: 'CA$10.00' };
  const sticker = {
    accessibility: { accessibilityData: { label: 'Waving owl' } },
    thumbnails: [{ url: '//pictures.test/small' }, { url: '//pictures.test/owl' }],
  };
  // The giver's name stands in the header here, so Bo has to win over the outer Ann, while the
  // channel id still comes from outside.
  const header = {
    liveChatSponsorshipsHeaderRenderer: {
      authorName: { simpleText: 'Bo' },
      primaryText: { runs: [{ text: 'Gifted ' }, { text: '5' }, { text: ' memberships' }] },
    },
  };
  // Each case holds the renderer's name, its fields and the part of the result to compare. The
  // membership renderer comes four times because its texts decide the outcome: with a
  // headerPrimaryText it is a milestone and the subtext is the tier; without one the tier is
  // picked out of the subtext, and stays empty for 'New member'.
  const cases: [string, object, object][] = [
    [
      'liveChatPaidMessageRenderer',
      { message, purchaseAmountText },
      { type: 'superchat', value: 'CA$10.00', amountMicros: 10_000_000, currency: 'CAD' },
    ],
    [
      'liveChatPaidStickerRenderer',
      { purchaseAmountText, sticker },
      { type: 'superchat', giftName: 'Waving owl', giftImageUrl: 'https://pictures.test/owl' },
    ],
    [
      'liveChatMembershipItemRenderer',
      { headerSubtext: { runs: [{ text: 'Welcome to ' }, { text: 'Night club' }, { text: '!' }] } },
      { type: 'member', tier: 'Night club', isUpgrade: false },
    ],
    [
      'liveChatMembershipItemRenderer',
      { headerSubtext: { simpleText: 'Upgraded membership to Club!' } },
      { type: 'member', tier: 'Club', isUpgrade: true },
    ],
    [
      'liveChatMembershipItemRenderer',
      { headerSubtext: { simpleText: 'New member' } },
      { type: 'member', tier: '' },
    ],
    [
      'liveChatMembershipItemRenderer',
      {
        headerPrimaryText: { runs: [{ text: 'Member for 6 months' }] },
        headerSubtext: { simpleText: 'Club' },
      },
      { type: 'member_milestone', months: 6, tier: 'Club', text: '' },
    ],
    [
      'liveChatSponsorshipsGiftPurchaseAnnouncementRenderer',
      { header },
      { type: 'gift', repeatCount: 5, user: 'Bo', youtubeChannelId: 'UC1' },
    ],
    [
      'giftMessageViewModel',
      {
        text: { content: 'sent Star' },
        authorName: { content: '@pepe ' },
        giftImage: { sources: [{ url: 'https://pictures.test/star' }] },
      },
      { type: 'virtual_gift', user: '@pepe', giftName: 'Star', giftImageUrl: 'https://pictures.test/star' },
    ],
    ['liveChatSponsorshipsGiftRedemptionAnnouncementRenderer', {}, { type: 'gift_received', user: 'Ann' }],
  ];
  for (const [kind, renderer, expected] of cases) expect(shown(kind, renderer)).toMatchObject(expected);
  expect(shown('liveChatViewerEngagementMessageRenderer', {})).toBeNull();
});

test('a line that YouTube held back comes after all', () => {
  const liveChatTextMessageRenderer = { id: 'm1', message: { simpleText: 'hi' } };
  // The replacement has the shape of a new line's item but no author or time, so this path must do
  // without both.
  const held = { targetItemId: 'm1', replacementItem: { liveChatTextMessageRenderer } };
  expect(classifyMessage(toItem({ replaceChatItemAction: held }))).toMatchObject({ msgId: 'm1', text: 'hi' });
});

test.each([
  ['markChatItemAsDeletedAction', 'markChatItemsByAuthorAsDeletedAction'],
  ['removeChatItemAction', 'removeChatItemByAuthorAction'],
])('removals name what goes, under an id of their own: %s', (one, allOfAuthor) => {
  // The item's own id gets a prefix because m1 already belongs to the message being removed; the
  // result still names plain m1.
  const deleted = toItem({ [one]: { targetItemId: 'm1' } });
  expect(deleted?.id).toBe('del-m1');
  expect(classifyMessage(deleted)).toEqual({ kind: 'moderation', platform: 'youtube', msgId: 'm1' });
  const banned = toItem({ [allOfAuthor]: { externalChannelId: 'UC1' } });
  expect(banned?.id).toMatch(/^ban-UC1-\d+$/);
  expect(classifyMessage(banned)).toEqual({ kind: 'moderation', platform: 'youtube', userId: 'UC1' });
});

// A comma can group thousands or mark decimals: '1,000 TRY' is a thousand, '5,50 zł' is five and a
// half. Text without a digit gives 0, not NaN.
test.each([
  ['$5.00', 5_000_000, 'USD'],
  ['₹1,500.00', 1_500_000_000, 'INR'],
  ['1,000 TRY', 1_000_000_000, 'TRY'],
  ['5,50 zł', 5_500_000, 'PLN'],
  ['CHF\u00a02.00', 2_000_000, 'CHF'],
  ['₫50,000', 50_000_000_000, 'VND'],
  ['HK$2.50', 2_500_000, 'HKD'],
  ['free', 0, 'FRE'],
])('"%s" is %i millionths of a %s', (text, amountMicros, currency) => {
  expect(money(text)).toEqual({ amountDisplayString: text, amountMicros, currency });
});

test('a page tells what it holds, whatever else stands there', () => {
  // The brace and the escaped quote inside the string must not end the object, and the stray brace
  // after it must not be read.
  expect(jsonAfter('x = {"a":"}\\"{","b":{}} }', 'x')).toEqual({ a: '}"{', b: {} });
  expect(jsonAfter('x = {"a":', 'x')).toBeNull();
  expect(readChatPage('var ytInitialData = {"contents":{}};')).toBeNull();

  const id = 'dQw4w9WgXcQ';
  const counter = '"videoViewCountRenderer":{"viewCount":{"runs":[{"text":"7"}]},"isLive":true';
  expect(readLivePage(`"videoDetails":{"videoId":"${id}","isLive":true}`)).toBe(id);
  expect(readLivePage(`"videoDetails":{"videoId":"${id}"}`)).toBeNull();
  expect(readLivePage(`"videoDetails":{"videoId":"../../evil","isLive":true}`)).toBeNull();
  // A visitor who has yet to prove that it is no bot.
  const canonical = `<link rel="canonical" href="https://www.youtube.com/watch?v=${id}">`;
  expect(readLivePage(`${canonical}"videoPrimaryInfoRenderer":{${counter}`)).toBe(id);
  expect(textOf({ simpleText: 5 })).toBe('');
});

test('the reasons of a pause are the same few words everywhere, and never an address', () => {
  const lost = (cause: object) => new Error('https://secret', { cause });
  expect(whyOf(new Error('YouTube answered 429'))).toBe('YouTube answered 429');
  // The name is tested before the code; otherwise 23 would lose its digits, leave no sign and end
  // as 'something unexpected'.
  expect(whyOf(lost({ name: 'TimeoutError', code: 23 }))).toBe('timed out');
  expect(whyOf(lost({ name: 'TypeError', cause: { code: 'ECONNRESET' } }))).toBe(
    'no connection (ECONNRESET)',
  );
  expect(whyOf(lost({ name: 'TypeError' }))).toBe('no connection');
  // Without a cause the error itself is examined, and its message is dropped because it isn't one
  // of the app's own phrases.
  expect(whyOf(new Error('https://secret'))).toBe('something unexpected');
});

test('counts who watches a video, and says what it is called', () => {
  // isLive goes in as raw JSON text, so an empty string leaves the field out altogether. The
  // braces and escaped quotes in the title must survive the search for the object's end.
  const answer = (isLive: string) =>
    `{"actions":[{"updateViewershipAction":{"viewCount":{"videoViewCountRenderer":{${isLive}"originalViewCount":"12"}}}},` +
    '{"updateTitleAction":{"title":{"runs":[{"text":"Ice {temple} "},{"text":"at \\"last\\""}]}}}]}';
  expect(readViewers(answer('"isLive":true,'))).toEqual({
    live: true,
    viewers: 12,
    title: 'Ice {temple} at "last"',
  });
  // The answer still holds 12 viewers and a title, but neither is passed on when the video isn't
  // live.
  expect(readViewers(answer(''))).toEqual({ live: false, viewers: 0, title: '' });
  expect(readViewers('{}')).toBeNull();
});
