import type { Browser } from 'playwright-core';
import type { ChatLine } from '#shared/records.ts';
import type { ServedPages } from '../test/pages/serve.ts';
import { countDrawings, openPage, placesDrawn, startWindow } from './profiled/window.ts';
import type { Measure } from './run.ts';

const LINES = 500;
const SECONDS = 10;

const line = (index: number): ChatLine => ({
  user: `viewer${index % 37}`,
  platform: (['twitch', 'youtube', 'kick', 'tiktok'] as const)[index % 4]!,
  text: `that was wow number ${index}, what a play!`,
  timestamp: Date.now(),
});

/** How often each place of an open page is drawn while a lively chat comes in. */
async function chatDrawings(browser: Browser, server: ServedPages, tab: string) {
  const page = await openPage(browser, server, tab);
  // The first line of all is news elsewhere, too.
  server.send({ type: 'chat', message: line(0) });
  // What the window asks for and reports at its start is done by then.
  await page.waitForTimeout(7000);

  const counting = countDrawings(page, SECONDS + 1);
  for (let sent = 0; sent < LINES; sent++) {
    server.send({ type: 'chat', message: line(sent) });
    await new Promise(resolve => setTimeout(resolve, (SECONDS * 1000) / LINES));
  }
  const counted = await counting;
  await page.close();
  return counted;
}

interface Place {
  what: string;
  /** Shows the chat. */
  chat: string;
  /** Hold it. */
  around?: readonly string[];
}

function judge(
  { what, chat, around = [] }: Place,
  { drawn, frames }: Awaited<ReturnType<typeof chatDrawings>>,
) {
  const count = drawn[chat] ?? 0;
  const extra = Object.entries(drawn).filter(([place]) => place !== chat && !around.includes(place));
  return [
    {
      what: `${what}, ${LINES} chat lines in ${SECONDS} seconds, chat`,
      result: `drawn ${count} times in ${frames} frames`,
      goal: 'once per frame at most',
      ok: count > 0 && count <= frames,
    },
    {
      what: `${what}, meanwhile everything else`,
      result: placesDrawn(extra),
      goal: 'not drawn',
      ok: extra.length === 0,
    },
  ];
}

/** What a lively chat costs the window that the streamer has open all day. */
export async function run(): Promise<Measure[]> {
  const { server, browser, stop } = await startWindow();
  const preview = await chatDrawings(browser, server, 'appearance');
  const home = await chatDrawings(browser, server, 'home');
  await stop();
  return [
    ...judge({ what: 'window', chat: 'preview' }, preview),
    ...judge({ what: 'Home', chat: 'HomeChatFeed', around: ['page'] }, home),
  ];
}
