/*
 * Holds a test service to a fixed line rate, lets a browser run the speed test in the app's own
 * page, and checks the upload figure shown there against that rate. The service starts first
 * because the app is given its address and sign-in.
 */
import { startBrowser } from '../test/browser.ts';
import { openTab } from '../test/pages/openTab.ts';
import { startServer } from '../test/server.ts';
import { startSendaro } from '../test/services/sendaro.ts';
import type { Measure } from './run.ts';

const LINE_MBPS = 20;

/** What the speed test says of a line whose speed is known, from the page through the app to the cloud. */
export async function run(): Promise<Measure[]> {
  const [sendaro, browser] = await Promise.all([startSendaro(), startBrowser()]);
  sendaro.speed.holdAt(LINE_MBPS);
  const app = await startServer({
    withPages: true,
    services: { sendaro: sendaro.address },
    prepare: store => void store.setRelayCloud(sendaro.signIns.state.signIn),
  });
  const page = await browser.open(app.address);
  await openTab(page, 'sendaroSpeed');
  await page.getByRole('button', { name: 'Run test' }).click();
  await page.getByRole('button', { name: 'Run again' }).waitFor({ timeout: 60_000 });
  const upload = page.locator('.speed-tile', { hasText: 'Upload' }).locator('b');
  // Text that is no number becomes NaN, which fails both comparisons below and so counts as
  // missed.
  const mbps = Number(await upload.textContent());

  await browser.stop();
  await app.end();
  await sendaro.stop();
  return [
    {
      what: `speed test of a line that carries ${LINE_MBPS} Mbit/s`,
      result: `${mbps} Mbit/s`,
      goal: '18 to 22',
      ok: mbps >= 18 && mbps <= 22,
    },
  ];
}
