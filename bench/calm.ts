import type { Browser } from 'playwright-core';
import type { WebSocket } from 'ws';
import type { LiveState } from '#shared/live.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { asFile, servePages } from '../test/pages/serve.ts';
import { line, startBrowser } from './overlay.ts';
import type { Measure } from './run.ts';

const SECONDS = 8;
const ROUNDS = 3;
const A_SECOND = 30;
const KEPT = 200;

const VIEWERS_EVERY_MS = 2000;

const startedAt = Date.now() - 3_600_000;

/** A stream that runs: its numbers move on Home. */
function liveState(viewerCount: number): LiveState {
  return {
    platforms: { twitch: { live: true, viewerCount, startedAt, source: 'stream' } },
    session: { active: true, startedAt },
    stream: { phase: 'live', startedAt, steadySince: startedAt, endedAt: 0, brokeOff: false },
    viewers: { total: viewerCount, sources: [{ platform: 'twitch', viewerCount }] },
  };
}

/** Hears the chat, and does nothing with it. */
const EMPTY = `<!doctype html><script>
  new WebSocket('ws://' + location.host).onmessage = ({ data }) => JSON.parse(data);
</script>`;

/** At most so many times of what the empty page costs. */
const PAGES = [
  { what: 'chat window', path: '/?view=vrchat', most: 12 },
  { what: 'Home', path: '/', most: 12 },
  { what: '"Now playing" without a song', path: '/?view=nowplaying&obs=1', most: 0.5 },
];

/** What pages have cost so far, in seconds of the processor: their scripts, and all that draws them. */
async function spent(browser: Browser) {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  await session.detach();
  return processInfo.reduce((sum, { type, cpuTime }) => (type === 'browser' ? sum : sum + cpuTime), 0);
}

async function open(path: string) {
  const server = await servePages();
  const { settings } = DEFAULTS;
  server.answer('GET /empty', () => asFile('empty.html', EMPTY));
  server.answer('GET /api/config', () => ({ body: { settings } }));
  const recentChat = Array.from({ length: KEPT }, (_, index) => ({
    ...line(index).message,
    _serverMsgId: index + 1,
  }));
  const config = { settings, recentChat, liveState: liveState(300) };
  /** As the app does it, chat goes to those alone who ask for it. */
  const readers = new Set<WebSocket>();
  const connected = new Promise<void>(resolve =>
    server.onSocket((socket, { searchParams }) => {
      const uses = searchParams.get('uses')?.split(',');
      if (!uses || uses.includes('chat')) readers.add(socket);
      socket.send(JSON.stringify({ type: 'hello', buildId: 'bench', config }));
      resolve();
    }),
  );
  const browser = await startBrowser();
  const page = await browser.newPage({ viewport: { width: 1280, height: 900 } });
  await page.addInitScript(() => {
    localStorage.setItem('sendaro.tab', 'home');
    localStorage.setItem('sendaro.onboarding', JSON.stringify({ v: 1, existing: true, at: 1 }));
  });
  await page.goto(server.address + path);
  await connected;
  return {
    browser,
    send(text: string) {
      for (const socket of readers) socket.send(text);
    },
    async close() {
      await browser.close();
      await server.stop();
    },
  };
}

/** How many times an empty page each costs, side by side: whatever else this PC does slows them all. */
async function compare() {
  const opened = await Promise.all(['/empty', ...PAGES.map(({ path }) => path)].map(open));
  function send(frame: object) {
    const text = JSON.stringify(frame);
    for (const page of opened) page.send(text);
  }
  let sent = KEPT;
  const sending = [
    setInterval(() => send(line(sent++)), 1000 / A_SECOND),
    setInterval(() => send({ type: 'liveState', liveState: liveState(300 + (sent % 7)) }), VIEWERS_EVERY_MS),
  ];
  const wait = (seconds: number) => new Promise(resolve => setTimeout(resolve, seconds * 1000));
  const costs = () => Promise.all(opened.map(({ browser }) => spent(browser)));
  // What a page does at its start is done by then.
  await wait(4);
  const before = await costs();
  await wait(SECONDS);
  const [empty = 0, ...others] = (await costs()).map((cost, index) => cost - before[index]!);
  sending.forEach(clearInterval);
  await Promise.all(opened.map(({ close }) => close()));
  return others.map(cost => cost / empty);
}

/** What the windows beside a game leave to it while chat rushes by. */
export async function run(): Promise<Measure[]> {
  const rounds: number[][] = [];
  while (rounds.length < ROUNDS) rounds.push(await compare());
  return PAGES.map(({ what, most }, index) => {
    const shares = rounds.map(round => round[index]!).sort((a, b) => a - b);
    const usual = shares[Math.floor(ROUNDS / 2)]!;
    return {
      what: `${what}, ${A_SECOND} lines a second, no graphics card`,
      result: `${usual.toFixed(1)} times an empty page`,
      goal: `${most} or less`,
      ok: usual <= most,
    };
  });
}
