/*
 * Plays through an installation in a temporary folder, with real files instead of mocks. The steps
 * build on each other, so their order matters.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createStreamDeckProgram, streamDeckPaths } from './program.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'deck-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

function write(content: object, ...path: string[]) {
  const file = join(folder, ...path);
  mkdirSync(join(file, '..'), { recursive: true });
  writeFileSync(file, JSON.stringify(content));
}

test('knows at each step how far Elgato’s program and the plugin are', async () => {
  // Platform and APPDATA are given, so the data folder is looked for inside the temporary one on
  // any system.
  const pc = { platform: 'win32', env: { APPDATA: join(folder, 'data') }, home: folder } as const;
  const program = createStreamDeckProgram({ resources: join(folder, 'app'), ...pc });
  expect(await program.look()).toMatchObject({ appFound: false, canInstall: false, installed: false });

  // Making the plugin folder also makes the data folder above it, and that is enough for
  // `appFound`.
  mkdirSync(streamDeckPaths(pc).plugins, { recursive: true });
  write({}, 'app', 'streamdeck', 'app.sendaro.deck.streamDeckPlugin');
  write({ version: '1.10' }, 'app', 'streamdeck', 'version.json');
  expect(await program.look()).toMatchObject({ appFound: true, canInstall: true, needsUpdate: false });

  const manifest = ['data', 'Elgato', 'StreamDeck', 'Plugins', 'app.sendaro.deck.sdPlugin', 'manifest.json'];
  // Compared as text, "1.10" would come before "1.2"; the parts have to be compared as numbers.
  write({ Version: '1.2' }, ...manifest);
  expect(await program.look()).toMatchObject({ installedVersion: '1.2', needsUpdate: true });
  // A missing last part counts as zero, so 1.10 isn't newer than 1.10.0.
  write({ Version: '1.10.0' }, ...manifest);
  expect(await program.look()).toMatchObject({ installed: true, needsUpdate: false });
});
