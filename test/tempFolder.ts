import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** All that tests, apps and browsers write into the system's temporary folder goes when they are done, or failed. */
export default function startTests() {
  const folder = mkdtempSync(join(tmpdir(), 'sendaro-'));
  for (const name of ['TMPDIR', 'TEMP', 'TMP']) process.env[name] = folder;
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
}
