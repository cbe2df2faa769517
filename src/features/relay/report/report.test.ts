/*
 * Checks the sentences that a reader gets for platforms, events, findings and drops, and the
 * geometry of the chart. Expected texts are written out in full, so a change of wording or of the
 * order of checks fails here. One test switches the language, which is shared by the whole module,
 * and the others count on English.
 */
import { expect, test } from 'vitest';
import type { ReportPlatform } from '#shared/contract/relayReport.ts';
import { addMessages, setLanguage } from '../../../i18n/index.ts';
import { bandsOf, chartScales } from './chart.ts';
import { relayEventText } from './eventText.ts';
import { findingText } from './findingText.ts';
import { platformReportLine } from './platformLine.ts';
import { dropsText } from './ReportBody.tsx';
import type { Report } from './report.ts';

const MINUTE = 60_000;
/**
 * A platform that was live for 61 minutes without trouble. Each case names only the fields that
 * matter to it, and these win because they are spread last.
 */
const platform = (fields: Partial<ReportPlatform>): ReportPlatform => ({
  id: 'a',
  platform: 'twitch',
  name: 'Twitch',
  feed: 'main',
  color: '',
  liveMs: 61 * MINUTE,
  drops: 0,
  reconnects: 0,
  failed: false,
  stoppedByHand: false,
  mb: 0,
  lastError: '',
  ...fields,
});

// The cases pin the order of the checks as much as the words: the one with 3 drops and `failed`
// must be told as stopped, not as dropped.
test.each<[Partial<ReportPlatform>, string]>([
  [{}, 'Live with no drops.'],
  [{ drops: 2, reconnects: 2 }, 'Dropped 2 times, came back each time. Live for 1:01:00 of 2:00:00.'],
  [
    { drops: 1, lastError: 'No answer.' },
    'Dropped once. Live for 1:01:00 of 2:00:00. Last error: No answer.',
  ],
  [{ drops: 3, failed: true, lastError: 'Wrong key.' }, 'Stopped: Wrong key. Live for 1:01:00.'],
  [{ liveMs: 0, lastError: 'No answer.' }, 'Never live: No answer.'],
  [{ stoppedByHand: true }, 'Stopped by you after 1:01:00.'],
  [{ cut: 'hand' }, 'Live for 1:01:00 of 2:00:00.'],
  [{ cut: 'failed', lastError: 'Wrong key.' }, 'Live for 1:01:00 of 2:00:00. Last error: Wrong key.'],
  [{ behindMs: 80_000 }, 'Viewers had it late for 1:20.'],
])('a platform with %o: "%s"', (fields, text) => {
  // The stream lasted 120 minutes, which is where "of 2:00:00" comes from.
  expect(platformReportLine(platform(fields), 120 * MINUTE).text).toBe(text);
});

// The last case has a type that plain objects inherit. It must be treated as unknown and told by
// its detail.
test.each([
  [{ type: 'obs_back' }, 'ok: Your phone app came back'],
  [{ type: 'obs_back', ms: 75_000 }, 'ok: Your phone app came back after 1:15'],
  [
    { type: 'obs_dropped', viewers: 12 },
    'bad: Your phone app stopped sending: the BRB screen came on (12 watching)',
  ],
  [{ type: 'obs_dropped', noClip: true }, 'bad: Your phone app stopped sending'],
  [
    { type: 'closed', how: 'silent', silentMs: 9000 },
    'bad: Nothing came from your phone app any more, so its connection was closed (nothing for 0:09)',
  ],
  [{ type: 'link', what: 'timed_out', network: '5G' }, "bad: One of your phone's connections timed out (5G)"],
  [{ type: 'constructor', detail: 'A note.' }, 'info: A note.'],
])('%o is told as "%s"', (event, told) => {
  // The name is given in small letters, so the cases show both spellings: "Your phone app came
  // back", but "Nothing came from your phone app".
  const { tone, text } = relayEventText({ at: 1, ...event }, 'your phone app');
  expect(`${tone}: ${text}`).toBe(told);
});

test('a slow stream keeps room above it, and a band lies before its sample', () => {
  // Three samples, 10 seconds apart, and only the middle one is marked as frozen. Their rate of
  // 300 lies below the least top of 1000, which gives the grid 0, 500 and 1000 instead of one that
  // ends at 300.
  const samples = [0, 10, 20].map(t => ({ t, in: 300, out: {}, f: t === 10 ? 'z' : undefined }));
  const scales = chartScales(samples);
  expect(scales.grid).toEqual([0, 500, 1000]);
  // A sample stands for the 10 seconds before it, so the band of the one at 10 begins at 0. In the
  // picture that is from 104 to 368, half of the plot.
  const [band, ...others] = bandsOf(samples, scales, 10_000);
  expect(others).toEqual([]);
  expect([band!.from, band!.from + band!.width]).toEqual([scales.x(0), scales.x(10)]);
  // 15 is as far from 10 as from 20, and the earlier sample has to win.
  expect(scales.nearest(scales.x(15)).t).toBe(10);
});

test('what this PC’s relay found is read in the reader’s language, and what another one wrote as it is kept', () => {
  // Just enough German for one finding. The keys must match the English templates letter by
  // letter, or the text would stay English.
  addMessages('de', {
    twice: '2-mal',
    '{who} stopped sending {often}, and your BRB screen covered {time}.': '{who}: {often}, {time} BRB.',
  });
  const ingest = { via: 'obs', protocol: '', app: '', device: '', networks: [], linksMax: 0, latencyMs: 0 };
  // The finding 'kept_out' makes the drop count as explained, which goes into the wording. There
  // is no `dropped` here, so `sender` names who broke off.
  const report = {
    startedAt: 0,
    endedAt: 1,
    obsDrops: 2,
    heldMs: 3 * MINUTE,
    source: 'obs',
    videos: [],
    sender: 'OBS',
    ingest,
    platforms: [platform({ drops: 1 })],
    viewers: null,
    findings: [{ tone: 'bad', kind: 'kept_out', text: 'Stell es zurück.' } as const],
  };
  const dropped = (text: string) => findingText(report, { tone: 'bad', kind: 'obs_dropped', text });
  setLanguage('de');
  // This is exactly what the English wording gives for 2 drops and 3 minutes held, so it is
  // recognised and told again in German.
  expect(dropped('OBS stopped sending twice, and your BRB screen covered 3 minutes.')).toBe(
    'OBS: 2-mal, 3 Minuten BRB.',
  );
  // The report is the same but the sentence differs, so it can't be rebuilt and comes back
  // unchanged.
  expect(dropped('OBS lost its connection twice.')).toBe('OBS lost its connection twice.');
  const text = 'Twitch dropped once.';
  expect(findingText(report, { tone: 'warn', kind: 'platform_drops', text })).toBe(text);
  // Puts the language back, because the next test expects an English sentence.
  setLanguage('en');
});

test('blames OBS, which took over from a video, for its own drops', () => {
  // Only the fields that the sentence needs, hence the cast. `dropped` has to win over `sender`,
  // or the video would be blamed.
  const report = { obsDrops: 2, sender: 'the video', dropped: 'OBS' } as Report;
  expect(dropsText(report)).toBe('OBS dropped 2 times');
});
