// Finds an installed Chromium: a setting first, then PATH, then the usual places.
import { existsSync, readdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';

/**
 * Within one PATH folder the earlier name wins, but folder order counts first: "chrome" in the
 * first folder beats "chromium" in the second.
 */
const NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'chrome'];

/**
 * Functions, so only the current system's entry is evaluated and the Windows variables aren't
 * touched elsewhere.
 */
const USUAL = {
  win32: () =>
    [process.env.PROGRAMFILES, process.env['PROGRAMFILES(X86)'], process.env.LOCALAPPDATA]
      .filter(Boolean)
      .flatMap(folder => [
        join(folder, 'Chromium', 'Application', 'chrome.exe'),
        join(folder, 'Google', 'Chrome', 'Application', 'chrome.exe'),
        join(folder, 'Microsoft', 'Edge', 'Application', 'msedge.exe'),
      ]),
  darwin: () => [
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  ],
  linux: () => [
    '/usr/bin/chromium',
    '/usr/bin/chromium-browser',
    '/usr/bin/google-chrome',
    '/snap/bin/chromium',
  ],
};

/**
 * Where Playwright keeps the browsers it has downloaded, by system.
 */
const DOWNLOADS = {
  win32: () => join(process.env.LOCALAPPDATA ?? homedir(), 'ms-playwright'),
  darwin: () => join(homedir(), 'Library', 'Caches', 'ms-playwright'),
  linux: () => join(homedir(), '.cache', 'ms-playwright'),
};

/**
 * The path inside a download differs by system and build. Each layout is offered as a candidate,
 * and the check for existing files picks the one that is there.
 */
const PROGRAMS = [
  ['chrome-linux', 'chrome'],
  ['chrome-linux64', 'chrome'],
  ['chrome-win', 'chrome.exe'],
  ['chrome-win64', 'chrome.exe'],
  ['chrome-mac', 'Chromium.app', 'Contents', 'MacOS', 'Chromium'],
  ['chrome-mac-arm64', 'Google Chrome for Testing.app', 'Contents', 'MacOS', 'Google Chrome for Testing'],
  ['chrome-mac-x64', 'Google Chrome for Testing.app', 'Contents', 'MacOS', 'Google Chrome for Testing'],
];

function downloaded() {
  // An empty setting counts as none, and a system without an entry uses the Linux folder.
  const folder = process.env.PLAYWRIGHT_BROWSERS_PATH || (DOWNLOADS[process.platform] ?? DOWNLOADS.linux)();
  if (!existsSync(folder)) return [];
  // Newest build first, compared as numbers: as text, "999" would come before "1200". The slice
  // cuts off the nine characters of "chromium-". Folders with any other name form are left out.
  return readdirSync(folder)
    .filter(name => /^chromium-\d+$/.test(name))
    .sort((a, b) => Number(b.slice(9)) - Number(a.slice(9)))
    .flatMap(name => PROGRAMS.map(parts => join(folder, name, ...parts)));
}

function onPath(names) {
  const ending = process.platform === 'win32' ? '.exe' : '';
  return (process.env.PATH ?? '')
    .split(delimiter)
    .filter(Boolean)
    .flatMap(folder => names.map(name => join(folder, name + ending)));
}

/**
 * Order is preference: the first path that exists wins, and null means that none does.
 */
const firstOf = paths => paths.find(path => existsSync(path)) ?? null;

/** The program file of a Chromium, or null. */
export function findChromium() {
  const chosen = process.env.SENDARO_CHROMIUM;
  // A setting is final. If its path doesn't exist the answer is null, and no other Chromium is
  // taken in its place.
  if (chosen) return firstOf([chosen]);
  const usual = (USUAL[process.platform] ?? USUAL.linux)();
  return firstOf([...onPath(NAMES), ...usual, ...downloaded()]);
}

/** For pages that nobody sees: where there is one, a Chromium without windows opens them in half the time. */
export const findHeadless = () =>
  (process.env.SENDARO_CHROMIUM ? null : firstOf(onPath(['chromium-headless-shell']))) ?? findChromium();
