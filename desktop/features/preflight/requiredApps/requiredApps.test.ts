/*
 * Tests the three parts behind the list of required programs: reading what is open, finding what
 * Steam has installed, and starting a path. The platform, the tool's output and the shell are
 * passed in, so both Windows and Mac rules run on any computer and no program really starts. Only
 * the search for games touches the disk, in a temporary folder.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { findInstalled } from './installed.ts';
import { launchProgram } from './launch.ts';
import { listWindowed } from './windowed.ts';

/**
 * Leaves texts as they are, placeholders included, so expectations can use the English words.
 */
const t = (text: string) => text;

test('lists programs that a streamer knows, each once', async () => {
  const list = (platform: NodeJS.Platform, stdout: string) =>
    listWindowed(platform, async () => ({ ok: true, stdout, stderr: '' }));
  // The first tab ends the program's name, and later tabs belong to the title. "game" repeats
  // "Game" in other case, so the first title stays. The result is sorted, and the blank line is
  // dropped.
  expect(await list('win32', 'obs64\tOBS 31\tLive\r\nGame\tFirst\r\ngame\tSecond\r\n\r\n')).toEqual([
    { exe: 'Game.exe', title: 'First' },
    { exe: 'obs64.exe', title: 'OBS 31\tLive' },
  ]);
  const app = (path: string, program: string) => `${path}.app/Contents/MacOS/${program}`;
  const running = [
    '/sbin/launchd',
    app('/System/Library/CoreServices/Finder', 'Finder'),
    app('/Applications/Discord', 'Discord'),
    app('/Applications/Discord.app/Contents/Frameworks/Discord Helper', 'Discord Helper'),
    app('/Applications/Discord.app/Contents/Frameworks/Inner', 'Inner'),
    app('/Applications/Sync', 'SyncAgent'),
  ];
  // One of six is left. A process without an app, one of the system, two inside Discord's own
  // bundle, and an app whose program has another name stay out.
  expect(await list('darwin', running.join('\n'))).toEqual([
    { exe: 'Discord', title: 'Discord', path: '/Applications/Discord.app' },
  ]);
});

test('finds games in every library of Steam, and starts them through it where it can', async () => {
  const home = mkdtempSync(join(tmpdir(), 'steam-'));
  try {
    const [steam, second] = ['Steam', 'Games'].map(name => join(home, name));
    // Lays an empty file where Steam would put the game; its presence is all that the search looks
    // at.
    const game = (library: string, folder: string, exe: string) => {
      const place = join(library, 'steamapps', 'common', folder);
      mkdirSync(place, { recursive: true });
      writeFileSync(join(place, exe), '');
      return join(place, exe);
    };
    game(second!, 'LurkBait Twitch Fishing', 'LurkBait Twitch Fishing.exe');
    const raiders = game(steam!, 'Stream Raiders', 'StreamRaiders.exe');
    // The second library isn't passed as a root below, so it can be found only through this file.
    // Spaces and tabs between the words must both be read.
    writeFileSync(
      join(steam!, 'steamapps', 'libraryfolders.vdf'),
      `"libraryfolders" { "0" { "path"  "${steam}" } "1" { "path"\t\t"${second}" } }`,
    );
    // Only this game has a manifest, so only it gets a Steam link. The other falls back to its
    // file.
    writeFileSync(
      join(second!, 'steamapps', 'appmanifest_77.acf'),
      '"AppState" { "appid" "77" "installdir" "LurkBait Twitch Fishing" }',
    );
    // The second root doesn't exist and must not break the search.
    const found = await findInstalled({ platform: 'win32', t }, [steam!, join(home, 'none')]);
    expect(found.map(({ name, path }) => [name, path])).toEqual([
      ['LurkBait Twitch Fishing', 'steam://rungameid/77'],
      ['Stream Raiders', raiders],
    ]);
  } finally {
    // Also when an expectation fails, so no folder is left behind.
    rmSync(home, { recursive: true, force: true });
  }
});

test('starts programs of this PC and games of Steam, and nothing else', async () => {
  const opened: string[] = [];
  const shell = {
    openExternal: async (address: string) => void opened.push(address),
    async openPath(path: string) {
      // Noted before the answer, so a path that the system refuses counts as opened too.
      opened.push(path);
      return { ok: !path.includes('broken'), error: 'no access' };
    },
  };
  // Turns both outcomes into text, so one table can hold successes and refusals. A path with
  // "gone" in it plays a missing file.
  const launch = (platform: NodeJS.Platform, path: string) =>
    launchProgram(path, { platform, shell, t, exists: place => !place.includes('gone') }).then(
      () => 'started',
      (error: Error) => error.message,
    );
  const cases: [platform: NodeJS.Platform, path: string, expected: string][] = [
    ['win32', ' STEAM://rungameid/123 ', 'started'],
    ['win32', String.raw`"C:\Games\game.exe"`, 'started'],
    ['win32', String.raw`c:\Games\game.LNK`, 'started'],
    ['win32', 'steam://run/123', 'Only steam'],
    ['win32', 'steam://rungameid/12a', 'Only steam'],
    ['win32', String.raw`\\other\share\game.exe`, 'Launch path must be a program on this PC'],
    ['win32', String.raw`C:\Games\..\Windows\cmd.exe`, 'Launch path must be a program on this PC'],
    ['win32', String.raw`C:\Games\game.bat`, 'Launch path must be an .exe'],
    ['win32', 'https://example.com/game.exe', 'Launch path must be a program on this PC'],
    ['win32', String.raw`C:\gone.exe`, "There's no program"],
    ['win32', String.raw`C:\broken.exe`, 'no access'],
    ['darwin', '/Applications/Game.app/', 'started'],
    ['darwin', '/bin/sh', 'Launch path must be an .app'],
    ['darwin', 'Game.app', 'Launch path must be an app on this Mac'],
  ];
  for (const [platform, path, expected] of cases) {
    // The path is passed as the message, so a failure names its case.
    expect(await launch(platform, path), path).toContain(expected);
  }
  // Four that started, and the broken one that was tried. The nine others were refused before they
  // reached the shell.
  expect(opened).toHaveLength(5);
});
