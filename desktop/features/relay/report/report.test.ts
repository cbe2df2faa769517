/*
 * Checks the report against whole streams told as a series of statuses. stream() serves the tests
 * with one main feed: it tells each status, moves its own clock on, and ends the stream. Where a
 * test needs several canvases, a sender's trouble or a return after the end, it calls update()
 * itself with explicit times. The expected durations follow from one rule: the time between two
 * statuses belongs to the earlier one.
 */
import { expect, test } from 'vitest';
import type { PusherErrorKind } from '#shared/contract/relay.ts';
import { ENGLISH } from '#shared/relay/dropWords.ts';
import { createReport, type ReportedStatus, summary } from './index.ts';
import type { ReportedDestination } from './recording.ts';

const MINUTE = 60_000;
type Told = Partial<ReportedDestination>;
/**
 * Every field may be left out; whoever builds the status fills the gaps with those of a feed that
 * doesn't send.
 */
type Feed = Partial<NonNullable<ReportedStatus['feeds']['main']>>;

const LIVE: Feed = { since: 1, online: true, kbps: 6000 };
/**
 * Not online, as the missing field becomes false. The 5 only has to differ from 0: held time is
 * counted from the status that first shows the hold, not from this number.
 */
const HELD: Feed = { since: 1, holdingSince: 5 };
const error = (message: string, kind: PusherErrorKind = 'dropped') => ({ kind, message });

/** Tells of a stream, one status after the other: how many milliseconds each one lasts, and what it says. */
function stream(...statuses: [lasts: number, feed: Feed, ...destinations: Told[]][]) {
  const report = createReport();
  // Well above 0, so that the test which sets the clock back by three minutes still has positive
  // times, even for the start that moves along.
  let at = 1_000_000;
  // Ids come from the position, so a platform must keep its place in every status of a stream. The
  // first is Twitch, any other Rumble.
  const tell = (feed: Feed, destinations: Told[]) =>
    report.update(
      {
        feeds: { main: { since: 0, online: false, kbps: 0, holdingSince: 0, ...feed } },
        destinations: destinations.map((one, index) => ({
          id: `d${index}`,
          platform: index ? 'rumble' : 'twitch',
          name: '',
          feed: 'main',
          state: 'live',
          ...one,
        })) as ReportedDestination[],
      },
      at,
    );
  let last: Told[] = [];
  for (const [lasts, feed, ...destinations] of statuses) {
    // While the stream runs, update() must return nothing. The clock moves only after the call,
    // which makes `lasts` the length of the status just told.
    expect(tell(feed, destinations)).toBeNull();
    at += lasts;
    last = destinations;
  }
  // Ends the stream with a feed that is gone. The waiting state adds no drop or failure to a
  // platform, but the time since the last status is still credited to the state it had.
  return tell(
    {},
    last.map(one => ({ ...one, state: 'waiting' })),
  );
}

test('time counts for the state before, and every connection begins its bytes anew', () => {
  // Live from 10 s to 70 s and from 90 s to 150 s, which makes two minutes. The first refusal is
  // forgotten once the platform goes live, as it had not dropped before.
  const report = stream(
    [10_000, LIVE, { state: 'connecting', error: error('Turned away.') }],
    [MINUTE, LIVE, { bytes: 5_000_000, routeMs: 40 }],
    [20_000, LIVE, { state: 'reconnecting', bytes: 6_000_000, error: error('Closed.') }],
    [MINUTE, LIVE, { bytes: 200_000, routeMs: 90 }],
    [30_000, LIVE, { state: 'failed', error: error('Gave up.') }],
  )!;
  // 6,000,000 bytes on the first connection and 200,000 on the second. A count lower than the last
  // one means a new connection, so it is added whole instead of as a difference.
  expect(report.platforms).toMatchObject([
    { name: 'Twitch', liveMs: 2 * MINUTE, drops: 1, reconnects: 1, failed: true, mb: 6.2 },
  ]);
  // routeMs keeps the first value seen, routeMsMax the highest.
  expect(report.platforms[0]).toMatchObject({ lastError: 'Gave up.', routeMs: 40, routeMsMax: 90 });
  expect(report.health.events.map(({ type }) => type)).toEqual([
    'platform_dropped',
    'platform_back',
    'platform_failed',
  ]);
  expect(summary(report, ENGLISH)).toBe('Stream report: Twitch: stopped.');
});

test('OBS that breaks off drops the stream, not the platforms', () => {
  // With the kind input_ended, reconnecting is read as idle. Under another kind, the same state
  // would count as a drop of the platform.
  const ended: Told = { state: 'reconnecting', error: error('Lost the stream.', 'input_ended') };
  const report = stream([MINUTE, LIVE, {}], [90_000, HELD, ended], [MINUTE, LIVE, {}], [MINUTE, HELD, {}])!;
  // Held for 90 s and again for 60 s. The second hold lasts to the end, so there are two drops but
  // one return.
  expect(report).toMatchObject({ obsDrops: 2, heldMs: 150_000, sender: 'OBS' });
  expect(report.platforms[0]).toMatchObject({ drops: 0, lastError: '' });
  const back = report.health.events.filter(({ type }) => type === 'obs_back');
  expect(back).toMatchObject([{ ms: 90_000 }]);
  expect(report.findings).toMatchObject([
    {
      tone: 'bad',
      text: expect.stringMatching(
        /^OBS stopped sending twice, and your BRB screen covered 3 minutes\. .+ that wasn't your internet/,
      ),
    },
  ]);
  expect(summary(report, ENGLISH)).toBe('Stream report: OBS dropped.');
});

test('a clock that is put right in mid-stream makes it no shorter', () => {
  // The third status comes at 2 minutes after one at 5, a step back of 3. The start and the noted
  // drop move back by those 3 minutes, so the end at 4 minutes makes a stream of 7, and the drop
  // stays 5 minutes after the start.
  const report = stream(
    [5 * MINUTE, LIVE, {}],
    [-3 * MINUTE, HELD, {}],
    [MINUTE, HELD, {}],
    [MINUTE, LIVE, {}],
  )!;
  const { startedAt, endedAt, health, platforms } = report;
  expect([endedAt - startedAt, platforms[0]!.liveMs]).toEqual([7 * MINUTE, 7 * MINUTE]);
  expect(health.events.map(({ at, ms }) => [at - startedAt, ms])).toEqual([
    [5 * MINUTE, undefined],
    [6 * MINUTE, MINUTE],
  ]);
});

/** Two canvases of one program, each by when its hold began; 0 while it sends, and null once its hold ran out. */
function canvases() {
  const report = createReport();
  // Null gives a feed that neither sends nor is held, with `since` at 0.
  const feed = (heldSince: number | null) => ({
    since: heldSince === null ? 0 : 1,
    online: heldSince === 0,
    kbps: 0,
    holdingSince: heldSince ?? 0,
  });
  function tell(at: number, main: number, vertical: number | null) {
    report.update({ feeds: { main: feed(main), vertical: feed(vertical) }, destinations: [] }, at);
  }
  return { report, tell };
}

test('a program that breaks off has dropped once, however many canvases it sends', () => {
  const { report, tell } = canvases();
  tell(0, 0, 0);
  tell(60_000, 5, 0);
  // The second canvas goes while the first is held, which belongs to the same drop.
  tell(61_000, 5, 6);
  // The main canvas is back, but the vertical one is still held, so the return isn't told yet. It
  // comes with the next status, and the hold runs from 60 s to 91 s.
  tell(90_000, 0, 6);
  tell(91_000, 0, 0);
  expect(report.current()).toMatchObject({ obsDrops: 1, heldMs: 31_000 });
  expect(report.current()!.health.events.map(({ type }) => type)).toEqual(['obs_dropped', 'obs_back']);
});

test('a canvas whose hold ran out beside the other one hides no return', () => {
  const alone = canvases();
  alone.tell(0, 0, 0);
  alone.tell(60_000, 0, 5);
  // The hold ends without a return. The canvas is still remembered as held, so its return at 600 s
  // is told with the whole 540 s since the drop.
  alone.tell(360_000, 0, null);
  alone.tell(600_000, 0, 0);
  const both = canvases();
  both.tell(0, 0, 0);
  both.tell(60_000, 5, 5);
  both.tell(90_000, 0, 5);
  // Nothing is held any more, so the return of the main canvas, which had waited for the vertical
  // one, is told now with its own time of 90 s. The vertical one's late return at 600 s adds no
  // event.
  both.tell(360_000, 0, null);
  both.tell(600_000, 0, 0);
  const turns = ({ report }: typeof alone) => report.current()!.health.events;
  expect(turns(alone)).toMatchObject([
    { type: 'obs_dropped' },
    { type: 'obs_back', at: 600_000, ms: 540_000 },
  ]);
  expect(turns(both)).toMatchObject([{ type: 'obs_dropped' }, { type: 'obs_back', at: 90_000, ms: 30_000 }]);
});

test('a stream that comes back after its BRB screen has broken off once', () => {
  // With a callback that answers true, a status after the end carries the finished stream on,
  // which is why startedAt is still 0 at the end.
  const report = createReport(null, () => true);
  const destinations = [{ id: 'd', platform: 'twitch', name: '', feed: 'main', state: 'live' } as const];
  const tell = (at: number, feed: Feed | null, obs_lost = '') => {
    const main = { since: 0, online: false, kbps: 0, holdingSince: 0, ...feed };
    return report.update({ feeds: feed ? { main } : {}, destinations, senderTrouble: { obs_lost } }, at);
  };
  tell(0, LIVE);
  tell(MINUTE, HELD);
  // The stream ends here for now, and the words on the lost OBS lead its findings. They are gone
  // from the later report, because OBS came back.
  expect(tell(2 * MINUTE, null, 'OBS closed, so your stream ended.')!.findings[0]!.kind).toBe('obs_lost');
  tell(3 * MINUTE, LIVE);
  const whole = tell(5 * MINUTE, null)!;
  // On the BRB screen from minute 1 to 2 and without any picture from 2 to 3. Both belong to one
  // break, so obsDrops stays at 1.
  expect(whole).toMatchObject({ startedAt: 0, obsDrops: 1, heldMs: MINUTE, goneMs: MINUTE });
  expect(whole.findings.map(({ kind }) => kind)).toEqual(['obs_dropped']);
});

test('a streamer who stops OBS and starts it again has dropped nothing', () => {
  const report = createReport(null, () => true);
  const destinations = [{ id: 'd', platform: 'twitch', name: '', feed: 'main', state: 'live' } as const];
  const tell = (at: number, feeds: ReportedStatus['feeds'], isEndTold = false) =>
    report.update({ feeds, destinations, isEndTold }, at);
  const main = { since: 0, online: false, kbps: 0, holdingSince: 0, ...LIVE };
  tell(0, { main });
  // The end was told, so the minute until the next status is neither a drop nor time gone.
  tell(MINUTE, {}, true);
  tell(2 * MINUTE, { main });
  expect(tell(4 * MINUTE, {})).toMatchObject({ startedAt: 0, obsDrops: 0, findings: [] });
  // This one broke off.
  tell(5 * MINUTE, { main });
  // The break at 4 minutes was not told as an end. It counts as a drop once the stream is back at
  // 5, with the minute between as goneMs.
  expect(tell(6 * MINUTE, {})).toMatchObject({ obsDrops: 1, goneMs: MINUTE });
  // And this one was ended on the BRB screen.
  tell(7 * MINUTE, { main });
  tell(8 * MINUTE, { main: { ...main, ...HELD, online: false } });
  tell(9 * MINUTE, {}, true);
  tell(10 * MINUTE, { main });
  // Drops at 4, 6 and 8 minutes. Gone from 4 to 5 and from 6 to 7; the pause from 9 to 10 doesn't
  // count, since the streamer had ended the stream.
  expect(report.current()).toMatchObject({ obsDrops: 3, goneMs: 2 * MINUTE });
  expect(report.current()!.health.events.at(-1)!.type).toBe('obs_back');
});

test('a relay that was gone in mid-stream is no drop of OBS', () => {
  const report = createReport(null, () => true);
  const main = { since: 0, online: false, kbps: 0, holdingSince: 0, ...LIVE };
  const tell = (at: number, feeds: ReportedStatus['feeds'], relay_lost = '') => {
    const destination = { id: 'd', platform: 'twitch', name: '', feed: 'main', state: 'live' } as const;
    return report.update({ feeds, destinations: [destination], senderTrouble: { relay_lost } }, at);
  };
  tell(0, { main });
  // The trouble is told while the feed still looks live, and is cleared before the feed
  // disappears, all at the same time. The report has to remember it, or the empty feeds that
  // follow would pass for a drop of OBS.
  tell(2 * MINUTE, { main }, 'Sending stopped.');
  tell(2 * MINUTE, { main });
  tell(2 * MINUTE, {});
  tell(3 * MINUTE, { main });
  const { obsDrops, health, findings } = tell(5 * MINUTE, {})!;
  expect([obsDrops, health.events.map(({ type }) => type)]).toEqual([0, ['relay_dropped', 'relay_back']]);
  expect(findings.map(({ text }) => text)).toEqual(['Sending stopped.']);
});

test('a platform is reported as it stood at the end, with how it got there', () => {
  const refused: Told = { state: 'failed', error: error('It refuses the key.') };
  // The first platform is paused by hand, the second refused at first, and the third loses its
  // canvas for a while. All three are live in the end, so `cut` alone tells them apart.
  const report = stream(
    [MINUTE, LIVE, {}, refused, {}],
    [10_000, LIVE, { state: 'paused' }, { state: 'connecting' }, { state: 'waiting' }],
    [10_000, LIVE, { state: 'connecting' }, {}, { state: 'connecting' }],
    [10 * MINUTE, LIVE, {}, {}, {}],
  )!;
  expect(report.platforms).toMatchObject([
    { failed: false, stoppedByHand: false, cut: 'hand', drops: 0 },
    { failed: false, cut: 'failed', lastError: 'It refuses the key.' },
    { cut: 'sender', drops: 0 },
  ]);
  // The third platform has no event: it neither failed nor was stopped by hand, and coming out of
  // waiting is only kept as its cut.
  expect(report.health.events.map(({ type, name }) => `${name} ${type}`)).toEqual([
    'Rumble platform_failed',
    'Rumble platform_back',
    'Twitch platform_back',
  ]);
  // The second platform goes live at 70 s, and then has 10 s and 10 minutes until the end.
  expect(summary(report, ENGLISH)).toBe('Stream report: Rumble: live for 10:10.');
});

test('an upload that can’t carry the stream is named, and for how long viewers had it late', () => {
  // Twitch is behind from 60 s to 150 s, Rumble from 150 s to 210 s. What counts is how long the
  // statuses say so, not the 25,000 or 12,000 ms they name.
  const report = stream(
    [MINUTE, LIVE, {}, {}],
    [90_000, LIVE, { behindMs: 25_000 }, {}],
    [MINUTE, LIVE, {}, { behindMs: 12_000 }],
    [MINUTE, LIVE, {}, { state: 'reconnecting', error: error('Cut off.') }],
    [MINUTE, LIVE, {}, {}],
  )!;
  expect(report.platforms).toMatchObject([{ behindMs: 90_000 }, { behindMs: MINUTE, drops: 1 }]);
  // Rumble has no upload_ok: its delay ended because it dropped, not because it caught up.
  expect(report.health.events.map(({ type, name }) => `${name} ${type}`)).toEqual([
    'Twitch upload_behind',
    'Twitch upload_ok',
    'Rumble upload_behind',
    'Rumble platform_dropped',
    'Rumble platform_back',
  ]);
  expect(report.findings[0]).toMatchObject({
    tone: 'bad',
    kind: 'upload_behind',
    text: expect.stringContaining('on Twitch (2 minutes) and Rumble (1 minute).'),
  });
  expect(summary(report, ENGLISH)).toBe(
    'Stream report: your upload fell behind; Twitch: late for 1:30, Rumble: 1 drop.',
  );

  // Still behind when the stream ends, so the closing status adds the 90 s. The finding rounds
  // them to 2 minutes, while the summary gives 1:30.
  const inPart = stream([MINUTE, LIVE, {}, {}], [90_000, LIVE, { behindMs: 25_000 }, {}])!;
  expect(inPart.findings[0]!.text).toMatch(/on Twitch \(2 minutes\), and in time everywhere else\./);
  expect(summary(inPart, ENGLISH)).toBe('Stream report: Twitch: late for 1:30.');
});

test('a video that plays in OBS’s place is not what dropped', () => {
  const report = createReport();
  const feeds = { main: { since: 1, online: false, kbps: 0, holdingSince: 5 } };
  const destinations = [{ id: 'd', platform: 'twitch', name: '', feed: 'main', state: 'live' } as const];
  // Already held at the first status, which counts as a drop of OBS.
  report.update({ feeds, destinations, source: 'obs' }, 1);
  report.update({ feeds, destinations, source: 'video' }, 1000);
  const ended = report.update({ feeds: {}, destinations, source: 'video' }, 2 * MINUTE)!;
  // The sender is what played at the end, whereas the drop keeps the name of what broke off.
  expect([ended.sender, summary(ended, ENGLISH)]).toEqual(['the video', 'Stream report: OBS dropped.']);
  expect(ended.findings[0]!.text).toMatch(/^OBS stopped sending once/);
});

test.each([
  ['closes', { obs_lost: 'OBS is gone.' }, 'Stream report: OBS closed or crashed.'],
  ['breaks off and comes back', {}, 'Stream report: OBS dropped.'],
])('an OBS that %s after a video is not called by that one’s name', (_, senderTrouble, told) => {
  const report = createReport(null, () => true);
  const feeds = { main: { since: 1, online: true, kbps: 6000, holdingSince: 0 } };
  const destinations = [{ id: 'd', platform: 'twitch', name: '', feed: 'main', state: 'live' } as const];
  report.update({ feeds, destinations, source: 'video' }, 0);
  report.update({ feeds, destinations, source: 'obs' }, MINUTE);
  let ended = report.update({ feeds: {}, destinations, source: 'obs', senderTrouble }, 2 * MINUTE)!;
  // Only the second case comes back. Its end is told, so the one drop before it is what the
  // summary names.
  if (!('obs_lost' in senderTrouble)) {
    report.update({ feeds, destinations, source: 'obs' }, 3 * MINUTE);
    ended = report.update({ feeds: {}, destinations, source: 'obs', isEndTold: true }, 4 * MINUTE)!;
  }
  expect(summary(ended, ENGLISH)).toBe(told);
});

test('another streaming program than OBS is called by its name', () => {
  const report = createReport();
  const feeds = { main: { since: 1, online: true, kbps: 6000, holdingSince: 0 } };
  // No time is passed, as only the sender's name is looked at.
  report.update({ feeds, destinations: [], source: 'obs', app: 'Streamlabs' });
  expect(report.current()!.sender).toBe('Streamlabs');
  // The program's name is still there, but a playing video goes before it.
  report.update({ feeds, destinations: [], source: 'video', app: 'Streamlabs' });
  expect(report.current()!.sender).toBe('the video');
});

test('what kept OBS out, or ended it, stands in the report in the words that the streamer was told', () => {
  const feed = (fields: Feed) => ({ main: { since: 1, online: false, kbps: 0, holdingSince: 0, ...fields } });
  const destinations = [{ id: 'd', platform: 'twitch', name: '', feed: 'main', state: 'live' } as const];
  const trouble = (kept_out: string, obs_lost = '') => ({
    destinations,
    senderTrouble: { kept_out, obs_lost },
  });
  const kept = createReport();
  kept.update({ feeds: feed(LIVE), destinations }, 0);
  kept.update({ feeds: feed(HELD), ...trouble('Set it back.') }, MINUTE);
  // This status no longer carries the trouble, yet its words must still be in the report.
  const report = kept.update({ feeds: feed({ since: 0 }), destinations }, 2 * MINUTE)!;
  expect(report.findings.map(({ text }) => text)).toEqual([
    'Set it back.',
    'OBS stopped sending once, and your BRB screen covered 1 minute.',
  ]);
  const lost = createReport();
  lost.update({ feeds: feed(LIVE), destinations }, 0);
  // The feed ends without a hold before it, so the stream is over at once and the finding is what
  // the streamer was told.
  const ended = lost.update({ feeds: feed({ since: 0 }), ...trouble('', 'OBS is gone.') }, MINUTE)!;
  expect([ended.findings[0]!.text, summary(ended, ENGLISH)]).toEqual([
    'OBS is gone.',
    'Stream report: OBS closed or crashed.',
  ]);
});

test('what is over within a minute, or went nowhere, is no stream', () => {
  expect(stream([59_000, LIVE, {}])).toBeNull();
  // A platform that needs setup is not taken into the report, and an hour without any platform
  // gives none.
  expect(stream([60 * MINUTE, LIVE, { state: 'needs_setup' }])).toBeNull();
  // Exactly one minute is long enough.
  expect(summary(stream([MINUTE, LIVE, {}, {}])!, ENGLISH)).toBe(
    'Stream report: no drops on any of your 2 platforms.',
  );
});

test('a platform that never took the stream is no success', () => {
  // It was never live before, so reconnecting counts as no drop; the summary goes by its missing
  // live time.
  const refused: Told = { state: 'reconnecting', error: error('No answer.') };
  const report = stream([MINUTE, LIVE, {}, refused])!;
  expect(summary(report, ENGLISH)).toBe('Stream report: Rumble: never live.');
});

test('a platform that keeps dropping is named, with what to do', () => {
  // For 30 s, the platform at `index` reconnects while the other one stays live.
  const drop = (index: number): [number, Feed, ...Told[]] => [
    30_000,
    LIVE,
    ...[0, 1].map(one => ({ state: one === index ? ('reconnecting' as const) : ('live' as const) })),
  ];
  const calm: [number, Feed, ...Told[]] = [30_000, LIVE, {}, {}];
  const shaky = [calm, drop(0), calm, drop(0), calm, drop(0), calm];
  // Three drops of Twitch with none of Rumble speak against the internet. With two of Rumble added
  // below, the advice turns to the streamer's own end.
  expect(stream(...shaky)!.findings[0]).toMatchObject({
    tone: 'warn',
    text: expect.stringContaining(
      "Twitch kept dropping (3 times this stream), so viewers there saw it cut out. Your other platforms held, so it most likely wasn't your internet.",
    ),
  });
  // Twice the internet was gone.
  expect(stream(...shaky, drop(1), calm, drop(1), calm)!.findings[0]!.text).toMatch(
    /^Twitch kept dropping .+ internet upload or Wi-Fi at your end/,
  );
  // Four drops of Rumble against three of Twitch: both are named, the one with more first.
  const both = stream(...shaky, drop(1), calm, drop(1), calm, drop(1), calm, drop(1), calm)!;
  expect(both.findings[0]!.text).toMatch(
    /^Your platforms kept dropping \(Rumble 4 times and Twitch 3 times\).+ internet upload or Wi-Fi at your end/,
  );
});

test('a long stream keeps its whole length in bounds', () => {
  const report = createReport();
  const feeds = { main: { since: 1, online: true, kbps: 6000, holdingSince: 0 } };
  // 4321 samples, one more than are kept. Every second one is then removed, which leaves 2161 at
  // twice the distance. The last has the even index 4320 and stays, so the samples still reach to
  // 43,200 s, or 12 hours.
  for (let looks = 0; looks <= 4320; looks++) report.update({ feeds, destinations: [] }, looks * 10_000);
  const { health } = report.current()!;
  expect([health.samples.length, health.sampleMs]).toEqual([2161, 20_000]);
  expect(health.samples.at(-1)!.t).toBe(43_200);
});
