/*
 * Checks the key files on a real temporary folder: what they hold, who may read them and when they
 * go. A disk that takes no file, or an FFmpeg that ignores such files, must make hide return null
 * instead of throwing.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Programs } from '../../../lib/programs.ts';
import { createHiddenOptions } from './hiddenOptions.ts';

/**
 * Each value is cut at its first line break, so the second line of this key can't become an option
 * that overrides rtmp_app.
 */
const target = { platform: 'custom', server: 'rtmp://a.example/app', key: 'hush\nrtmp_app=other' } as const;

function newFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'sending-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

test('a key lies in a file of the streamer’s own until FFmpeg has read it, also after a crash', async () => {
  const folder = newFolder();
  // Must exist before createHiddenOptions is called, which empties the folder once, at creation.
  writeFileSync(join(folder, 'left.txt'), 'rtmp_playpath=old');
  const { hide } = createHiddenOptions(folder);
  const hidden = hide(target)!;
  const file = join(folder, hidden.name);
  expect(readdirSync(folder)).toEqual([hidden.name]);
  expect(readFileSync(file, 'utf8')).toBe('rtmp_app=app\nrtmp_playpath=hush\n');
  // No permission bit for the group or for others may be set.
  expect(statSync(file).mode & 0o077).toBe(0);
  await hidden.remove();
  expect(readdirSync(folder)).toEqual([]);
});

test('a drive that takes no file keeps no platform from the stream', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const folder = newFolder();
  // A plain file stands where a parent folder is needed, so mkdirSync throws.
  writeFileSync(join(folder, 'full'), '');
  expect(createHiddenOptions(join(folder, 'full', 'sending')).hide(target)).toBeNull();
  expect(warn).toHaveBeenCalledOnce();
});

// The trial file asks for crc32. An answer in SHA256 shows that the file went unheeded, and hide
// refuses from then on.
test.each([
  ['CRC32=31408ef8', true],
  ['SHA256=f9a8c9b949a6f1bb', false],
])('with an FFmpeg that answers "%s", hiding a key is %s', async (answer, isHidden) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const folder = newFolder();
  const { tryOut, hide } = createHiddenOptions(folder);
  const programs: Pick<Programs, 'run'> = {
    run(_program, args, { cwd, onLine, onEnd }) {
      const file = args[args.indexOf('-fpre') + 1]!;
      expect(readFileSync(join(cwd!, file), 'utf8')).toBe('hash=crc32\n');
      // Delayed so that the callbacks come after run has returned its handle.
      queueMicrotask(() => {
        onLine?.(answer);
        onEnd({ code: 0 });
      });
      return { pid: 1, end: async () => {} };
    },
  };
  await tryOut({ programs, ffmpeg: () => 'ffmpeg' });
  expect(readdirSync(folder)).toEqual([]);
  expect(hide(target) !== null).toBe(isHidden);
});
