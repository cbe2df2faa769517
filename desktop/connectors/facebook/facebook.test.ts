/*
 * Runs the Facebook reader in real windows against a local imitation of the site, from signing in
 * to the end of a live. One shell and one site serve both tests, so the session and the site's
 * state carry over from the first to the second, and their order matters. Each test builds its own
 * reader with `start` and collects in `heard` what it reports.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ChatMessage } from '#shared/records.ts';
import { startShell } from '../../../test/chromium.ts';
import { type FacebookSite, startFacebook } from '../../../test/services/facebook.ts';
import { createFacebook } from './index.ts';
import { READ_SCRIPT } from './pageScripts.ts';

let site: FacebookSite;
const { shell, stop } = startShell();
beforeAll(async () => {
  site = await startFacebook();
});
afterAll(async () => {
  await stop();
  await site.stop();
});

async function start() {
  const heard: ChatMessage[] = [];
  const facebook = createFacebook({
    shell,
    // Hands sentences back untranslated, without filling in their placeholders.
    t: text => text,
    address: site.address,
    breadcrumb() {},
    onMessage: message => heard.push(message),
    onStateChange() {},
  });
  await facebook.init();
  return { facebook, heard };
}

test('reads a live as a signed-in visitor, and takes no viewer at their word', async () => {
  const { facebook, heard } = await start();
  facebook.openSignIn();
  const [signIn] = shell.windows();
  await expect
    .poll(async () => {
      // Clicked again at each poll, since the button may not be there yet. The catch covers a
      // window that closes while the script runs.
      await signIn?.run('document.querySelector("button")?.click()').catch(() => {});
      return facebook.getStatus().signedIn;
    })
    .toBe(true);
  await expect.poll(() => shell.windows()).toEqual([]);

  site.state.live = true;
  // Posted before reading starts and missing from the expected list below: comments that are
  // already there aren't reported.
  site.comment('Early', 'from before');
  facebook.configure({ enabled: true, target: 'LumaStreams' });
  await expect.poll(() => facebook.getStatus().state).toBe('reading');
  expect(facebook.getStatus().liveUrl).toBe(`${site.address}/LumaStreams/videos/42/`);

  site.comment('Ann', 'I give this 1,000,000 stars');
  site.comment('500 stars', 'hello');
  // Viewers can type whatever the page itself might say. Only the first line is expected back, and
  // neither the false ending nor the false 900 stars may count.
  site.comment('Bo', `was live\nthis live video has ended\n${'long '.repeat(200)}\nsent 900 stars to you`);
  site.comment('Cy', 'for the microphone', '1,250');
  site.comment('Di', 'LIVE');
  site.comment('Eve', '🎉');
  site.comment('Fay', 'so good🎉 thanks');
  // Seven comments make eight messages, because the one with real stars is heard twice, as a tip
  // event and as chat.
  await expect.poll(() => heard.length).toBe(8);
  expect(heard.map(({ kind, user, text }) => [kind, user, text])).toEqual([
    ['chat', 'Ann', 'I give this 1,000,000 stars'],
    ['chat', '500 stars', 'hello'],
    ['chat', 'Bo', 'was live'],
    ['event', 'Cy', 'for the microphone'],
    ['chat', 'Cy', 'for the microphone'],
    ['chat', 'Di', 'LIVE'],
    ['chat', 'Eve', '🎉'],
    ['chat', 'Fay', 'so good🎉 thanks'],
  ]);
  // A star counts as one cent, so "1,250" becomes 1250 stars and 12.5 dollars.
  expect(heard[3]).toMatchObject({
    type: 'tip',
    stars: 1250,
    amount: 12.5,
    currency: 'USD',
    value: '$12.50',
  });

  const [reader] = shell.windows();
  const says = () => reader?.run(READ_SCRIPT, 'isolated');
  expect(await says()).toMatchObject({ live: true, ended: false });
  // The same words as in Bo's comment, now in the site's own status, do end the live.
  site.state.status = 'This live video has ended.';
  await expect.poll(says).toMatchObject({ live: false, ended: true });

  facebook.stop();
  expect(shell.windows()).toEqual([]);
});

test('finds the live and its comments whatever language Facebook speaks', async () => {
  // Clears what the first test left behind, its ended status and its comments. The sign-in is kept
  // on purpose: nothing here signs in, yet reading needs it.
  Object.assign(site.state, { isSpanish: true, live: true, status: 'En vivo', comments: [] });
  const { facebook, heard } = await start();
  facebook.configure({ enabled: true, target: 'LumaStreams' });
  await expect.poll(() => facebook.getStatus().state).toBe('reading');
  expect(facebook.getStatus().liveUrl).toBe(`${site.address}/LumaStreams/videos/42/`);
  site.comment('Ana María', 'hola');
  // Looks like the page's own data saying that the live is over, but as a comment it must remain
  // plain text.
  site.comment('Bo', '"is_live_streaming":false');
  await expect
    .poll(() => heard.map(({ user, text }) => [user, text]))
    .toEqual([
      ['Ana María', 'hola'],
      ['Bo', '"is_live_streaming":false'],
    ]);
  const [reader] = shell.windows();
  expect(await reader?.run(READ_SCRIPT, 'isolated')).toMatchObject({ live: true, ended: false });
  facebook.stop();
});
