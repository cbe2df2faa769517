/*
 * Runs the marker against real files in a temporary folder that is made afresh for each test.
 * Every call of start stands for another launch of the app in that folder, so what one run leaves
 * behind is what the next one reads.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { createRunMarker } from './runMarker.ts';

let dir = '';
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'sendaro-marker-'));
});
afterEach(() => rmSync(dir, { recursive: true, force: true }));

const info = { version: '1.2.3', packaged: false, sandbox: true };
const marker = () => JSON.parse(readFileSync(join(dir, 'last-run.json'), 'utf8'));

/**
 * A new marker each time, as a new process would have. The id and isAfterOlder are read right
 * after the start, while quitting is left to the test: a run that never calls quit counts as
 * crashed.
 */
function start() {
  const run = createRunMarker();
  const lines: string[] = [];
  const log = (line: string) => void lines.push(line);
  run.start({ dir, info, shell: 'Node 24.0.0', log });
  return { lines, id: run.id(), isAfterOlder: run.isAfterOlder(), quit: () => run.quitCleanly({ log }) };
}

it('names a run that did not quit cleanly at the next start, and only then', () => {
  const crashed = start();
  expect(crashed.lines).toEqual([
    expect.stringMatching(
      /^\[run\] start [\da-f]{8}: Sendaro 1\.2\.3 \(source, sandbox\), .*, Node 24\.0\.0$/,
    ),
  ]);
  const { startedAt } = marker();

  const next = start();
  expect(next.lines[1]).toBe(
    `[run] the last run (${crashed.id}, started ${startedAt}, version 1.2.3) did not quit cleanly: crashed, killed or the PC lost power`,
  );
  // The run that was replaced no longer owns the marker.
  crashed.quit();
  expect(marker()).toMatchObject({ runId: next.id, clean: false });
  next.quit();
  expect(marker()).toMatchObject({ runId: next.id, clean: true, quitAt: expect.any(String) });
  expect(start().lines).toHaveLength(1);
});

it('reads any marker that another version or a power cut left', () => {
  const left: [text: string, says: string | undefined][] = [
    ['{"clean":false}', expect.stringContaining('(?, started ?, version ?)')],
    ['{"runId":"x"}', undefined],
    ['{"cle', undefined],
    ['null', undefined],
  ];
  for (const [text, says] of left) {
    writeFileSync(join(dir, 'last-run.json'), text);
    expect(start().lines[1]).toEqual(says);
  }
});

it('knows a run of an older version, which noted less', () => {
  expect(start().isAfterOlder).toBe(false);
  // The start before has written notesHeard, so this one doesn't follow an older version.
  expect(start().isAfterOlder).toBe(false);
  writeFileSync(join(dir, 'last-run.json'), '{"runId":"x","clean":true}');
  expect([start(), start()].map(({ isAfterOlder }) => isAfterOlder)).toEqual([true, false]);
});
