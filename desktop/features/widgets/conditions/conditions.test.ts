/*
 * Checks how conditions are judged, which values the texts get, and how lists of programs are
 * read. The first two tests share one `conditions` object over settings that are made anew before
 * each test. The program list is made up there and counts how often it is asked for; the last test
 * calls the real `listProcesses`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import type { Stream } from '../../../hub/index.ts';
import { listProcesses } from '../../../lib/listProcesses.ts';
import { type RunTool, runTool } from '../../../lib/runTool.ts';
import type { Settings } from '../../../store/index.ts';
import { createConditions } from './index.ts';

let settings: Settings;
let listings: number;
/**
 * Made only once, yet it sees the settings of each test, because it gets a function that reads the
 * variable anew.
 */
const conditions = createConditions({
  settings: () => settings,
  async listProcesses() {
    listings++;
    return new Set(['obs64.exe']);
  },
});
const judge = (now = {}) => conditions.evaluateAll({ liveStates: {}, connStatus: {}, ...now });

beforeEach(() => {
  settings = structuredClone(DEFAULTS.settings);
  listings = 0;
});
// Restores the clock even when a test fails while time is faked.
afterEach(() => {
  vi.useRealTimers();
});

test('judges what tips of any carrousel wait for, and looks for programs only when one does', async () => {
  expect(await judge()).toEqual({ always: true });
  expect(listings).toBe(0);

  const rule = (...terms: object[]) => ({ op: 'and' as const, enabled: true, terms: terms as never });
  settings.music.enabled = true;
  // Saved rules may hold gaps, so the `null` must be skipped. `constructor` is a name that every
  // plain object inherits and must not pass for a platform, and the unknown `moon-is-full` must
  // leave no key in the answer.
  settings.carrouselOverlay.tipRules = [
    rule({ type: 'process-running', arg: ' OBS64.exe ' }, { type: 'process-running', arg: '' }),
    null,
    rule({ type: 'platform-connected', arg: ' OBS' }, { type: 'platform-connected', arg: 'constructor' }),
    rule({ type: 'song-requests-on', arg: '' }, { type: 'moon-is-full', arg: '' }),
  ];
  // In the older form a type and its argument share an index. `tts-on` has no argument at index 1,
  // which counts as empty.
  settings.carrouselOverlay.tipConditions = ['process-running', 'tts-on'];
  settings.carrouselOverlay.tipConditionArgs = ['vlc.exe'];
  const older = { tipConditions: ['platform-live', 'platform-live'], tipConditionArgs: ['Kick', 'twitch'] };
  // Tips of a saved profile count like those of the current carrousel. Its two `platform-live`
  // conditions differ in their argument, so both are judged.
  settings.carrouselProfiles = [{ id: 'a', label: '', carrouselOverlay: older as never }];
  const now = { liveStates: { kick: true, twitch: false }, connStatus: { obs: { state: 'Connected' } } };
  // The key for ` OBS64.exe ` keeps its spaces and loses only its capitals, while the judge trims
  // the name and finds `obs64.exe`. The key for ` OBS` is trimmed as well.
  expect(await judge(now)).toEqual({
    always: true,
    'process-running:vlc.exe': false,
    'process-running: obs64.exe ': true,
    'process-running:': false,
    'platform-connected:obs': true,
    'platform-connected:constructor': false,
    'platform-live:kick': true,
    'platform-live:twitch': false,
    'song-requests-on': true,
    'tts-on': false,
  });
  // Three conditions ask about programs, and one listing serves them all.
  expect(listings).toBe(1);
});

test('finds the values that tips name, and none where nobody knows', () => {
  const vars = (stream: Partial<Stream> | null, channel = '', nowPlaying: object | null = null) =>
    conditions.deriveAppVars({ stream: stream as Stream, channel, viewerCount: 7, nowPlaying });
  expect(vars(null)).toEqual({
    ttsGroup: null,
    channel: null,
    streamTitle: null,
    streamGame: null,
    streamUptime: null,
    viewerCount: 7,
    nowPlaying: null,
  });

  // From 12:00:00 to 14:15:59 gives "2h 15m": seconds are dropped, not rounded up.
  vi.useFakeTimers({ now: Date.parse('2026-05-01T14:15:59Z') });
  settings.tts.tiktok!.enabled = true;
  // Reading is on for TikTok only, yet the group is taken from Twitch's audience. `vip` is neither
  // everyone nor followers, so it counts as subscribers.
  settings.tts.twitch!.audience = 'vip';
  const stream = { title: 'Hi', category: 'Chess', startedAt: Date.parse('2026-05-01T12:00:00Z') };
  expect(vars(stream, 'Owl', { track: 'Song', artist: '' })).toEqual({
    ttsGroup: 'Subscribers',
    channel: 'Owl',
    streamTitle: 'Hi',
    streamGame: 'Chess',
    streamUptime: '2h 15m',
    viewerCount: 7,
    nowPlaying: { track: 'Song', artist: null },
  });
  const startedAt = Date.parse('2026-05-01T13:30:00Z');
  expect(vars({ startedAt })).toMatchObject({ streamTitle: null, streamUptime: '45m' });
});

test('reads the running programs as Windows, macOS and Linux list them', async () => {
  const said = (stdout: string, ok = true) => ({ run: async () => ({ ok, stdout, stderr: '' }) });
  // A name may contain spaces, so the quotes mark where it ends. On the other systems only the
  // last part of a path is kept, and blank lines are dropped.
  const windows = '"System Idle Process","0","Services"\r\n"OBS64.exe","4711","Console","1","512,000 K"\r\n';
  expect([...(await listProcesses({ ...said(windows), onWindows: true }))]).toEqual([
    'system idle process',
    'obs64.exe',
  ]);
  const unix = '/Applications/OBS.app/Contents/MacOS/OBS\n  node\n\n';
  expect([...(await listProcesses({ ...said(unix), onWindows: false }))]).toEqual(['obs', 'node']);
  // Output of a failed run is ignored as a whole, since half a list would make running programs
  // look stopped.
  expect(await listProcesses(said('half an ans', false))).toEqual(new Set());
  const patient: RunTool = (program, args) => runTool(program, args, { timeoutMs: 60_000 });
  expect((await listProcesses({ run: patient })).size).toBeGreaterThan(1);
});
