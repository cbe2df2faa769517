/*
 * Fills a log file with 500 MB of chat, searches it, and meanwhile sends live lines through a hub
 * to see how long they are held up. The search and the sending run at the same time in this
 * process, and the sending stops when the search is over. The longest delay counts, as a median
 * would hide a single stall.
 */
import { once } from 'node:events';
import { createWriteStream, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { finished } from 'node:stream/promises';
import { createChatLog } from '../desktop/features/chatLog/index.ts';
import { createKeeper } from '../desktop/lib/keeper.ts';
import { startHub } from '../test/hub.ts';
import { makeLine, withPages } from './hub.ts';
import type { Measure } from './run.ts';

const FILE_BYTES = 500e6;
const A_SECOND = 50;
const GOAL_MS = 20;

/** Months of chat, as many lines as fill the file. */
async function writeLog(path: string) {
  // Built once and written over and over, so the file repeats the same 10 000 lines.
  const lines = Array.from({ length: 10_000 }, (_, index) => `${JSON.stringify(makeLine(index))}\n`).join('');
  const file = createWriteStream(path);
  // Adds up characters; in UTF-8 none takes less than a byte, so the file gets at least its full
  // size.
  for (let size = 0; size < FILE_BYTES; size += lines.length) {
    // Without this wait, the whole file would pile up in memory.
    if (!file.write(lines)) await once(file, 'drain');
  }
  await finished(file.end());
}

/** How long a chat line waits while a long stream's log is searched. */
export async function run(): Promise<Measure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'sendaro-bench-'));
  const path = join(folder, 'stream-1.jsonl');
  await writeLog(path);
  const { hub, port, stop } = await startHub();
  const pages = await withPages(port);
  const chatLog = createChatLog(createKeeper({ folder: () => folder }), folder);
  await chatLog.start();
  async function countMatches() {
    const pieces: Uint8Array[] = [];
    const wanted = { kind: '', q: 'viewer_7', offset: 0, limit: 500 };
    // A piece may end in the middle of the JSON, so it is parsed after they are joined.
    for await (const piece of await chatLog.search('1', wanted)) pieces.push(piece);
    return JSON.parse(Buffer.concat(pieces).toString()).matched as number;
  }

  const delays: number[] = [];
  let reading = true;
  // Not awaited yet: the loop below has to run while the search does.
  const found = countMatches().finally(() => {
    reading = false;
  });
  while (reading) {
    const shown = once(pages, 'message');
    const before = Number(process.hrtime.bigint());
    hub.onChat(makeLine(delays.length));
    hub.broadcast('clear', {});
    const [at] = await shown;
    delays.push((at - before) / 1e6);
    await new Promise(resolve => setTimeout(resolve, 1000 / A_SECOND));
  }
  // A failed search throws here. A count of zero fails the goal too, since finding nothing proves
  // little about the delay.
  const lines = await found;
  await Promise.all([chatLog.stop(), pages.terminate(), stop()]);
  rmSync(folder, { recursive: true });
  const longest = Math.max(...delays);
  return [
    {
      what: `longest delay of ${delays.length} chat lines while a log of 500 MB is searched`,
      result: `${longest.toFixed(1)} ms`,
      goal: `under ${GOAL_MS} ms`,
      ok: lines > 0 && longest < GOAL_MS,
    },
  ];
}
