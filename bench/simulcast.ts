import type { FullRelayStatus, RelayDestinationStatus } from '#shared/contract/relay.ts';
import { publicPresets } from '#shared/relay/presets.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { countDrawings, openPage, placesDrawn, startWindow } from './profiled/window.ts';
import type { Measure } from './run.ts';

const PLATFORMS = 20;
const SECONDS = 10;
const EACH_SECOND = 3;

const feed = { ready: true, online: true, since: 1, kbps: 6000, tracks: [], format: null, holdingSince: 0 };

/** Every platform is live, and sends a little more or less each time. */
const statusAt = (time: number) =>
  ({
    running: true,
    enabled: true,
    toolsPresent: true,
    tools: null,
    error: null,
    holdMs: 300_000,
    feeds: { main: feed, vertical: feed },
    ingestSource: 'obs',
    ingestApp: 'obs',
    lastReport: null,
    keySources: [],
    keyAccounts: {},
    brb: { ready: false, name: '', job: null },
    youtubeLive: null,
    destinations: Array.from({ length: PLATFORMS }, (_, id) => ({
      id: `p${id}`,
      platform: 'twitch',
      name: `Channel ${id}`,
      label: 'Twitch',
      color: '',
      server: '',
      feed: 'main',
      enabled: true,
      keyConfigured: true,
      state: 'live',
      problems: [],
      kbps: 6000 + time,
    })) as unknown as RelayDestinationStatus[],
  }) as unknown as FullRelayStatus;

/** What a simulcast costs the window while its platforms are looked at. */
export async function run(): Promise<Measure[]> {
  const { server, browser, stop } = await startWindow();
  const settings = {
    ...DEFAULTS.settings,
    relay: { ...DEFAULTS.settings.relay, where: 'pc', enabled: true },
  };
  server.answer('GET /api/config', () => ({ body: { settings } }));
  server.answer('GET /api/relay/presets', () => ({ body: { ok: true, presets: publicPresets() } }));
  server.answer('GET /api/relay/status', () => ({ body: { ok: true, status: statusAt(0) } }));
  const page = await openPage(browser, server, 'appearance');
  await page.getByRole('button', { name: 'Platforms', exact: true }).click();
  await page.getByRole('button', { name: /^Twitch/ }).click();
  await page
    .getByText(/^Live · /)
    .nth(PLATFORMS - 1)
    .waitFor();
  // What the window asks for at its start is done by then. The dialog asks on, now and then, how things stand.
  await page.waitForTimeout(7000);
  const atRest = await countDrawings(page, SECONDS + 1);
  const counting = countDrawings(page, SECONDS + 1);
  const frames = SECONDS * EACH_SECOND;
  for (let sent = 1; sent <= frames; sent++) {
    server.send({ type: 'relayStatus', status: statusAt(sent) });
    await new Promise(resolve => setTimeout(resolve, 1000 / EACH_SECOND));
  }
  const { drawn } = await counting;
  await stop();
  // The dialog belongs to the button in the top bar.
  const { 'top bar': all = 0, ...others } = drawn;
  const dialog = all - (atRest.drawn['top bar'] ?? 0);
  return [
    {
      what: `window, ${frames} statuses of ${PLATFORMS} live platforms, open dialog`,
      result: `drawn ${dialog} times`,
      goal: 'once for each at most',
      // A question more or less falls into the same time.
      ok: dialog > 0 && dialog <= frames * 1.1,
    },
    {
      what: 'window, meanwhile everything else',
      result: placesDrawn(Object.entries(others)),
      goal: 'not drawn',
      ok: Object.keys(others).length === 0,
    },
  ];
}
