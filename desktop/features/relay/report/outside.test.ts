/*
 * Plays made-up streams into a report and checks the texts, events and figures that come out.
 * Besides statuses through update(), these tests use what others tell: sender(), log() and
 * viewers(). sends() builds a status of a running stream, and OVER, which has no feeds, ends it,
 * so that update() returns the finished report, or null for one of 30 seconds. Each call is given
 * its time in milliseconds, so the calls must stand in the order of their times.
 */
import { expect, test } from 'vitest';
import { createReport, type ReportedStatus, shortLine } from './index.ts';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const LIVE = { since: 1, online: true, kbps: 6000, holdingSince: 0 };
const twitch = { id: 'd', platform: 'twitch', name: '', feed: 'main', state: 'live', bytes: 0 };
/**
 * `main` changes single fields of the feed, while `more` is spread last and replaces whole keys
 * such as destinations.
 */
const sends = (main: object, more: object = {}) =>
  ({ feeds: { main: { ...LIVE, ...main } }, destinations: [twitch], ...more }) as ReportedStatus;
const OVER: ReportedStatus = { feeds: {}, destinations: [] };

test('a phone’s drop is explained by what happened around it', () => {
  const report = createReport();
  report.sender({ via: 'phone', app: 'Moblin', protocol: 'srtla', networks: ['Telekom', 'Wi-Fi'] }, 0);
  report.log({ type: 'format', size: '' }, 0);
  // Refused, as a drop isn't among the events that outsiders may tell of. The single obs_dropped
  // expected below comes from the status at two minutes.
  report.log({ type: 'obs_dropped' }, 0);
  // A loss of 7% is above the limit of 5, but this sample lies 60 s before the drop, and only the
  // last 40 s count.
  report.update(sends({ signal: { links: 2, latencyMs: 1000, protocol: 'srtla', lossPct: 7 } }), MINUTE);
  // The negative count is left out, so 12 people remain and not 11.
  report.viewers({ d: 12, other: -1 }, MINUTE);
  report.log({ type: 'dash_shown', device: 'tablet' }, 2 * MINUTE - 10 * SECOND);
  report.update(sends({ online: false, holdingSince: 5 }), 2 * MINUTE);
  expect(report.trouble(2 * MINUTE)).toEqual({
    drops: 1,
    lastDropAt: 2 * MINUTE,
    upload: false,
    platforms: [],
  });
  const { findings, health, ingest } = report.update(OVER, 3 * MINUTE)!;
  expect(findings[0]!.text).toMatch(
    /^Moblin stopped sending once, and your BRB screen covered 1 minute\. 12 people were watching when it went\. It was sending over Telekom and Wi-Fi\. It stopped within seconds of the Sendaro dashboard coming on screen on your tablet\./,
  );
  expect(findings[0]!.text).toContain("The last time it didn't come back");
  expect(health.events.map(({ type }) => type)).toEqual(['came_in', 'format', 'dash_shown', 'obs_dropped']);
  expect([health.samples[0], ingest.linksMax]).toMatchObject([{ ls: 7, lk: 2, lat: 1000 }, 2]);
});

test('in the cloud, a drop of OBS is the streamer’s line, and that of a platform is not', () => {
  const report = createReport();
  report.sender({ via: 'obs', protocol: 'rtmps' }, 0);
  // The state is set on a copy of the same destination: its id has to stay, or each status would
  // begin another platform.
  const say = (state: string, at: number) =>
    report.update(sends({}, { destinations: [{ ...twitch, state }] }), at);
  for (let drop = 0; drop < 3; drop++) {
    say('live', drop * MINUTE);
    say('reconnecting', drop * MINUTE + 10 * SECOND);
  }
  expect(report.current()!.findings[0]!.text).toContain('on the way to Twitch, not at your end');
  report.update(sends({ online: false, holdingSince: 5 }), 4 * MINUTE);
  report.update(sends({}), 5 * MINUTE);
  expect(report.update(OVER, 6 * MINUTE)!.findings[0]!.text).toMatch(
    /^OBS lost its connection once, and your BRB screen covered 1 minute\. That's usually the internet/,
  );
});

test('OBS’s own figures tell whether the PC or the line was too slow', () => {
  const report = createReport();
  // OBS counts upwards from its start, so a sample's share comes from the difference to the sample
  // before.
  const counters = (lagged: number, dropped: number, total: number) => ({
    pc: {
      render: { lagged, total },
      encode: { skipped: 0, total },
      net: { dropped, total },
      cpu: 41.6,
    },
  });
  report.update(sends({ frozenSince: 9 }, counters(0, 0, 600)), MINUTE);
  // 60 more frames lagged out of 1200 - 600 = 600, which is 10%. The next step loses 90 of 600 on
  // the network, 15%, and no further frame in rendering.
  report.update(sends({}, counters(60, 0, 1200)), 80 * SECOND);
  report.update(sends({}, counters(60, 90, 1800)), 100 * SECOND);
  // OBS has begun a new stream.
  report.update(sends({}, counters(0, 0, 100)), 2 * MINUTE);
  const { health, findings } = report.update(OVER, 3 * MINUTE)!;
  expect(health.samples.flatMap(({ pr, pn }) => (pr === undefined ? [] : [[pr, pn]]))).toEqual([
    [10, 0],
    [0, 15],
  ]);
  // The picture counts as frozen from 60 s to 80 s, the time between the status that said so and
  // the next.
  expect([health.frozenMs, health.pc]).toMatchObject([20 * SECOND, { renderPct: 10, netPct: 15, cpu: 42 }]);
  expect(findings.map(({ kind, tone }) => `${tone} ${kind}`)).toEqual([
    'bad frozen',
    'bad pc_behind',
    'bad upload_behind',
  ]);
});

test('a stream without an end gets a report a day, and one that was saved goes on', () => {
  const report = createReport();
  report.update(sends({}, { videoName: 'One' }), 0);
  report.update(sends({}, { videoName: 'Two' }), MINUTE);
  expect(report.split(MINUTE)).toMatchObject({ endedAt: MINUTE, platforms: [{ liveMs: MINUTE }] });
  const later = createReport(report.saved());
  // The platform was live when the report was split, so the two minutes up to this status count
  // for it, even across saving.
  later.update(sends({}), 3 * MINUTE);
  expect(later.current()).toMatchObject({
    startedAt: MINUTE,
    videos: ['Two'],
    platforms: [{ liveMs: 2 * MINUTE }],
  });
});

test('what was no stream is one line in the log, without a stream key', () => {
  const report = createReport();
  const error = { kind: 'error', message: 'rtmps://a.example/app/hush-hush: refused' };
  const refused = { ...sends({}), destinations: [{ ...twitch, state: 'failed', error }] } as ReportedStatus;
  report.update(refused, 0);
  expect(report.update(OVER, 30 * SECOND)).toBeNull();
  expect(shortLine(report.takeShort())).toBe(
    'short stream (under a minute): 30 s, twitch failed (rtmps://a.example/app… refused)',
  );
  // Taking the short stream also clears it, so it is told once.
  expect(report.takeShort()).toBeNull();
});
