import { FRAMES_PER_SECOND, frameTimes, line, RUSH, SECONDS, startBrowser } from './overlay.ts';
import type { Measure } from './run.ts';

const KEPT = 200;

/** How smoothly the window over the game draws the heaviest chat, with all that it remembers above it. */
export async function run(): Promise<Measure[]> {
  const browser = await startBrowser();
  const recentChat = Array.from({ length: KEPT }, (_, index) => ({
    ...line(index).message,
    _serverMsgId: index + 1,
  }));
  const times = await frameTimes(browser, {
    path: '/?view=vrchat',
    config: { recentChat },
    next: index => line(KEPT + index),
    perSecond: RUSH,
  });
  await browser.close();
  const rate = times.length / SECONDS;
  return [
    {
      what: `chat window, ${KEPT} rows kept, ${RUSH} lines a second, no graphics card`,
      result: `${rate.toFixed(0)} frames a second`,
      goal: `${FRAMES_PER_SECOND} or more`,
      ok: rate >= FRAMES_PER_SECOND,
    },
  ];
}
