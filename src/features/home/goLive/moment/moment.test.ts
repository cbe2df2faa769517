/*
 * Pins which card streamMoment picks for a given state of stream, relay and OBS, and what that
 * card says and offers. Each case lays a few changed fields over one idle baseline, so a row shows
 * just what sets its moment apart. The small builders make OBS, relay and platform states that
 * spread into those fields. The tables cover the choice of card, the trouble a live stream can
 * have and who may end it; the tests after them follow cases that need several looks at once. The
 * texts are compared literally, so a reworded sentence in the moment code has to change here too.
 */
import { expect, test } from 'vitest';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { isStreamOnAir, type MomentInputs, type MomentView, type ObsView, streamMoment } from './index.ts';

const MINUTE = 60_000;
/**
 * A fixed instant, 20:00 UTC on 1 June 2026, as Date.UTC counts months from zero. It goes in as
 * now, so ages such as NOW - MINUTE come out alike on each run; that one is 19:59:00 UTC, hence
 * the :59:00 the silent PC's row looks for. cloudRefusalText is handed the relay without now,
 * which is why the teammate row counts its until from Date.now() instead.
 */
const NOW = Date.UTC(2026, 5, 1, 20);

/**
 * The state that every case starts from: online, no relay, no OBS, nothing on air. Left as it is,
 * it gives the key nothing, which one row checks. A changed default reaches each row that doesn't
 * set that field itself. endsInCloud has to be null here rather than false: canEnd and canStop
 * fall back to OBS, a held stream or a video on null alone.
 */
const INPUTS: MomentInputs = {
  phase: 'off',
  online: true,
  relayOn: false,
  relay: null,
  relayFails: 0,
  silentSince: 0,
  signedOut: false,
  obs: null,
  isObsLost: false,
  isLinkLost: false,
  isOutOfReach: false,
  isPassedBy: false,
  isPhoneKeptOut: false,
  isFed: true,
  broken: [],
  refused: [],
  readyChat: [],
  onAir: [],
  phone: false,
  isObsApp: true,
  who: 'OBS',
  startWord: 'Start Streaming',
  dropWarnPct: 5,
  endsInCloud: null,
  quiet: false,
  now: NOW,
  liveMs: 0,
  endedAt: 0,
  endedMs: 0,
  brokeOff: false,
  lastReport: null,
  isAllClear: true,
};
/**
 * The keys are lowercase because factsOf compares them with a destination's platform. as const
 * keeps them literal types, which the onAir and chat lists can take.
 */
const [twitch, kick] = [{ key: 'twitch', label: 'Twitch' } as const, { key: 'kick', label: 'Kick' } as const];
/**
 * An OBS that is connected and sends nothing. The given fields come last and win. running stays
 * unset unless a case gives it, and isObsIdle asks for exactly false, so a disconnected OBS counts
 * as idle only where the case says running: false.
 */
const obs = (fields: Partial<ObsView> = {}) =>
  ({ connected: true, active: false, state: 'idle', droppedPct: 0, sendsTo: null, ...fields }) as ObsView;
/**
 * An OBS that is streaming. Fields replace the state but leave active alone, so sending({ state:
 * 'reconnecting' }) is still active, and canEnd still finds something to end.
 */
const sending = (fields: Partial<ObsView> = {}) => obs({ active: true, state: 'live', ...fields });

/**
 * One destination of the relay, switched on unless fields say otherwise. Its platform is the label
 * in lowercase, so 'YouTube' becomes 'youtube' and 'Twitch' meets the key of the twitch constant;
 * isStopped, isNowhereYet and isAnotherStream all rest on that match.
 */
const to = (label: string, state: string, fields = {}) => ({
  id: label,
  platform: label.toLowerCase(),
  label,
  name: '',
  enabled: true,
  state,
  ...fields,
});
const feed = { online: false, holdingSince: 0 };
/**
 * Returns relayOn together with relay, to be spread into the inputs, since factsOf counts no
 * destination while relayOn is false. The merge is shallow: a case that gives feeds or youtubeLive
 * replaces the whole object, and online then has no effect on feeds. enabled is left out on
 * purpose of the default, as isOff asks for exactly false and undefined therefore means on.
 */
const relay = (fields: object = {}, online = false) => ({
  relayOn: true,
  relay: {
    toolsPresent: true,
    tools: null,
    error: null,
    youtubeLive: null,
    testHold: false,
    direct: [],
    feeds: { main: { ...feed, online }, vertical: feed },
    destinations: [to('Twitch', 'idle')],
    ...fields,
  } as unknown as FullRelayStatus,
});
/**
 * Two platforms that have the stream. live[0], Twitch, also serves as the healthy one beside a
 * platform in trouble, where the text adds "Twitch is fine."
 */
const live = [to('Twitch', 'live'), to('Kick', 'live')];

/**
 * The merge is one level deep, so a case that gives obs or relay has to give it whole, which is
 * what the builders are for.
 */
const look = (fields: Partial<MomentInputs>) => streamMoment({ ...INPUTS, ...fields });

// Many rows turn on the order of MOMENTS, where the first match wins. Three relay failures reach
// SILENT_AFTER and give unreachable, but with a live stream onAirView comes earlier and the key is
// live; a missing sign-in behaves the same. One failure is too many for loading, which wants 0,
// and too few for unreachable, so the card is ready. Platforms that are all still connecting mean
// starting for a video, while a stream from OBS stays live: isNowhereYet holds in both, but
// isConnecting heeds it only with isVideo. 65,000 ms then reads 1:05.
test.each<[string, Partial<MomentInputs>, Partial<MomentView>]>([
  ['the relay is asked for the first time', { relayOn: true }, { key: 'loading' }],
  ['it failed once', { relayOn: true, relayFails: 1 }, { key: 'ready' }],
  ['it fails again and again', { relayOn: true, relayFails: 3 }, { key: 'unreachable' }],
  ['its tools are gone, and nothing fetches them', relay({ toolsPresent: false }), { key: 'toolsfailed' }],
  [
    'its tools are on their way',
    relay({ toolsPresent: false, tools: { state: 'downloading' } }),
    { key: 'tools' },
  ],
  [
    'it fails, and a stream runs',
    { phase: 'live', relayOn: true, relayFails: 3, obs: sending() },
    { key: 'live' },
  ],
  [
    'the website gets no word from the PC',
    { phase: 'live', onAir: [twitch], endsInCloud: false, silentSince: NOW - MINUTE },
    {
      key: 'livetrouble',
      pill: "Your PC isn't answering",
      sub: expect.stringMatching(/^What you see is from .*:59:00/),
    },
  ],
  [
    'there is no network, and a stream runs',
    { phase: 'live', online: false, obs: sending() },
    { key: 'offline' },
  ],
  ['the cloud wants a sign-in', { relayOn: true, signedOut: true, obs: obs() }, { key: 'signedout' }],
  [
    'it does, and a stream runs',
    { phase: 'live', relayOn: true, signedOut: true, onAir: [kick] },
    { key: 'live' },
  ],
  [
    'OBS could not begin, and says so in a window of its own',
    { obs: obs({ failedAt: NOW - MINUTE }), endedAt: NOW - MINUTE },
    { key: 'notstarted', primary: { label: 'Show OBS', act: 'openObs' } },
  ],
  [
    'OBS could not begin, as nobody takes its stream',
    { obs: obs({ failedAt: NOW - MINUTE, sendsTo: { kind: 'sendaro', name: '' } }) },
    { key: 'relayoff' },
  ],
  ['that is long ago', { obs: obs({ failedAt: NOW - 20 * MINUTE }), readyChat: [twitch] }, { key: 'ready' }],
  ['OBS begins', { phase: 'connecting', obs: obs({ state: 'starting' }) }, { key: 'starting' }],
  [
    'a video plays, and no platform has it yet',
    { phase: 'live', ...relay({ ingestSource: 'video', destinations: [to('Kick', 'connecting')] }, true) },
    { key: 'starting', secondary: expect.objectContaining({ act: 'stop' }) },
  ],
  [
    'a stream is back, and its platforms still show what they had',
    {
      phase: 'live',
      liveMs: 65_000,
      obs: sending(),
      onAir: [kick],
      ...relay({ destinations: [to('Twitch', 'connecting'), to('Kick', 'connecting')] }, true),
    },
    { key: 'live', timer: '1:05', sub: expect.stringMatching(/^Connecting to your platforms/) },
  ],
  [
    'a stream runs, and nobody here knows from where',
    { phase: 'live', onAir: [twitch], readyChat: [twitch], quiet: true, liveMs: 3_723_000 },
    {
      key: 'live',
      timer: '1:02:03',
      sub: 'On Twitch. Chat lands below the moment someone says hi.',
      secondary: undefined,
      note: undefined,
    },
  ],
  [
    'a stream comes in that OBS control may not end',
    { phase: 'live', ...relay({ destinations: live }, true) },
    { key: 'live', secondary: undefined, note: 'End the stream in OBS' },
  ],
  [
    'somebody has their platform connected, and no OBS',
    { readyChat: [twitch] },
    { key: 'ready', sub: 'Go live as you always do. Your chat shows up here.' },
  ],
  [
    'no chat is connected that could land',
    { phase: 'live', onAir: [twitch], quiet: true },
    { sub: 'On Twitch.' },
  ],
  [
    'the chat is away, and its stream goes on',
    { phase: 'live', onAir: [{ ...twitch, state: 'error' }], readyChat: [twitch], quiet: true },
    { key: 'live', sub: "On Twitch. The chat isn't connected right now." },
  ],
  [
    'YouTube shows a private stream to everybody',
    {
      phase: 'live',
      ...relay(
        {
          destinations: live,
          youtubeLive: { waiting: [], auto: { exposed: 'b', notice: 'It is public, not private.' } },
        },
        true,
      ),
    },
    { key: 'livetrouble', sub: 'It is public, not private.', pill: 'Anyone can watch you on YouTube' },
  ],
  [
    'YouTube hides a public stream',
    {
      phase: 'live',
      ...relay(
        { destinations: live, youtubeLive: { waiting: [], auto: { exposed: '', notice: 'It is private.' } } },
        true,
      ),
    },
    { key: 'livetrouble', sub: 'It is private.', pill: 'YouTube changed who can watch' },
  ],
  [
    'a stream comes in, and no platform is on',
    {
      phase: 'private',
      ...relay({ destinations: [to('Twitch', 'off', { enabled: false })] }, true),
      obs: sending(),
    },
    {
      key: 'unseen',
      title: 'Nobody sees your stream',
      primary: expect.objectContaining({ act: 'platforms' }),
    },
  ],
  [
    'a stream comes in, and Sendaro is off',
    { phase: 'private', ...relay({ enabled: false }, true), obs: sending() },
    { key: 'unseen', primary: expect.objectContaining({ label: 'Turn Sendaro on' }) },
  ],
  [
    'a phone is about to stream, and Sendaro is off',
    { phone: true, isPhoneKeptOut: true, readyChat: [twitch] },
    { key: 'relayoff', primary: expect.objectContaining({ label: 'Turn Sendaro on' }) },
  ],
  [
    'a teammate has ended it, and OBS tries again and again',
    {
      phase: 'private',
      ...relay({ refused: { why: 'ended', by: 'teammate', until: Date.now() + 10 * MINUTE } }),
      obs: sending({ state: 'reconnecting' }),
    },
    { key: 'unseen', sub: expect.stringContaining('A teammate ended the stream') },
  ],
  [
    'the streamer has stopped the only platform',
    {
      phase: 'live',
      onAir: [twitch],
      ...relay({ destinations: [to('Twitch', 'paused')] }, true),
      obs: sending(),
    },
    { key: 'unseen', sub: expect.stringContaining('You stopped every platform') },
  ],
  [
    'the streamer has stopped the only platform, and is live on another one elsewhere',
    {
      phase: 'live',
      onAir: [kick],
      ...relay({ destinations: [to('Twitch', 'paused')] }, true),
      obs: sending(),
    },
    { key: 'live' },
  ],
  [
    'no platform is on here, and OBS sends to one itself',
    { phase: 'live', ...relay({ destinations: [] }, true), obs: sending() },
    { key: 'live' },
  ],
  [
    'a video streams in place of OBS',
    {
      phase: 'live',
      ...relay({ ingestSource: 'video', destinations: live }, true),
      obs: obs(),
      who: 'your video',
    },
    { key: 'live', secondary: expect.objectContaining({ act: 'stop' }) },
  ],
  [
    'nothing was ever set up, and a platform signed the streamer out',
    { ...relay({ destinations: [] }), broken: [twitch] },
    { key: 'new' },
  ],
  [
    'the only platform signed the streamer out, which keeps no stream from it',
    { broken: [twitch], readyChat: [twitch], obs: obs() },
    {
      key: 'signin',
      primary: { label: 'Sign in to Twitch', act: 'platforms', view: 'twitch' },
      secondary: { label: 'Go live anyway', act: 'start', disabled: false },
    },
  ],
  [
    'no platform is picked',
    { ...relay({ destinations: [to('Twitch', 'off', { enabled: false })] }), obs: obs() },
    { key: 'ready', primary: { label: 'Go live', act: 'start', disabled: true } },
  ],
  [
    'OBS sends to a relay that is off',
    { obs: obs({ sendsTo: { kind: 'sendaro', name: '' } }), readyChat: [kick] },
    { key: 'relayoff' },
  ],
  [
    'OBS sends to one platform only, and the relay never got a stream',
    { ...relay(), isFed: false, obs: obs() },
    {
      title: 'Almost ready',
      primary: { label: 'Continue setup', act: 'setup' },
      secondary: { label: 'Go live anyway', act: 'start', disabled: false },
    },
  ],
  [
    'OBS is on another PC, whose stream this one takes from nobody',
    { ...relay(), isFed: false, isOutOfReach: true, obs: obs() },
    {
      sub: expect.stringContaining('Sendaro Cloud takes it from anywhere'),
      primary: { label: 'Send from Sendaro Cloud', act: 'platforms', view: 'stream' },
    },
  ],
  [
    'OBS was never told where to stream',
    { obs: obs({ sendsTo: { kind: 'none', name: '' } }), readyChat: [kick] },
    { key: 'nowhere', secondary: { label: 'Go live anyway', act: 'start', disabled: false } },
  ],
  [
    'OBS is open and out of reach',
    { obs: obs({ connected: false, running: true }) },
    { key: 'obsunreached' },
  ],
  [
    'OBS asks for its password',
    { obs: obs({ connected: false, running: true, kind: 'password', reason: 'Copy it from OBS.' }) },
    { sub: 'Copy it from OBS.', primary: { label: 'Enter the password', act: 'obsPassword' } },
  ],
  [
    "OBS's address is none",
    { obs: obs({ connected: false, running: true, kind: 'address', reason: 'Looks wrong.' }) },
    { sub: 'Looks wrong.', primary: { label: 'Open Actions (OBS settings)', act: 'obsPassword' } },
  ],
  [
    'OBS is on another PC, and out of reach',
    {
      obs: obs({ connected: false, running: null, elsewhere: 'studio:4455', reason: "Can't find studio." }),
    },
    { title: "Can't reach OBS at studio:4455", sub: "Can't find studio." },
  ],
  ['nothing is set up', {}, { key: 'nothing' }],
  ['all is well', { ...relay(), obs: obs() }, { sub: 'Everything checks out.' }],
  [
    'the pre-stream check found something',
    { ...relay(), obs: obs(), isAllClear: false },
    { sub: 'You can go live, but something below needs a look first.' },
  ],
])('while %s', (_, inputs, moment) => {
  // toMatchObject compares just the fields that a row names. A row with secondary: undefined
  // insists that there is no such button, while a row that leaves secondary out says nothing about
  // it.
  expect(look(inputs)).toMatchObject(moment);
});

// Some rows sit right on a rule. A droppedPct of 5 equals the dropWarnPct of the baseline and
// already warns. Kick in state connecting with an error is retold by asTold as reconnecting, so
// its refusal stays on the card during a new try. A held stream can be ended although OBS is gone,
// since isHeld alone satisfies canEnd. Without a network, an OBS elsewhere gets past the offline
// card, because isSentElsewhere holds while the stream is on air.
test.each<[string, Partial<MomentInputs>, Partial<MomentView>]>([
  [
    'OBS dropped',
    {
      phase: 'held',
      ...relay({ feeds: { main: { online: false, holdingSince: NOW }, vertical: feed }, destinations: live }),
      obs: obs({ connected: false }),
    },
    {
      sub: "OBS dropped, so your viewers see your BRB screen until it's back.",
      primary: { label: 'Open OBS', act: 'openObs' },
      secondary: { label: 'End stream', act: 'stop', confirm: 'Click again to end the stream' },
      note: undefined,
    },
  ],
  [
    'a program dropped that nobody can open from here',
    {
      phase: 'held',
      ...relay({ feeds: { main: { online: false, holdingSince: NOW }, vertical: feed }, destinations: live }),
      obs: obs(),
      isObsApp: false,
      who: 'Streamlabs',
    },
    { pill: 'Viewers see your BRB screen', primary: undefined },
  ],
  [
    'a phone that is out of reach dropped',
    {
      phase: 'held',
      ...relay({ feeds: { main: { online: false, holdingSince: NOW }, vertical: feed }, destinations: live }),
      phone: true,
      isObsApp: false,
    },
    { secondary: { label: 'End stream', act: 'stop', confirm: 'Click again to end the stream' } },
  ],
  [
    'a platform refused its key for good',
    relay(
      { destinations: [to('Kick', 'failed', { error: { message: 'Kick refused the key.' } }), live[0]] },
      true,
    ),
    {
      sub: 'Kick refused the key. Twitch is fine.',
      primary: { label: 'Fix Kick', act: 'platforms', view: 'kick' },
    },
  ],
  [
    'a platform refuses the key that worked before',
    relay(
      {
        destinations: [
          to('Kick', 'reconnecting', { error: { kind: 'key_rejected', message: 'Kick rejected the key.' } }),
        ],
      },
      true,
    ),
    { sub: 'Kick rejected the key.', pill: 'Not live on Kick' },
  ],
  [
    'one platform refuses its key, and another one has never taken the stream',
    relay(
      {
        destinations: [
          to('YouTube', 'reconnecting', { wasLive: false, error: { message: "Couldn't reach YouTube." } }),
          to('Kick', 'failed', { error: { kind: 'key_rejected', message: 'Kick rejected the key.' } }),
          live[0],
        ],
      },
      true,
    ),
    { sub: 'Kick rejected the key. Twitch is fine.', pill: 'Not live on Kick and YouTube' },
  ],
  [
    'a platform comes back',
    relay({ destinations: [to('Kick', 'reconnecting'), live[0]] }, true),
    { sub: "Kick dropped for a moment and we're reconnecting it. Twitch is fine." },
  ],
  [
    'a platform has turned every try away for a minute',
    relay(
      {
        destinations: [
          to('Kick', 'reconnecting', {
            wasLive: true,
            downSince: NOW - MINUTE,
            error: { kind: 'dropped', message: 'Kick keeps closing the connection.' },
          }),
          live[0],
        ],
      },
      true,
    ),
    { sub: 'Kick keeps closing the connection. Twitch is fine.', pill: 'Not live on Kick' },
  ],
  [
    'a platform has never had the stream',
    relay(
      {
        destinations: [
          to('Kick', 'reconnecting', { wasLive: false, error: { message: "Couldn't reach Kick." } }),
          live[0],
        ],
      },
      true,
    ),
    { sub: "Couldn't reach Kick. Twitch is fine.", pill: 'Not live on Kick' },
  ],
  [
    'a platform that refused it is tried once more',
    relay(
      { destinations: [to('Kick', 'connecting', { wasLive: false, error: { message: 'Refused.' } })] },
      true,
    ),
    { sub: 'Refused.', pill: 'Not live on Kick' },
  ],
  [
    'a platform takes the upright picture alone, and OBS sends none',
    {
      liveMs: MINUTE,
      ...relay({ destinations: [to('TikTok', 'waiting', { feed: 'vertical' }), live[0]] }, true),
    },
    { pill: 'Not live on TikTok', primary: { label: 'Fix TikTok', act: 'platforms', view: 'tiktok' } },
  ],
  [
    'a platform that is on has no key',
    relay({ destinations: [to('Kick', 'needs_setup'), live[0]] }, true),
    { pill: 'Not live on Kick', primary: { label: 'Add the key', act: 'platforms', view: 'kick' } },
  ],
  [
    'YouTube makes no broadcast',
    relay(
      {
        destinations: [to('YouTube', 'live'), live[0]],
        youtubeLive: { waiting: [], auto: { exposed: '', notice: '', error: 'YouTube said no.' } },
      },
      true,
    ),
    {
      sub: 'YouTube said no. Twitch is fine.',
      pill: 'Not live on YouTube',
      primary: { label: 'Fix YouTube', act: 'platforms', view: 'youtube' },
    },
  ],
  [
    'one of them gets it late',
    relay({ enabled: true, destinations: [to('Kick', 'live', { behindMs: 12_000 }), live[0]] }, true),
    {
      pill: 'Not every platform gets your stream in time',
      primary: { label: 'Choose platforms', act: 'platforms' },
    },
  ],
  [
    'OBS crashed, and Twitch has not noticed',
    { phase: 'ended', obs: obs({ connected: false }), isObsLost: true, onAir: [twitch] },
    { pill: 'OBS stopped', primary: { label: 'Open OBS', act: 'openObs' }, note: undefined },
  ],
  [
    'only the link to OBS is gone',
    { phase: 'live', obs: obs({ connected: false, elsewhere: '192.168.1.20:4455' }), isLinkLost: true },
    {
      sub: 'Lost the link to OBS, your stream may go on.',
      note: 'End the stream in OBS',
    },
  ],
  [
    'the PC has no network, and the other one streams on',
    { online: false, obs: sending({ elsewhere: '192.168.1.20:4455' }) },
    { pill: "You're offline", sub: 'Your stream may go on. Chat comes back by itself.' },
  ],
  [
    'OBS is open again, and sends nothing',
    { phase: 'ended', obs: obs(), isObsLost: true, onAir: [twitch] },
    { pill: 'OBS stopped', primary: { label: 'Go live again', act: 'start', disabled: false } },
  ],
  [
    'OBS lost its connection',
    { obs: sending({ state: 'reconnecting' }), onAir: [twitch] },
    { pill: 'Your stream dropped' },
  ],
  ['frames are lost', { obs: sending({ droppedPct: 5 }) }, { pill: 'Internet unsteady' }],
  [
    'frames are lost, and YouTube waits',
    {
      ...relay({ destinations: live, youtubeLive: { waiting: [{ id: 'b1' }] } }, true),
      obs: sending({ droppedPct: 50 }),
    },
    { primary: { label: 'Go live on YouTube', act: 'youtube', id: 'b1' } },
  ],
])('viewers notice it when %s', (_, inputs, moment) => {
  // phase comes before the spread, so live is only the default: the held rows and the two with
  // phase ended bring their own. Those two count as on air through isObsLost, which is how they
  // reach onAirView at all.
  expect(look({ phase: 'live', ...inputs })).toMatchObject({ key: 'livetrouble', warn: true, ...moment });
});

// Both rows have an OBS that is connected and active, which would be enough for canEnd by itself.
// endsInCloud overrules it as soon as it isn't null: true offers the button, and false takes it
// away and leaves the note on where to end the stream.
test.each<[string, Partial<MomentInputs>, Partial<MomentView>]>([
  [
    "the cloud sends OBS's stream",
    { phase: 'live', ...relay({ destinations: live }, true), obs: sending(), endsInCloud: true },
    {
      secondary: { label: 'End stream', act: 'stop', confirm: 'Click again to end the stream' },
      note: undefined,
    },
  ],
  [
    'OBS streams by itself',
    { phase: 'live', obs: sending(), onAir: [twitch], endsInCloud: false },
    { secondary: undefined, note: 'End the stream in OBS' },
  ],
])("on the service's website, while %s", (_, inputs, moment) => {
  expect(look(inputs)).toMatchObject(moment);
});

test('whoever gets nothing of a stream that goes past Sendaro is named, with the reason', () => {
  const destinations = [to('Twitch', 'waiting'), to('Kick', 'waiting'), to('YouTube', 'waiting')];
  // Twitch is on air and the other two destinations wait, so each call must name Kick and YouTube,
  // whatever the reason. That is checked in here, and only the reason goes back to the caller.
  // Fields come last in the merge, status changes the relay alone.
  const told = (fields: Partial<MomentInputs>, status = {}) => {
    const past = relay({ destinations, where: 'pc', obsMode: 'main', ...status });
    const { key, sub, pill } = look({ phase: 'live', isPassedBy: true, onAir: [twitch], ...past, ...fields });
    expect([key, pill]).toEqual(['livetrouble', 'Not live on Kick and YouTube']);
    // Cuts off the sentence that is the same in each case. If its wording differs, replace finds
    // nothing and the full text comes back, so the comparison outside fails instead of passing by
    // chance.
    return sub!.replace("Sendaro doesn't get your stream, so Kick and YouTube aren't live. ", '');
  };
  const obsTo = (kind: 'service' | 'custom', name = '') => ({ obs: sending({ sendsTo: { kind, name } }) });
  const again = 'End the stream and go live again, and Sendaro gets it.';
  // The cases follow the order of the checks in whyPassedBy. The advice to go live again needs
  // both where 'pc' and obsMode 'main', so 'manual' loses it. The plugin case also sends to
  // Twitch, which shows that the plugin is asked about before the target. An idle OBS ends the
  // search sooner still: with Twitch among the destinations this is no other stream, so it has to
  // come from another program or PC.
  expect([
    told(obsTo('service', 'Twitch')),
    told(obsTo('custom'), { obsMode: 'manual' }),
    told(obsTo('service', 'Twitch'), { obsMode: 'plugin' }),
    told({ obs: obs() }),
  ]).toEqual([
    `OBS streams to Twitch itself. ${again}`,
    'OBS streams to another server.',
    'The Sendaro plugin in OBS sends no copy of it.',
    'It comes from another program or another PC.',
  ]);
  // Being out of reach is asked first, before the needs of the relay and before OBS, which is null
  // here.
  expect(told({ isOutOfReach: true })).toMatch(/^Your OBS is on another PC/);
  // Can't go through told, which insists on two missing platforms: with nothing on air, all three
  // lack the stream. In phase connecting, isPassedBy makes the stream refused, and that puts it on
  // air for the card instead of leaving it at Going live.
  const nowhere = { phase: 'connecting', isPassedBy: true, ...obsTo('custom') } as const;
  expect(look({ ...nowhere, ...relay({ destinations }) })).toMatchObject({
    title: 'Nobody sees your stream',
    pill: 'Not live on Twitch, Kick and YouTube',
  });
});

test("a phone's live on TikTok is no stream that Twitch should have, before OBS's own and after it", () => {
  // TikTok must not be among these. A destination whose platform is on air would make
  // isAnotherStream false, and the card would turn to livetrouble.
  const destinations = [to('Twitch', 'waiting'), to('YouTube', 'waiting')];
  const onAir = [{ key: 'tiktok', label: 'TikTok' } as const];
  // Only OBS differs between the calls, so the change of key comes from isObsIdle alone.
  const besides = (status: ObsView) =>
    look({ phase: 'live', isPassedBy: true, onAir, obs: status, ...relay({ destinations }) });
  // The card stays live rather than warning, and besides adds the pill and the button to it. Go
  // live is offered because OBS is connected and its state is idle.
  expect(besides(obs())).toMatchObject({
    key: 'live',
    sub: "On TikTok. Everyone's chat lands below.",
    pill: 'Not live on Twitch and YouTube',
    primary: { label: 'Go live', act: 'start' },
  });
  // A closed OBS is idle too: it isn't connected, but running is exactly false.
  expect(besides(obs({ connected: false, running: false })).key).toBe('live');
  // Once OBS is active, its stream is one that the waiting platforms should have, even if it goes
  // to TikTok as well.
  expect(besides(sending({ sendsTo: { kind: 'service', name: 'TikTok' } })).key).toBe('livetrouble');
});

test('a platform that OBS streams to itself is live like the others', () => {
  const destinations = [to('Twitch', 'by_obs'), to('Kick', 'live')];
  // as const keeps phase the literal 'live'; as a plain string it wouldn't fit the type of the
  // inputs. onAir stays empty, so nothing but the relay's states can name the two platforms.
  const inputs = { ...relay({ destinations }, true), phase: 'live', obs: sending() } as const;
  expect(look(inputs).sub).toBe("On Twitch and Kick. Everyone's chat lands below.");
});

test('nobody is offered to end a stream that comes from elsewhere', () => {
  // Both times OBS is connected and Kick is on air. Only active differs, and canEnd needs it when
  // the stream is neither held nor a video.
  const [elsewhere, own] = [obs(), sending()].map(status =>
    look({ phase: 'live', obs: status, onAir: [kick] }),
  );
  expect([elsewhere!.secondary, own!.secondary]).toEqual([
    undefined,
    expect.objectContaining({ act: 'stop' }),
  ]);
});

test('a private test is no stream, until a platform shows it', () => {
  // testHold makes a test only of a stream that is sent and that no platform shows beyond those in
  // direct. Private with nothing on air fulfils that, and isOnAir is then false by way of isTest.
  const inputs = { ...INPUTS, phase: 'private', ...relay({ testHold: true }, true), obs: sending() } as const;
  expect(streamMoment(inputs)).toMatchObject({ key: 'test', primary: { label: 'Go live', act: 'endTest' } });
  expect(isStreamOnAir(inputs)).toBe(false);
  // Twitch shows it and isn't in direct, so isSeen ends the test even though testHold is still
  // set.
  expect(isStreamOnAir({ ...inputs, phase: 'live', onAir: [twitch] })).toBe(true);
  // OBS streams there itself, and the others still wait.
  const direct = relay({ testHold: true, direct: ['twitch'] }, true);
  // The same Twitch, now listed in direct: OBS put it there, which proves nothing about the other
  // platforms, so the test goes on.
  expect(streamMoment({ ...inputs, phase: 'live', ...direct, onAir: [twitch] })).toMatchObject({
    key: 'test',
    sub: expect.stringMatching(/^Twitch viewers see/),
  });
  // The relay's own word of its end is on its way.
  expect(streamMoment({ ...inputs, ...relay({}, true) }).key).toBe('starting');
  // The phase is off here, so testHold alone makes no test card. The hold is only prepared, and
  // the ready card offers to cancel it.
  expect(look({ ...relay({ testHold: true }), obs: obs() })).toMatchObject({
    key: 'ready',
    secondary: { label: 'Cancel the test', act: 'cancelTest' },
  });
});

test('a stream that ended is told for half an hour, as whoever saw it knows it', () => {
  // 29 minutes lie within ENDED_SHOWN_FOR. 60.6 minutes are there for the rounding: they read 1h
  // 1m, where cutting off the rest would give a bare hour.
  const ended = { endedAt: NOW - 29 * MINUTE, endedMs: 60.6 * MINUTE };
  // Its own times span 30 minutes and take precedence over endedMs, hence "30m on Kick". That it
  // ended an hour ago doesn't hide the card, whose age is counted from the endedAt of the inputs.
  const lastReport = {
    startedAt: NOW - 90 * MINUTE,
    endedAt: NOW - 60 * MINUTE,
    platforms: [{ name: 'Kick' }],
    findings: [],
  };
  expect(look(ended).sub).toBe('Nice one. You streamed for 1h 1m.');
  expect(look({ ...ended, lastReport: lastReport as never }).sub).toBe('Nice one. 30m on Kick.');
  const lost = { ...lastReport, findings: [{ kind: 'obs_lost', text: 'OBS crashed.' }] };
  expect(look({ ...ended, lastReport: lost as never }).sub).toBe('OBS crashed.');
  // now is an OBS status here, no time. There is no report in these two, so the text comes from
  // brokeOff, and whether OBS is connected again decides between its two sentences; an obs_lost
  // finding would come before both.
  expect(
    [obs({ connected: false }), obs()].map(now => look({ ...ended, brokeOff: true, obs: now }).sub),
  ).toEqual([
    'OBS closed or crashed, so your stream ended.',
    "Your stream broke off, and OBS didn't bring it back.",
  ]);
  // Exactly 30 minutes is already too old, as the comparison with ENDED_SHOWN_FOR is a strict
  // less-than.
  expect(look({ ...ended, endedAt: NOW - 30 * MINUTE }).key).not.toBe('ended');
});

test('nothing opens an OBS on another PC from here', () => {
  const elsewhere = '192.168.1.20:4455';
  const away = { obs: obs({ connected: false, running: null, elsewhere }) };
  const held = { phase: 'held', ...relay({ destinations: live }), ...away } as const;
  const failed = { obs: obs({ failedAt: NOW, elsewhere }) };
  // Three ways to a card that offers Open OBS or Show OBS for a local program: OBS out of reach
  // before a stream, a held stream, and a start that failed. With elsewhere set, none of them has
  // a primary button.
  expect([away, held, failed].map(inputs => look(inputs).primary)).toEqual([undefined, undefined, undefined]);
  // Trying again is still offered, since that goes over the connection to OBS and opens no
  // program.
  expect(look(failed).secondary).toMatchObject({ label: 'Try again' });
});
