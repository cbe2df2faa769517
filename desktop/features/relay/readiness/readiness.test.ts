import { expect, test, vi } from 'vitest';
import type { RelayStatus } from '#shared/contract/relay.ts';
import { type RelayDestination, sanitize } from '#shared/relay/destinations.ts';
import { DEFAULTS, type SettingsTree } from '#shared/settings/index.ts';
import { botTimer } from '#shared/settings/sendaroBot/index.ts';
import { t } from '../../../../src/i18n/node.ts';
import { obsRequests } from '../../../../test/services/obs/requests.ts';
import { createObsState } from '../../../../test/services/obs/state.ts';
import { crossPromo } from './appRules.ts';
import { createReadiness } from './index.ts';
import { createKickPartner } from './kickPartner.ts';

/**
 * The state the tests start from: OBS connected, plugin installed, protection off. It has only the
 * fields that are read, hence the cast. obsPointed is true, which in plugin mode gives "fix
 * obs-own", so tests about other plugin items set it to false.
 */
const READY = {
  enabled: true,
  toolsPresent: true,
  error: null,
  ingestApp: 'obs',
  obsMode: 'plugin',
  obsOpen: true,
  obsConnected: true,
  obsPointed: true,
  obsNote: '',
  protection: false,
  protectionSuspended: null,
  ingest: { server: 'rtmp://127.0.0.1:14570/live', main: '', vertical: '' },
  feeds: { main: { kbps: 0 } },
  destinations: [],
  obsPlugin: { installed: true },
  obsScript: { running: false },
  brb: { ready: false, stale: false, sourceKept: false, job: null },
} as unknown as RelayStatus;

interface Situation {
  now?: Partial<RelayStatus>;
  destinations?: Partial<RelayDestination>[];
  title?: string;
  /** Where OBS's own stream goes. */
  target?: string;
  /** OBS is on another PC. */
  elsewhere?: string;
  /**
   * Runs before createReadiness is called, so it can change both the simulated OBS and the
   * settings.
   */
  prepare?: (obs: ReturnType<typeof createObsState>, store: SettingsTree) => void;
}

async function check({
  now,
  destinations = [],
  title = '',
  target = 'YouTube',
  elsewhere = '',
  prepare,
}: Situation) {
  // A copy, so that what a test sets doesn't leak through DEFAULTS into the next one.
  const store = structuredClone(DEFAULTS);
  // Ids follow the position, d0, d1 and so on, and expected ids like "session-d1" rely on that.
  // The test's own fields come last and win, so key: '' really stays empty.
  store.relay.destinations = sanitize(
    destinations.map((one, index) => ({ id: `d${index}`, key: 'k', ...one })),
  );
  const state = createObsState();
  prepare?.(state, store);
  const answers = obsRequests(state, () => {});
  const readiness = createReadiness({
    // Replaces whole top-level fields: a test that gives feeds or brb has to give everything in
    // them that will be read.
    status: () => ({ ...READY, ...now }),
    store,
    obs: {
      isConnected: () => true,
      elsewhere: () => elsewhere,
      request: async (type, data = {}) => answers[type]!(data as never) as never,
      failureReason: () => null,
    },
    feeder: {
      readTarget: async () => {},
      // The default target isn't Twitch, so no test streams there directly unless it asks to.
      target: () => ({ service: target, server: '' }),
      usedTwitch: () => false,
      isStuck: () => false,
      lacksEnhanced: () => false,
    },
    toolsProblem: () => ({ title: 'The streaming tools are missing.', detail: '' }),
    twitchTitle: async () => title,
    kickEarnsNothing: async () => false,
    t,
  });
  const { ok, items, hidden } = await readiness();
  return { ok, hidden, items, ids: items.map(({ level, id }) => `${level} ${id}`) };
}

// The error "no program" is missing from the list because the tools item covers it, and the
// disabled Twitch counts as no platform.
test('what can’t work comes first', async () => {
  const { ok, ids } = await check({
    now: { enabled: false, toolsPresent: false, error: 'no program', ingestApp: 'streamlabs' },
    destinations: [{ platform: 'twitch', enabled: false }],
  });
  expect([ok, ids]).toEqual([false, ['fix tools', 'fix off', 'fix none', 'info manual']]);
});

// The three TikTok entries differ in the age of their key: d1 at seven hours is reported, d2 at
// five isn't, and d4 at seven is spared because its session is live. Twitch is both OBS's target
// and a destination, which gives "twitch-twice".
test('each platform is looked at: its key, its rules, and what OBS sends to it already', async () => {
  const hourAgo = (hours: number) => Date.now() - hours * 3_600_000;
  const { ids, items, hidden } = await check({
    target: 'Twitch',
    title: 'Also live on YouTube!',
    now: {
      obsPointed: false,
      feeds: { main: { kbps: 6000 } } as never,
      // On air for seven hours.
      destinations: [{ id: 'd4', state: 'live', wasLive: true }] as never,
    },
    destinations: [
      { platform: 'twitch' },
      { platform: 'tiktok', server: 'rtmp://a.example/app', keySetAt: hourAgo(7) },
      { platform: 'tiktok', server: 'rtmp://b.example/app', keySetAt: hourAgo(5) },
      { platform: 'rumble', key: '' },
      { platform: 'tiktok', server: 'rtmp://c.example/app', keySetAt: hourAgo(7) },
    ],
    prepare({ virtualCam, profile }, { settings }) {
      virtualCam.active = true;
      profile.set('Stream1/EnableMultitrackVideo', 'true').set('Stream1/MultitrackExtraCanvas', 'Vertical');
      settings.relay.hiddenChecks = ['tiktok-rules', 'off'];
      // Only the second message matches, so the timer is named once.
      settings.sendaroBot.timers = [botTimer({ name: 'Socials', messages: ['Hi!', 'kick.com/ann'] })!];
    },
  });
  // Sorted by level; within a level the items keep the order in which they were built, so the
  // destinations come before "twitch-twice".
  expect(ids).toEqual([
    'fix session-d1',
    'fix dest-d3',
    'fix twitch-twice',
    'warn vcam',
    'warn twitch-title',
    'warn twitch-bot',
    'info twitch-rules',
    'info upload',
  ]);
  // "off" isn't kept among the hidden checks, while "tiktok-rules" is, and its reminder is gone
  // from the list.
  expect(hidden).toEqual(['tiktok-rules']);
  expect(items.find(({ id }) => id === 'twitch-title')!.detail).toContain('It says "Also live".');
  expect(items.find(({ id }) => id === 'twitch-bot')!.detail).toMatch(/^timer Socials\. Twitch's rules/);
});

test.each([
  [null, false],
  [false, true],
])('a plugin is missing only where somebody has looked: %s', async (installed, expected) => {
  // obsPointed has to be false, or pluginItems would return before it looks at the plugin.
  const now = { obsPointed: false, obsPlugin: { installed } as RelayStatus['obsPlugin'] };
  expect((await check({ now })).ids.includes('fix plugin-get')).toBe(expected);
});

test('an OBS on another PC is told of Sendaro Cloud, and of nothing to set up here', async () => {
  // The mode makes no difference, because obsItems returns before it is considered. "fix none" is
  // there only because no destination is given.
  for (const obsMode of ['main', 'plugin', 'manual'] as const) {
    const { ids } = await check({ elsewhere: '192.168.1.20:4455', now: { obsMode, obsPointed: false } });
    expect(ids).toEqual(['fix none', 'fix obs-elsewhere']);
  }
});

// Twitch is OBS's target and a destination here as well, but the streaming app is another one, so
// "twitch-twice" must not appear.
test('an OBS that is only open beside the streaming program sends nothing to Twitch', async () => {
  const { ids } = await check({
    target: 'Twitch',
    now: { ingestApp: 'streamlabs', obsMode: 'manual' },
    destinations: [{ platform: 'twitch' }],
  });
  expect(ids).toEqual(['info manual', 'info twitch-rules']);
});

test('protection that OBS’s sound has switched off asks for the sound', async () => {
  const suspended = { protection: true, protectionSuspended: 'It is off.' };
  const details = [];
  for (const protectionMisfit of ['audio', 'video'] as const) {
    const { items } = await check({ now: { ...suspended, protectionMisfit } });
    details.push(items.find(({ id }) => id === 'protection-off')!.detail);
  }
  expect(details[0]).toMatch(/^It is off. Set OBS to AAC sound/);
  expect(details[1]).toMatch(/^It is off. Set OBS to H.264 video/);
});

test('protection that has to wait for the next stream is told before this one breaks off', async () => {
  const { ids } = await check({ now: { protection: true, protectionPending: true } });
  expect(ids).toContain('warn protection-next');
});

// Three states are tried: no clip, a clip that doesn't fit, and one that does. Only the last
// covers a drop while the new one is made, so only there is the detail empty.
test('a clip in the making says that a drop shows a plain screen only where no other one fits', async () => {
  const job = { state: 'converting', progress: 0, name: 'b' } as const;
  const details = [];
  for (const [ready, stale] of [
    [false, false],
    [true, true],
    [true, false],
  ]) {
    const brb = { ready, stale, job } as RelayStatus['brb'];
    const { items } = await check({ now: { protection: true, brb } });
    details.push(items.find(({ id }) => id === 'brb-making')!.detail);
  }
  const plain = "Until it's done, a drop shows a plain screen.";
  expect(details).toEqual([plain, plain, '']);
});

// Case doesn't matter and the words come back as written. "alive on stage" gives "", since "live"
// has to begin at a word boundary and "stage" isn't a listed place.
test.each([
  ['watch me on KICK.com/ann', 'KICK.com'],
  ['simulcasting tonight', 'simulcasting'],
  ['alive on stage', ''],
])('"%s" points elsewhere with "%s"', (text, words) => expect(crossPromo(text)).toBe(words));

// "Poor " is trimmed and lowercased to "poor", and "x" is dropped as too short for a channel name,
// so both first calls ask about the same channel and share one request.
test('only a Kick channel that surely earns nothing spares the reminder, and Kick is asked once', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const earning = new Map<string, boolean | null>([
    ['poor', false],
    ['rich', true],
    ['odd', null],
  ]);
  const fetchChannel = vi.fn(async (name: string) => {
    if (!earning.has(name)) throw new Error('HTTP 403');
    return { canEarn: earning.get(name)! };
  });
  const { noneEarns } = createKickPartner(fetchChannel);
  expect(await Promise.all([noneEarns(['Poor ', 'x']), noneEarns(['poor'])])).toEqual([true, true]);
  // Counted before the loop below, which asks about further channels.
  expect(fetchChannel).toHaveBeenCalledTimes(1);
  // One channel that earns is enough for false. So is an unclear answer, a failed lookup, or a
  // list without names; "poor" itself is answered from memory.
  for (const names of [['poor', 'rich'], ['odd'], ['blocked'], []])
    expect(await noneEarns(names)).toBe(false);
});
