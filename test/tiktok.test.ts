import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { own } from '#shared/settings/rules.ts';
import { type RunningApp, startApp } from './app.ts';
import { connectPage } from './livePage.ts';
import { chat, gift, part, type Sent, startTiktok, type TiktokStandIn, viewer } from './services/tiktok.ts';

const folder = mkdtempSync(join(tmpdir(), 'sendaro-tiktok-'));
let service: TiktokStandIn;
let app: RunningApp;

// The service has to run before the app, which gets its addresses at the start. The config is
// written before that too, so TikTok is already enabled when the app first reads its settings.
beforeAll(async () => {
  service = await startTiktok();
  mkdirSync(join(folder, 'Sendaro'));
  const connections = { tiktok: { enabled: true, username: '@Ann' } };
  writeFileSync(join(folder, 'Sendaro', 'config.json'), JSON.stringify({ connections }));
  app = await startApp({ folder, services: service.services });
});
// The app stops before the service it is connected to, and the folder goes when neither is
// running.
afterAll(async () => {
  await app.stop();
  await service.stop();
  rmSync(folder, { recursive: true, force: true });
});

/** What the app showed so far, oldest first. */
async function shown() {
  // A gift shows in "value", such as "2x Rose". A chat line has nothing there and falls back to
  // its "text".
  const { messages } = (await app.request('GET /api/debug/last-chats')) as { messages: object[] };
  return messages.map(message => own(message, 'value') || own(message, 'text'));
}
/**
 * One state of a running gift combo: the count so far, and whether it has ended. The first test
 * sends 1, then 2, then 2 with the end mark twice, and expects a single "2x Rose".
 */
const rose = (repeatCount: number, repeatEnd: number) => ({
  type: 'WebcastGiftMessage',
  fields: {
    giftId: 5,
    repeatCount,
    repeatEnd,
    user: viewer('Cid'),
    giftDetails: part('Gift', { giftType: 1, giftName: 'Rose', diamondCount: 1 }),
  },
});

test('two ways lead to TikTok’s chat, and either of them may fail without a line lost or doubled', async () => {
  const pageState = async () => (await app.request('GET /api/tiktok-page/status')).state;
  await app.request('POST /api/desktopchat/open', {});
  // This one socket is the normal feed: it connects while the page is still signed out.
  await expect.poll(() => service.sockets.size).toBe(1);
  expect(await pageState()).toBe('signed_out');
  // Set before the sign-in, so that it is there when the page opens.
  service.state.first = [chat('Bea', 'just before')];
  await app.request('POST /api/tiktok-page/signin');
  await expect.poll(() => service.pages.size).toBe(1);

  await expect.poll(shown).toEqual(['just before']);
  // Both feeds are on here, so these messages can reach the app twice, yet each may show up once.
  service.send(chat('Bea', 'by both'), rose(1, 0), rose(2, 0));
  service.send(rose(2, 1), rose(2, 1));
  await expect.poll(shown).toEqual(['just before', 'by both', '2x Rose']);
  await expect.poll(pageState).toBe('capturing');

  // From here on, one way at a time is cut, and the other has to bring the line alone.
  service.state.feeds.client = false;
  service.send(chat('Bea', 'by the page alone'));
  await expect.poll(shown).toHaveLength(4);
  service.state.feeds = { client: true, page: false };
  service.send(chat('Bea', 'by the normal feed alone'));
  const all = ['just before', 'by both', '2x Rose', 'by the page alone', 'by the normal feed alone'];
  await expect.poll(shown).toEqual(all);
  // The count is for the whole test, so another chat line sent while both feeds are on would
  // change it.
  const { feeds } = await app.request('GET /api/tiktok-page/status');
  expect(feeds.duplicatesSuppressed).toBe(1);
});

test('whoever gave enough is read aloud under any nickname, and nobody else under theirs', async () => {
  const page = await connectPage(app.port);
  const rules = { enabled: true, audience: 'subscribers', topGifterSpeak: true, topGifterMinCoins: 500 };
  await app.request('POST /api/settings', { tts: { tiktok: rules } });
  const whale = { userId: '5', uniqueId: 'whale5' };
  const thief = { userId: '6', uniqueId: 'thief6' };
  // Puts another sender into a finished message. Nickname and account can thus differ, as they do
  // for the thief who calls himself Whale.
  const as = ({ type, fields }: Sent, nickname: string, who: typeof whale) => ({
    type,
    fields: { ...fields, user: viewer(nickname, who) },
  });
  // One gift of 1000 coins, well over the 500 that topGifterMinCoins asks for.
  const galaxy = gift('Whale', 'Galaxy', 1, 1000);

  // The thief's line goes out before the whale's two. If it were read aloud, it would stand in the
  // list that is compared as a whole.
  service.send(as(galaxy, 'Whale', whale));
  service.send(as(chat('Whale', 'read me'), 'Whale', thief));
  service.send(as(chat('Whale', 'hello'), 'Whale', whale), as(chat('Orca', 'still me'), 'Orca', whale));
  const readAloud = () => page.of('tts').map(({ tts }) => tts.text);
  await expect.poll(readAloud).toEqual(['hello', 'still me']);

  // The mute names the account, not the nickname, so the whale stays silent as Minnow too. The
  // thief has now given 1000 coins of his own and is read; his line coming last shows that "and
  // now?" was passed over.
  await app.request('POST /api/settings', { nativeTts: { voiceGate: { mutedUsers: ['whale5'] } } });
  service.send(as(chat('Minnow', 'and now?'), 'Minnow', whale), as(galaxy, 'Whale', thief));
  service.send(as(chat('Whale', 'my turn'), 'Whale', thief));
  await expect.poll(readAloud).toEqual(['hello', 'still me', 'my turn']);
  page.socket.terminate();
});

test('the app quits in order, although the hidden page still reads', async () => {
  // Nothing that needs the app may follow this test. The clean-up afterwards calls stop() once
  // more, so that has to work on an app that has already ended.
  expect(await app.stop()).toBe(0);
  expect(app.log()).toContain('[tiktok/page] capture stopped (app quit)');
});
