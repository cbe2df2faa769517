// Takes the pictures of the README anew: the app as it is now, on an evening with viewers who are made up.
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import type { BrowserContextOptions } from 'playwright-core';
import { NEWS } from '../../src/components/updates/whatsNew.ts';
import { startApp } from '../app.ts';
import { startBrowser } from '../browser.ts';
import { startStreamer } from '../evening/streamer.ts';
import { chat, follow, part, viewer } from '../services/tiktok.ts';

const FOLDER = join(import.meta.dirname, '..', '..', 'docs', 'pictures');
const GAME = pathToFileURL(join(import.meta.dirname, 'game.html'));

const news = NEWS.map(({ id }) => id);
const streamer = await startStreamer({
  settings: {
    streamerMode: 'off',
    newsOpened: news,
    newsSeen: news.map(id => `${id}@1`),
    alertBoxOverlay: { pixelHeartColor: '#ff5d73', titleColor: '#ffffff' },
    goals: {
      items: [
        { id: 'bits', type: 'bits', title: 'New microphone', target: 5000, current: 3150 },
        { id: 'follows', type: 'follows', title: 'Followers tonight', target: 50, current: 36 },
      ],
    },
  },
});
const { twitch, kick, youtube, tiktok, rumble, streamlabs } = streamer;

/**
 * 84 minutes ago. Each service is told of the same start in its own form: Twitch and Kick as an
 * ISO string, YouTube in milliseconds.
 */
const startedAt = Date.now() - 5_040_000;
const started_at = new Date(startedAt).toISOString();
const title = 'Lantern Bay, part 4';
twitch.state.stream = { title, game_name: 'Lantern Bay', viewer_count: 386, started_at };
kick.state.stream = { title, startedAt: started_at, viewers: 97 };
// Needs a broadcast that is on air already, since Object.assign throws when its target is
// undefined.
Object.assign(youtube.onAir().at(-1)!, { startedAt, viewers: 214 });
rumble.state.viewers = 41;

const FACES = ['🦊', '🐸', '🦉', '🐙', '🦝', '🐢', '🦦', '🐝', '🦔', '🐧', '🦩', '🐌'];

/** A picture for each account. */
function faceOf(address: string) {
  // A small hash of the whole address, so an account keeps its face and colour with every run. For
  // the address "a" it is 7 * 31 + 97 = 314: hue 314, and 314 % 12 = 2 picks the owl.
  const number = [...address].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 9973, 7);
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">
    <rect width="100" height="100" fill="hsl(${number % 360} 45% 62%)"/>
    <text x="50" y="70" font-size="58" text-anchor="middle">${FACES[number % FACES.length]}</text></svg>`;
}

/** Who writes what, and how it is sent. */
const line = (send: (user: string, text: string) => unknown) => (user: string, text: string) => () => {
  // Nothing is sent when the lists below are built, only when the loop calls the innermost
  // function. It returns the text so that the loop knows what to wait for.
  send(user, text);
  return text;
};
const onTwitch = line((user, text) => twitch.chat({ user, text }));
const onKick = line((user, text) => kick.chat.say({ user, text }));
const onYoutube = line(youtube.say);
const onRumble = line(rumble.say);
const onTiktok = line((user, text) => {
  // No such host exists: the route in `open` answers for it with the face that is drawn from this
  // address.
  const profilePicture = part('Image', { url: [`https://pictures.test/${user}.png`] });
  tiktok.send(chat(user, text, { user: viewer(user, { profilePicture }) }));
});

/** The app has looked up who they are by the time that they say more. */
const ARRIVALS = [
  () => tiktok.send({ type: 'WebcastLikeMessage', fields: { user: viewer('Milo'), likeCount: 1240 } }),
  onTwitch('juniper_sky', 'evening everyone!'),
  onKick('MossyOak', 'hey hey'),
  onTwitch('harborfox', 'did I miss the storm?'),
  onKick('tealkettle', 'hello from the train'),
  onTwitch('nightbaker', 'bread is in the oven, I am here'),
];
/**
 * Steps that aren't made by `line`, such as the cheer and the follow, have no text to wait for, so
 * the loop goes straight on after them.
 */
const EVENING = [
  onYoutube('Pixel Pia', 'made it in time for the lighthouse 🎉'),
  onKick('MossyOak', 'that jump was unreal'),
  onTiktok('Rosa', 'what game is this? it looks so cozy'),
  onTwitch('harborfox', '@Rosa Lantern Bay, she started it last week'),
  () => twitch.act('channel.cheer', 'ferris_w', { bits: 250 }),
  onRumble('OldCaptain', 'turn left at the lighthouse, trust me'),
  onYoutube('Ben Okafor', 'do NOT trust the captain 😂'),
  onTwitch('juniper_sky', 'chat, be nice to the captain'),
  onKick('tealkettle', 'the music here is so good'),
  () => tiktok.send(follow('Milo')),
  onTiktok('Noor', 'one more lantern and the bridge opens'),
  onTwitch('nightbaker', 'GO GO GO'),
];
const app = await startApp({ folder: streamer.folder, services: streamer.addresses });
const browser = await startBrowser();

async function open(address: string, options: BrowserContextOptions & { inWindow?: boolean }) {
  // Starts on an empty page because the route and the script have to be in place before the real
  // address loads.
  const page = await browser.open('about:blank', options);
  await page.route('https://pictures.test/**', (route, request) =>
    route.fulfill({ contentType: 'image/svg+xml', body: faceOf(request.url()) }),
  );
  // Runs before the page's own scripts, and in frames too. Where a document may not use
  // localStorage, reading it throws, hence the try.
  await page.addInitScript("try { localStorage.setItem('sd-help-seen', '1') } catch {}");
  await page.goto(address);
  return page;
}

try {
  // Whatever is sent before the app listens to the services could be missing from the pictures.
  while (!(await streamer.isFollowedBy(app))) await wait(100);
  // The picture has 1.5 pixels for each CSS pixel, so it is 2250 by 1215.
  const home = await open(app.address, {
    inWindow: true,
    viewport: { width: 1500, height: 810 },
    deviceScaleFactor: 1.5,
  });
  // Opened before the evening begins, so that the overlays are there when the alerts come.
  const game = await open(`${GAME}?app=${app.address}`, { viewport: { width: 1920, height: 1080 } });
  // One after the other: the next message waits until the last one is on the page. The services
  // deliver at different speeds, and the chat would otherwise be in another order with each run.
  for (const happens of [...ARRIVALS, ...EVENING]) {
    const said = happens();
    // Some chats are read only now and then.
    if (typeof said === 'string') await home.getByText(said).waitFor();
  }
  // Sent after everything else, as the second picture is to show this alert.
  streamlabs.tip('Wilma', 20, { message: 'For the lighthouse keeper!' });

  mkdirSync(FOLDER, { recursive: true });
  // Until nothing moves any more.
  await wait(1000);
  await home.screenshot({ path: join(FOLDER, 'home.png') });
  // The alert is inside a frame of the game page, and a search of the page itself wouldn't look in
  // there.
  await game.frameLocator('[title=Alerts]').getByText('Wilma').waitFor();
  // It has popped up by then.
  await wait(1500);
  await game.screenshot({ path: join(FOLDER, 'overlays.png') });
} finally {
  // Also after a failure above, or the browser and the servers would keep running. The streamer
  // goes last, since the app is connected to its services.
  await browser.stop();
  await app.stop();
  await streamer.stop();
}
