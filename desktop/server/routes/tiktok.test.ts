/*
 * Runs the TikTok and simulate routes on one small server over a real hub, then checks the gifter
 * list, an injected gift and two ways of clearing supporters. Gifts enter through hub.onChat and
 * the routes read the same supporters object back, so later expectations build on the gifts sent
 * earlier in the test.
 */
import { afterEach, expect, test } from 'vitest';
import { event, startHub } from '../../../test/hub.ts';
import { serveRoutes } from '../../../test/routes.ts';
import { mountSimulateRoutes } from './simulate.ts';
import { mountTiktokRoutes } from './tiktok.ts';

const ending: (() => unknown)[] = [];
afterEach(async () => {
  // Splicing empties the list as it is handed over, so nothing is ended a second time.
  for (const end of ending.splice(0)) await end();
});

test('gifters are listed within bounds, and a test gift among them looks like a real one', async () => {
  const { hub, stop } = await startHub();
  const rose = { giftId: 5, giftName: 'Rose', diamondCount: 2, giftImageUrl: 'https://x/rose.png' };
  const served = await serveRoutes(route => {
    mountTiktokRoutes(route, { supporters: hub.audience.supporters });
    const lookupGift = (name: unknown) => (name === 'rose' ? rose : null);
    const tiktok = { lookupGift, catalogStatus: () => ({ connected: true, count: 1 }) };
    ending.push(mountSimulateRoutes(route, route, { hub, productionMode: () => true, tiktok }));
  });
  ending.push(served.stop, stop);

  for (let index = 1; index <= 25; index++) {
    hub.onChat(event('gift', { platform: 'tiktok', user: `viewer ${index}`, coins: index }));
  }
  const listed = async (query: string) =>
    (await served.send(`GET /api/tiktok/topgifters${query}`)).body.topGifters.map(
      ({ value }: { value: number }) => value,
    );
  // The gifts were worth 1 to 25 coins and no query means three places, hence 25, 24 and 23.
  expect(await listed('')).toEqual([25, 24, 23]);
  expect(await listed('?n=50')).toHaveLength(20);
  // Zero counts as not given and becomes 3, while -2 below is raised to 1.
  expect(await listed('?n=0&min=-5')).toHaveLength(3);
  expect(await listed('?n=-2&min=25')).toEqual([25]);

  const message = event('gift', { platform: 'tiktok', giftName: 'rose', repeatCount: 3 });
  const answer = await served.send('POST /api/chat/inject', { message });
  expect(answer.body).toEqual({ ok: true, enriched: true, tiktokCatalog: { connected: true, count: 1 } });
  expect(hub.chatRing().at(-1)).toMatchObject({ value: '3x rose' });

  // TikTok is switched off: who gave elsewhere stays on the board.
  const { supporters } = hub.audience;
  hub.onChat(event('gift', { platform: 'twitch', user: 'Ann', quantity: 5 }));
  supporters.forgetTiktok();
  expect(supporters.stats().topGifts.map(({ user }) => user)).toEqual(['Ann']);

  // Bea puts a TikTok gifter back on the board, so the empty list afterwards is the work of the
  // reset.
  hub.onChat(event('gift', { platform: 'tiktok', user: 'Bea', coins: 5 }));
  await served.send('POST /api/tiktok/stats/reset');
  expect(await listed('')).toEqual([]);
});
