/*
 * Runs the groups of preflight checks against made-up facts and compares what they report. Each
 * test spreads its changes over one set of base facts, hands that to a check function together
 * with small fake dependencies, and collects the results through a fresh list. Most expectations
 * compare a line of status and label, so rewording a label breaks them. Where a whole list is
 * compared, a superfluous line fails the test as much as a missing one, and the order counts too.
 */
import { expect, test } from 'vitest';
import type { ConnectionStatus } from '#shared/records.ts';
import { checkItem, type RelayCheckItem } from '#shared/relay/rules/index.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import type { Members } from '#shared/settings/rules.ts';
import { t, tp } from '../../../src/i18n/node.ts';
import type { AudioDevice } from './audioProbe/index.ts';
import { type Add, createChecks } from './check.ts';
import { checkAudio } from './checks/audio.ts';
import { checkConnections } from './checks/connections.ts';
import { checkObsStream } from './checks/obsStream.ts';
import { checkOverlays } from './checks/overlays.ts';
import { checkRewards } from './checks/rewards.ts';
import { checkSimulcast } from './checks/simulcast.ts';
import { checkSpeech } from './checks/speech.ts';
import { type Facts, isObsUnused } from './facts/index.ts';
import { countFrames } from './facts/obsFrames.ts';
import type { ObsSound } from './facts/obsSounds.ts';

/**
 * An OBS that was read and turned out empty. That differs from null, which stands for one that
 * wasn't read, and the speech test expects another cause for each.
 */
const NOTHING_IN_OBS = {
  scenes: [],
  inScene: new Map(),
  sources: new Set<string>(),
  browserSources: [],
  hasOtherCollections: false,
};

const { settings } = DEFAULTS;
const nothingInObs = { ownSources: [], misled: [], sounds: null, frames: null, has: null };
/**
 * Signed in to Twitch, not live, and OBS neither connected nor known to be open or closed. Facts
 * that may be left out, such as audible and lagMs, are added by the tests that need them. The obs
 * part is nested, so a test has to spread it as well, or its other fields would be lost.
 */
const FACTS = {
  settings,
  actions: [],
  live: false,
  twitch: {
    isSignedIn: true,
    isRefused: false,
    lacksPermission: false,
    isOn: true,
    sendsChat: true,
    rewards: null,
  },
  obs: { isConnected: false, elsewhere: '', isOpen: null, isUnused: false, ...nothingInObs },
  pages: [],
  programs: null,
  speakerBotVoices: null,
  lostVoices: [],
} satisfies Facts;

/** Each check as "fail: OBS isn't open". */
async function found(check: (add: Add) => unknown) {
  // A new list for every call keeps the results of one run out of the next. Awaiting the check
  // serves those that answer at once and those that take time. The other fields stay beside the
  // line, for tests that look at detail, fix or causedBy.
  const { checks, add } = createChecks();
  await check(add);
  return checks.map(one => ({ ...one, line: `${one.status}: ${one.label}` }));
}
const linesOf = async (check: (add: Add) => unknown) => (await found(check)).map(({ line }) => line);

test('tells a platform that waits for the stream from one that is broken', async () => {
  const connections = {
    ...DEFAULTS.connections,
    tiktok: { ...DEFAULTS.connections.tiktok, enabled: true, username: 'me' },
    kick: { enabled: false, channel: 'me' },
  };
  // The fake hub gives the same status for whichever platform is asked about. It also calls the
  // connection unstable in every case, and a connected TikTok is still expected to pass.
  const say = (status: Partial<ConnectionStatus> | null, live: boolean) => {
    const hub = {
      platforms: { runtime: () => ({ authed: false }) },
      connections: { status: () => status, stability: () => ({ unstable: true, count: 4 }) },
    } as never;
    return linesOf(add => checkConnections({ store: { connections }, hub, t }, { ...FACTS, live }, add));
  };
  const later = 'info: TikTok will connect when you go live there';
  // The same missing status is mere information before the stream and a warning during it. An
  // offline error is told by its reason or, where that is missing, by its text. Being blocked or
  // needing a new sign-in fails even before going live, since waiting wouldn't mend it.
  const cases: [status: Partial<ConnectionStatus> | null, live: boolean, expected: string][] = [
    [null, false, later],
    [null, true, "warn: TikTok isn't connected"],
    [{ state: 'ended' }, false, later],
    [{ state: 'error', reason: 'offline', error: "@me isn't live on TikTok right now." }, false, later],
    [{ state: 'error', error: "The requested user isn't online :(" }, true, "warn: TikTok isn't live"],
    [{ state: 'error', error: 'blocked' }, false, "fail: TikTok can't connect"],
    [{ state: 'needs_auth' }, false, 'fail: TikTok needs to be reconnected'],
    [{ state: 'connected' }, true, 'pass: TikTok connected'],
  ];
  for (const [status, live, expected] of cases) {
    // Kick is switched off, as the streamer wants it.
    expect(await say(status, live)).toEqual([expected, expect.stringMatching(/^info: Not set up: Twitch/)]);
  }
});

test('says of a voice that nobody hears what to mend first, and speaks no test into a stream', async () => {
  const spoken: string[] = [];
  // The functions below read this object when they are called, so changing a field between two
  // runs changes what the next run sees.
  const state = { isOnAir: true, wasSilent: false, audible: true };
  const deps = {
    t,
    tp,
    isOnAir: () => state.isOnAir,
    wasSilent: () => state.wasSilent,
    // Keeps each text instead of playing it, so the test can count how often something would have
    // been spoken aloud.
    async sayAloud(text: string) {
      spoken.push(text);
      return true;
    },
  };
  const voice = { ...settings.nativeTts, aliases: [{ id: 'v', name: 'Anna', engine: 'edge', voice: '' }] };
  const tts = { ...settings.tts, twitch: { ...settings.tts.twitch!, enabled: true } };
  // The order of the spreads decides who wins: audible comes from the shared state whatever the
  // facts say, while settings passed by a caller override the voice and TTS settings prepared
  // above.
  const spoke = (facts: Partial<Facts>) =>
    found(add =>
      checkSpeech(
        deps,
        {
          ...FACTS,
          ...facts,
          audible: state.audible,
          settings: { ...settings, tts, nativeTts: voice as never, ...facts.settings },
        },
        add,
      ),
    );
  const { obs } = FACTS;
  // The label is the same for every cause, and causedBy tells them apart. An OBS on another PC
  // goes before the missing page: both of the last two cases have an empty OBS, and the address
  // alone changes the answer. An unused OBS gives no cause at all.
  const causes: [Partial<Facts['obs']>, string | undefined][] = [
    [{ isOpen: false }, 'obs'],
    [{}, 'obslink'],
    [{ isUnused: true }, undefined],
    [{ has: NOTHING_IN_OBS }, 'ttssink'],
    [
      {
        has: NOTHING_IN_OBS,
        elsewhere: 'pc:4455',
      },
      'obselsewhere',
    ],
  ];
  for (const [change, causedBy] of causes) {
    const [engine] = await spoke({ obs: { ...obs, ...change } });
    expect(engine).toMatchObject({ line: "fail: Built-in TTS won't be heard on stream" });
    expect(engine!.causedBy).toBe(causedBy);
  }
  // With a TTS page open in OBS the run gets as far as the spoken test, which is the last line. On
  // air it has to be skipped, and the empty list proves that nothing was played.
  const pages = [{ search: '', kind: 'ttsaudio', obs: true, inApp: false }];
  expect((await spoke({ pages })).at(-1)!.line).toBe("info: Skipped the spoken test because you're live");
  expect(spoken).toEqual([]);
  state.isOnAir = false;
  expect((await spoke({ pages })).at(-1)!.line).toBe('pass: Spoke a test line');
  expect(spoken).toHaveLength(1);
  // A quiet check keeps what a spoken one has found.
  Object.assign(state, { wasSilent: true, audible: false });
  expect((await spoke({ pages })).at(-1)!.line).toBe('fail: Test line failed to speak');
  expect(spoken).toHaveLength(1);
  // The lost voice is the only one set up, so the engine as a whole fails, besides the warning
  // about lost voices.
  const gone = (await spoke({ pages, lostVoices: voice.aliases })).map(({ line }) => line);
  expect(gone).toContain("fail: Built-in TTS won't speak");
  expect(gone).toContain("warn: Some of your voices can't speak any more");
});

test('says whether OBS is closed, shut off or only not asked', async () => {
  const link = (enabled: boolean) => ({
    ...settings,
    actions: { ...settings.actions, obs: { ...settings.actions.obs, enabled } },
  });
  const { obs } = FACTS;
  // isOpen is null in the base facts, which means unknown, so the message then names both
  // possibilities. A known kind of failure, password or address, shows that more is known than
  // that, and the wording changes even while isOpen is null. An unused OBS yields no line.
  const cases: [Partial<Facts['obs']>, boolean, 'password' | 'address' | null, string[]][] = [
    [{ isUnused: true }, false, null, []],
    [{ isOpen: false }, true, null, ["fail: OBS isn't open"]],
    [{ isOpen: true }, false, null, ["warn: Sendaro can't see inside OBS"]],
    [{}, true, null, ["fail: OBS isn't open, or Sendaro can't reach it"]],
    [{}, true, 'password', ["fail: Sendaro can't talk to OBS"]],
    [{}, true, 'address', ["fail: Sendaro can't talk to OBS"]],
    [{ isOpen: true }, true, null, ["fail: Sendaro can't talk to OBS"]],
  ];
  for (const [change, enabled, kind, expected] of cases) {
    const facts = { ...FACTS, settings: link(enabled), obs: { ...obs, ...change } };
    const lines = await linesOf(add =>
      checkOverlays({ t, tp, obs: { failureKind: () => kind, failureReason: () => null } }, facts, add),
    );
    expect(lines).toEqual(expected);
  }

  // Whoever streams from a phone may never have said so, and whoever wants the link has one somewhere.
  expect([isObsUnused(link(false), true), isObsUnused(link(false), false)]).toEqual([true, false]);
  // An enabled link counts as using OBS, even with the second argument that made it unused when
  // the link was off.
  expect(isObsUnused(link(true), true)).toBe(false);
});

test('a chat overlay that looks for the app in the wrong place is mended, not added once more', async () => {
  const has = { scenes: [], inputs: [], browserSources: [] } as never;
  // ownSources calls a source misled when its address is on this PC but has another port than the
  // app's, and its kind is a known page other than the app window.
  const obs = { ...FACTS.obs, isConnected: true, has, misled: [{ name: 'Chat', kind: 'chat' }] };
  const lines = await linesOf(add =>
    checkOverlays(
      { t, tp, obs: { failureKind: () => null, failureReason: () => null } },
      { ...FACTS, obs },
      add,
    ),
  );
  // The whole list is compared, so a further line that asks for a new chat overlay would fail
  // here.
  expect(lines).toEqual(['pass: OBS connected', 'fail: "Chat" points at the wrong address']);
});

test('says once of an OBS on another PC that overlays can’t work there', async () => {
  const has = { scenes: [], inputs: [], browserSources: [] } as never;
  const elsewhere = '192.168.1.20:4455';
  const reason = "OBS isn't answering.";
  // Connected or not is left to each call. The link is always enabled, and the address always
  // belongs to another PC.
  const look = (change: Partial<Facts['obs']>, tts = settings.tts, kind: 'password' | null = null) => {
    const link = { ...settings.actions, obs: { ...settings.actions.obs, enabled: true } };
    const facts = {
      ...FACTS,
      settings: { ...settings, tts, actions: link },
      obs: { ...FACTS.obs, elsewhere, ...change },
    };
    return found(add =>
      checkOverlays({ t, tp, obs: { failureKind: () => kind, failureReason: () => reason } }, facts, add),
    );
  };
  const lines = (checks: Awaited<ReturnType<typeof found>>) => checks.map(({ line }) => line);
  const isConnected = true;
  expect(lines(await look({ isConnected, has }))).toEqual([
    'pass: OBS connected',
    "info: Overlays don't show in your OBS",
  ]);
  // The same finding grows from information to a failure once TTS is on for Twitch, because the
  // speech would then have to come from a page in that OBS.
  const tts = { ...settings.tts, twitch: { ...settings.tts.twitch!, enabled: true } };
  expect(lines(await look({ isConnected, has }, tts)).at(-1)).toBe("fail: Overlays don't show in your OBS");
  // The reason from the connection is handed on as the detail, and no button is offered. With a
  // password failure, the general line takes the place of the one with the address.
  const [unreached] = await look({});
  expect(unreached).toMatchObject({
    line: `fail: Can't reach OBS at ${elsewhere}`,
    detail: reason,
    fix: null,
  });
  expect(lines(await look({}, tts, 'password'))).toEqual(["fail: Sendaro can't talk to OBS"]);
});

test('hears what the streamer would, on the devices of this PC', async () => {
  // Volume runs from 0 to 1, so 0.04 is reported as 4%. A value of -1 stands for unknown and must
  // not be taken for silence.
  const device = (volume: number, more: Partial<AudioDevice> = {}): AudioDevice => ({
    name: 'Speakers',
    isDefault: true,
    volume,
    muted: false,
    sessions: [],
    ...more,
  });
  const session = (volume: number, muted = false) => ({
    process: 'Sendaro',
    pid: 1,
    state: 1,
    volume,
    muted,
  });
  // The process is written in lower case here and with a capital in the sessions, so the check has
  // to ignore case to find the app in the mixer.
  const look = (devices: AudioDevice[], facts: Partial<Facts>) =>
    found(add =>
      checkAudio(
        { t, isMac: false, appProcess: 'sendaro', audioDevices: async () => devices, obs: {} as never },
        { ...FACTS, ...facts },
        add,
      ),
    );
  const hear = async (devices: AudioDevice[], speech: Partial<typeof settings.nativeTts> = {}) => {
    const nativeTts = { ...settings.nativeTts, ...speech };
    return (await look(devices, { settings: { ...settings, nativeTts } })).map(({ line }) => line);
  };
  const cases: [devices: AudioDevice[], expected: string][] = [
    [[], 'fail: No default playback device'],
    [[device(1, { muted: true })], 'fail: Your default output "Speakers" is muted'],
    [[device(0.04)], 'fail: Your default output "Speakers" is at 4%'],
    [[device(0.1)], 'warn: Notification sounds play on "Speakers"'],
    // Unknown, which is no reason to worry.
    [[device(-1)], 'pass: Notification sounds play on "Speakers"'],
  ];
  // The second line is the one about the default output. The first belongs to another check, whose
  // detail is tested at the end.
  for (const [devices, expected] of cases) expect((await hear(devices))[1]).toBe(expected);

  // The app has a session on both devices: muted on the default one, and at 5% on the one chosen
  // for TTS. Each gives its own line. The devices carry no id, so the chosen one has to be found
  // by its label, again without regard to case.
  const other = device(0.5, { name: 'VIVE Pro', isDefault: false, sessions: [session(0.05)] });
  const pinned = { outputDeviceId: 'x', outputDeviceLabel: 'vive pro' };
  expect((await hear([device(1, { sessions: [session(1, true)] }), other], pinned)).slice(2)).toEqual([
    'fail: Sendaro is muted in the Volume Mixer',
    'warn: Sendaro is turned almost all the way down in the Volume Mixer',
    'pass: TTS plays on "VIVE Pro"',
    'warn: Notification sounds and TTS play on different devices',
  ]);
  expect(await hear([device(1, { sessions: [session(1)] })])).toContain(
    "pass: Sendaro isn't muted in the Volume Mixer",
  );

  const muted = { name: 'Desktop', kind: 'desktop', muted: true, volume: 1, everywhere: true } as const;
  // With OBS on another PC, its muted desktop sound says nothing about what is heard here. The
  // first detail then leaves out the alert box, and the line about the output device is the last.
  const heardFrom = async (elsewhere: string) => {
    const checks = await look([], { obs: { ...FACTS.obs, elsewhere, sounds: [muted] } });
    return [checks[0]!.detail.includes('alert box sounds'), checks.at(-1)!.label];
  };
  expect(await heardFrom('')).toEqual([true, 'OBS "Desktop" is muted']);
  expect(await heardFrom('studio:4455')).toEqual([false, 'No default playback device']);
});

test('judges picture, sound and lag of OBS by what viewers would get', async () => {
  const sound = (name: string, more: Partial<ObsSound> = {}): ObsSound => ({
    name,
    kind: name === 'Mic' ? 'mic' : 'desktop',
    muted: false,
    volume: 1,
    everywhere: true,
    ...more,
  });
  const run = async (
    video: Members,
    sounds: ObsSound[],
    options: { live?: boolean; to?: string[]; lost?: number; counts?: boolean } = {},
  ) => {
    const { live = false, to = [], lost = 0, counts = true } = options;
    // The first count answers 300 frames drawn and none skipped, the second 600 drawn and as many
    // skipped as the test wants. With lost at 30, that makes 30 of 300 frames, or 10%, between the
    // two.
    let drawn = 0;
    const obs = {
      async request(type: string) {
        if (type === 'GetVideoSettings') return { fpsNumerator: 60, fpsDenominator: 1, ...video };
        drawn += 300;
        return counts ? { renderTotalFrames: drawn, renderSkippedFrames: drawn === 300 ? 0 : lost } : {};
      },
    };
    // The frames are counted before the check runs, because it gets them as a fact.
    const frames = await countFrames(obs as never);
    const destinations = to.map(platform => ({ platform, enabled: true, feed: 'main' }));
    return linesOf(add =>
      checkObsStream(
        { t, obs: obs as never, relayStatus: async () => ({ destinations }) as never },
        { ...FACTS, live, lagMs: 0, obs: { ...FACTS.obs, sounds, frames } },
        add,
      ),
    );
  };
  const hd = { outputWidth: 1920, outputHeight: 1080 };
  const big = { outputWidth: 2560, outputHeight: 1440 };
  const all = [sound('Mic'), sound('Desktop')];
  const fine = ['pass: Sound: Mic, Desktop', 'pass: Picture: 2560x1440 at 60 frames a second'];
  const keepsUp = 'pass: OBS keeps up with your scene';
  expect(await run(big, all, { to: ['youtube'] })).toEqual([...fine, keepsUp]);
  expect(await run(big, all, { to: ['twitch'], live: true })).toEqual([...fine, keepsUp]);
  // What can't be read is never called fine.
  expect(await run(big, all, { to: ['youtube'], counts: false })).toEqual(fine);
  // YouTube takes the same picture without a warning, so the line names Twitch alone. Without any
  // destination, as in the next case, it names the three platforms for which this size is too big.
  expect(await run(big, all, { to: ['twitch', 'youtube'] })).toContain(
    'warn: Picture too big for Twitch (2560x1440)',
  );
  expect(await run(big, all)).toContain('warn: Picture too big for Twitch, Kick and TikTok (2560x1440)');
  // Size and frame rate are judged apart: the picture passes at 1920x1080, and the 120 frames get
  // a warning of their own. The muted mic takes the place of the line that would list the sounds.
  expect(await run({ ...hd, fpsNumerator: 120 }, [sound('Mic', { muted: true }), sound('Desktop')])).toEqual([
    'warn: Your mic "Mic" is muted',
    'pass: Picture: 1920x1080 at 120 frames a second',
    'warn: Too many frames a second (120)',
    keepsUp,
  ]);
  // A console's sound may come with its picture.
  const card = sound('Elgato', { kind: 'camera', everywhere: false });
  const [muted] = await run(hd, [card, sound('Mic', { muted: true })]);
  expect(muted).toBe('warn: Your mic "Mic" is muted');
  // The card alone doesn't count as a mic or desktop sound. Together with a muted desktop sound it
  // is enough to avoid a warning, so the next case starts with the picture.
  expect((await run(hd, [card]))[0]).toBe('warn: OBS has no mic or desktop audio');
  expect((await run(hd, [card, sound('Desktop', { muted: true })]))[0]).toContain('pass: Picture');
  expect(await run(hd, [], { lost: 30 })).toEqual([
    'warn: OBS has no mic or desktop audio',
    'pass: Picture: 1920x1080 at 60 frames a second',
    "warn: OBS can't keep up with drawing your scene",
  ]);
});

test('finds nothing fine while a platform that gets the stream needs the streamer', async () => {
  const ask = (readiness: () => Promise<RelayCheckItem[] | null>) =>
    linesOf(add => checkSimulcast({ readiness, t }, FACTS, add));
  const reminder = checkItem('info', 'twitch-rules', 'Keep in mind');
  // Null means there is nothing to check, which gives no line, not even a pass. A lone reminder
  // still counts as ready and isn't shown itself.
  expect(await ask(async () => null)).toEqual([]);
  expect(await ask(async () => [reminder])).toEqual(['pass: Your platforms are ready for your stream']);
  expect(await ask(async () => [checkItem('fix', 'dest-a', 'Kick: Add the stream key.'), reminder])).toEqual([
    'fail: Kick: Add the stream key.',
  ]);
  const items = [
    { ...checkItem('warn', 'kick-partner', 'Kick'), hideable: true as const },
    checkItem('fix', 'obs-point', "OBS isn't sending to the relay yet.", '', 'point-obs'),
  ];
  // Uses the full results, since the lines don't carry the buttons. A hideable reminder gets one
  // that hides it by its id, while the step for pointing OBS leads to where the sending is set up.
  const fixes = await found(add => checkSimulcast({ readiness: async () => items, t }, FACTS, add));
  expect(fixes.map(({ fix }) => fix)).toEqual([
    { label: "Don't show again", action: 'hideReminder', id: 'kick-partner' },
    { label: 'Open Platforms', action: 'openSending' },
  ]);
  // A failed request becomes a warning, so it neither breaks the whole run nor passes for ready.
  expect(await ask(() => Promise.reject(new Error('offline')))).toEqual([
    "warn: Couldn't check the platforms that get your stream",
  ]);
});

test('says why a viewer can’t ask for a song with points', async () => {
  const reward = {
    id: 'r',
    title: ' Song Request',
    cost: 500,
    isEnabled: true,
    isPaused: false,
    asksForText: true,
    skipsQueue: false,
    isCoolingDown: false,
  };
  const spotify = { getDevices: async () => [] };
  // No reward is listed as made by the app here, since own stays empty. The title in the settings
  // lacks the leading space and capitals of the one on Twitch, so the two must match without
  // regard to either.
  const ask = async (rewards: (typeof reward)[], music: Partial<typeof settings.music> = {}) => {
    const chosen = { enabled: true, requestSource: 'redeem', redeemRewardTitle: 'song request', ...music };
    const checks = await found(add =>
      checkRewards(
        { t, tp, spotify, store: { spotifyAuth: { clientId: '', tokens: null, user: null, signedInAt: 0 } } },
        {
          ...FACTS,
          settings: { ...settings, music: { ...settings.music, ...chosen } },
          twitch: { ...FACTS.twitch, rewards: { all: rewards, own: [] } },
        },
        add,
      ),
    );
    // The check reports more than the reward, so its line is picked by its label. If none matches,
    // reading it throws and the test fails.
    const { line, detail } = checks.find(({ label }) => /reward "|reward selected|ANY/.test(label))!;
    return `${line}: ${detail}`;
  };
  expect(await ask([reward], { redeemManaged: true })).toMatch(/^pass: .*is ready: 500 points/);
  // A platform is ticked for chat's command alone.
  expect(await ask([], { platforms: { ...settings.music.platforms, twitch: false } })).toMatch(
    /^fail: Song-request reward "song request" was deleted/,
  );
  expect(await ask([reward], { redeemRewardTitle: '' })).toMatch(/^fail: No song-request reward selected/);
  expect(await ask([reward], { redeemMatch: 'any' })).toMatch(/^warn: Song requests match ANY/);
  // Two faults at once must end up in one line, so the streamer sees both and not just the first.
  const broken = { ...reward, isPaused: true, asksForText: false };
  expect(await ask([broken])).toMatch(/^fail: .*is paused on Twitch.* · doesn't ask viewers/);
  expect(await ask([reward])).toMatch(/^warn: .*wasn't made by Sendaro/);
});
