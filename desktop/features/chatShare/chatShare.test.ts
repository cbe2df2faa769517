/*
 * Runs chat sharing against a relay started for each test and compares what arrives in the relay's
 * rooms with what was shared. Settings are changed in the store first and taken over by `follow`,
 * while `status` tells when the connection is up or why it isn't. Delivery isn't immediate, so the
 * tests wait for a state or a number of lines before they compare.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { event, line } from '../../../test/hub.ts';
import { type ChatRelay, startChatRelay } from '../../../test/services/chatRelay.ts';
import { newUserData, storeIn } from '../../../test/store.ts';
import { until } from '../../../test/until.ts';
import { type ChatShare, createChatShare, TIMES } from './index.ts';

let relay: ChatRelay;
let home: ReturnType<typeof newUserData>;
let store: ReturnType<typeof storeIn>;
let share: ChatShare;
const printed: string[] = [];

beforeEach(async () => {
  printed.length = 0;
  for (const level of ['log', 'warn'] as const) {
    vi.spyOn(console, level).mockImplementation((...words) => void printed.push(words.join(' ')));
  }
  relay = await startChatRelay();
  home = newUserData();
  store = storeIn(home.userData);
  store.init();
  store.updateSettings({ chatShare: { enabled: true } });
  // Short times let retries and the detection of a silent connection happen within a test.
  const times = { ...TIMES, firstRetryMs: 5, pingMs: 30, silenceMs: 90 };
  share = createChatShare({ store, relay: relay.address, times });
});
afterEach(async () => {
  share.stop();
  // The key must not show up in anything logged during any test. Every text contains an empty
  // string, so without a key a phrase is looked for instead.
  expect(printed.join('\n')).not.toContain(store.settings.chatShare.key || 'no key');
  store.close();
  home.remove();
  await relay.stop();
});

const room = () => store.settings.chatShare.room;
/**
 * The room is read again at each call, since a new link changes it. Entries without a text show
 * their `t` instead.
 */
const texts = (of = room()) => (relay.state.rooms.get(of) ?? []).map(({ text, t }) => text ?? t);
const connected = () => until(() => share.status().connected);

test('guests see what the pages show, and nothing else of it', async () => {
  share.follow();
  expect(store.settings.chatShare).toMatchObject({
    room: expect.stringMatching(/^[\da-f]{32}$/),
    key: expect.stringMatching(/^[\da-f]{48}$/),
  });
  // Before the connection is there.
  share.share(line({ text: 'x'.repeat(600), messageId: 5, fragments: [] } as object));
  await connected();
  // Of the four things shared, this one must not arrive: the wait below is for three, and the
  // comparison is exact.
  share.share(event('join'));
  share.share(event('follow', { user: 'Bob' }));
  share.share({ kind: 'moderation', platform: 'twitch', all: true });
  await until(() => texts().length === 3);
  expect(relay.state.rooms.get(room())).toEqual([
    {
      t: 'chat',
      platform: 'twitch',
      msgId: '5',
      userId: null,
      type: null,
      user: 'Alice',
      text: 'x'.repeat(500),
      avatarUrl: null,
      isModerator: false,
      isSubscriber: false,
      isVip: false,
      at: expect.any(Number),
    },
    expect.objectContaining({ t: 'event', type: 'follow', user: 'Bob', text: '' }),
    { t: 'remove', platform: 'twitch', msgId: null, userId: null, all: true },
  ]);
  expect(share.status()).toMatchObject({ url: `${relay.address}/watch/${room()}`, reason: null, downMs: 0 });
});

test('short drops cost no line and change no order, also those that nobody notices at once', async () => {
  share.follow();
  await connected();
  share.share(line({ text: 'one' }));
  await until(() => texts().length === 1);
  relay.freeze();
  relay.trouble('/chatshare/publish', { status: 503 });
  // Shared while the status still says connected, though the relay has stopped answering. It has
  // to be sent again later, once and before 'three'.
  share.share(line({ text: 'two' }));
  await until(() => !share.status().connected);
  share.share(line({ text: 'three' }));
  // A save of the settings meanwhile.
  share.follow();
  relay.trouble('/chatshare/publish', null);
  await until(() => texts().length === 3);
  expect(texts()).toEqual(['one', 'two', 'three']);

  relay.trouble('/chatshare/publish', { status: 503 });
  relay.drop();
  await until(() => share.status().reason === 'refused');
  // More than is kept while there is no connection: of 70 lines the newest 60 arrive, so 0 to 9
  // are lost and 10 to 69 follow the three from before.
  for (let i = 0; i < 70; i++) share.share(line({ text: `${i}` }));
  relay.trouble('/chatshare/publish', null);
  await connected();
  await until(() => texts().at(-1) === '69');
  expect(texts().slice(3)).toEqual(Array.from({ length: 60 }, (_, index) => `${index + 10}`));
});

test('a new link leaves out whoever had the old one, and helps after a refused key', async () => {
  store.updateSettings({ chatShare: { room: 'of-ann', key: 'of the older settings' } });
  // The relay already holds another key for this room, so the one in the settings is refused.
  relay.state.keys.set('of-ann', 'of somebody else');
  share.follow();
  await until(() => share.status().reason === 'key_rejected');
  // Meant for the refused room, it must not turn up under the new link: the first line there is
  // 'new'.
  share.share(line({ text: 'too early' }));
  const url = share.newLink();
  expect(url).toBe(`${relay.address}/watch/${room()}`);
  await connected();
  share.share(line({ text: 'new' }));
  await until(() => texts().length === 1);
  // Taken before the next link replaces it, to check that the old room gets nothing more.
  const old = room();
  share.newLink();
  await connected();
  share.share(line({ text: 'newer' }));
  await until(() => texts().length === 1);
  expect([texts(old), texts()]).toEqual([['new'], ['newer']]);

  store.updateSettings({ chatShare: { enabled: false } });
  // Switching off takes effect here, and leaves no reason behind as a failed connection would.
  share.follow();
  expect(share.status()).toMatchObject({ enabled: false, connected: false, reason: null });
});
