/*
 * Sends spoiled lists through the sanitizers of the widget settings and checks what is left of
 * them. Each test mixes usable entries with ones that lack something, repeat an id or go past a
 * limit, and compares the result with the exact defaults and limits. The sanitizers may also
 * return undefined for a whole list, which is why results are read with "!" or "?.". The tests
 * share no state but the helper for long lists, so they can run in any order.
 */
import { expect, test } from 'vitest';
import { sanitizeTipRules } from './carrousel.ts';
import { sanitizeGoalItems } from './goals.ts';
import { sanitizeCustomLabels } from './labels.ts';
import { legacyWebhooks } from './legacyWebhooks.ts';
import { sanitizeSavedPolls } from './polls.ts';
import { preflight } from './preflight.ts';
import { sanitizeChatProfiles, sanitizeMusicProfiles } from './profiles.ts';
import { ttsmonster } from './speechServices.ts';
import { sanitizeStreamInfoPresets } from './streamInfo.ts';
import { sanitizeTimerItems } from './timers.ts';
import { wheel } from './wheel.ts';

/**
 * Passes the index, from 0, and not a value: many(3, String) gives "0", "1" and "2".
 */
const many = (count: number, item: (n: number) => unknown) =>
  Array.from({ length: count }, (_, n) => item(n));

// A poll needs two options that aren't blank. The first one has only "a" left, so it goes before
// the limit of 20 is counted.
test('saved polls: a spoiled one makes room for the next', () => {
  const poll = (n: number) => ({ question: `  ${n}`, options: ['a', ' b ', ''] });
  // 26 are sent: the spoiled one, then 25 good ones, of which the last five no longer fit.
  const kept = sanitizeSavedPolls([{ question: 'one', options: ['a', '', ' '] }, ...many(25, poll)]);
  expect(kept).toHaveLength(20);
  // The question "  0" is trimmed, " b " becomes "b", and the empty option disappears.
  expect(kept?.[0]).toEqual({ question: '0', options: ['a', 'b'] });
});

test('goals', () => {
  // The ids of the long run are numbers, and those goals are kept as well.
  const [goal, ...others] = sanitizeGoalItems([
    { id: 'a', target: 0, type: 'hugs', enabled: 0, completedAt: 'never' },
    { title: 'without an id' },
    ...many(60, n => ({ id: n + 1 })),
  ])!;
  // A value of the wrong kind gets its default and doesn't cost the goal its place: the 0 in
  // "enabled" is no boolean, so it turns into true, not false. A target of 0 is raised to 1.
  expect(goal).toMatchObject({ title: 'Goal', type: 'custom', target: 1, enabled: true, completedAt: null });
  expect(goal?.createdAt).toBeGreaterThan(0);
  // With the first goal that makes 49 of the 62 sent.
  expect(others).toHaveLength(48);
});

test('timers keep what a running countdown needs', () => {
  // The first timer has a value of the wrong kind beside a valid end time, the second asks for 40
  // days.
  const [timer, longest] = sanitizeTimerItems([
    {
      id: 'my timer!',
      durationSec: 'long',
      state: 'running',
      endsAt: 1.9e12,
      addTime: { sub: 100_000, raid: -3 },
    },
    { id: 'b', durationSec: 40 * 86_400 },
  ])!;
  // Characters that an id can't have are taken out, and the timer stays. The unreadable duration
  // falls back to 300 seconds, while the state and end time come through unchanged.
  expect(timer).toMatchObject({ id: 'mytimer', durationSec: 300, state: 'running', endsAt: 1.9e12 });
  // Added time is held between 0 and one day, 86,400 seconds.
  expect(timer?.addTime).toMatchObject({ enabled: false, sub: 86_400, raid: 0 });
  // 30 days is the longest: 40 days would be 3,456,000 seconds.
  expect(longest?.durationSec).toBe(2_592_000);
});

test('own labels have one plain id each', () => {
  const labels = [
    { id: 'C1', text: 'Hi' },
    { id: 'c1' },
    { id: 'c-2' },
    { id: 'c3', text: null, show: false },
  ];
  // Ids are compared in lower case, so "c1" repeats "C1" and the first one wins. Unlike a timer's
  // id, "c-2" isn't repaired: its label is dropped.
  expect(sanitizeCustomLabels(labels)).toEqual([
    { id: 'c1', text: 'Hi', show: true },
    { id: 'c3', text: '', show: false },
  ]);
});

test('stream info presets keep own titles only where a platform takes them', () => {
  const own = { title: 'Hi', category: '' };
  const overrides = { kick: own, twitch: { title: '', category: '' }, facebook: own };
  // 14 tags are sent, one of them empty. The preset has no name, so it gets the default one.
  const [preset] = sanitizeStreamInfoPresets([{ id: 'p', tags: ['a', '', ...many(12, String)], overrides }])!;
  expect(preset).toMatchObject({ name: 'Preset', overrides: { kick: own } });
  // toMatchObject overlooks extra keys, so the keys are compared on their own: Twitch's empty
  // texts and the title for Facebook must both be gone.
  expect(Object.keys(preset!.overrides)).toEqual(['kick']);
  expect(preset!.tags).toHaveLength(10);
});

test('wheel: an empty weight counts as 1, with 0 or less an entry never wins', () => {
  // The last entry has no label, which is the one thing that costs an entry its place.
  const items = [{ label: ' A ', weight: '' }, { label: 'B', weight: 0 }, { label: 'C', weight: -3 }, {}];
  expect(wheel({ items })?.items).toEqual([
    { label: 'A', weight: 1, color: '' },
    { label: 'B', weight: 0, color: '' },
    { label: 'C', weight: 0, color: '' },
  ]);
});

test('a tip rule stays at the place of its tip', () => {
  // Tips find their rules by index, so the null must stay. Dropping it would move each later rule
  // to the wrong tip.
  const rules = [null, { op: 'or', terms: [5, { type: 'live', arg: 'twitch' }] }, ...many(250, () => ({}))];
  const kept = sanitizeTipRules(rules)!;
  expect(kept).toHaveLength(200);
  // A term that can't be read becomes "always" and keeps its place too. An empty rule is filled up
  // to "and" without terms.
  expect(kept.slice(0, 3)).toEqual([
    null,
    {
      op: 'or',
      terms: [
        { type: 'always', arg: '' },
        { type: 'live', arg: 'twitch' },
      ],
      enabled: true,
    },
    { op: 'and', terms: [], enabled: true },
  ]);
});

test('a profile holds only what it changes, and shares nothing with the request', () => {
  const sent = [{ id: 'p1', overrides: { events: { follow: false }, fontSize: 20 } }, { id: 'p2' }];
  const [first, second] = sanitizeChatProfiles(sent)!;
  expect(first).toMatchObject({ name: 'p1', overrides: { fontSize: 20, events: { follow: false } } });
  // toBe compares identity: the events must be a copy, or a later change to the request would
  // reach into the profile.
  expect(first?.overrides.events).not.toBe(sent[0]?.overrides?.events);
  expect(second?.overrides).toEqual({});
  // Music profiles call it "label". toEqual also proves that the "name" sent isn't stored beside
  // it.
  expect(sanitizeMusicProfiles([{ id: 'm', name: 'Late', nowPlaying: { size: 2 } }])).toEqual([
    { id: 'm', label: 'Late', nowPlaying: { size: 2 } },
  ]);
});

test('character voices are there once each', () => {
  const voices = [
    { voiceId: ' a ', voiceName: 'A' },
    { voiceId: ' a ' },
    { voiceId: ' ' },
    'a',
    { voiceId: 'b' },
  ];
  // Ids are trimmed before they are compared, so the second " a " is a repeat, and the first one's
  // name stays. The blank id and the bare string are dropped.
  expect(ttsmonster({ multiVoiceVoices: voices })?.multiVoiceVoices).toEqual([
    { voiceId: 'a', voiceName: 'A' },
    { voiceId: 'b', voiceName: '' },
  ]);
});

test('a required program is named after its file, and gets an id that lasts', () => {
  const [app] = preflight({ requiredApps: [{ exe: ' game.exe ' }, { path: 'x' }, []] })!.requiredApps!;
  expect(app).toMatchObject({ name: 'game.exe', exe: 'game.exe', enabled: true });
  expect(app?.id).toMatch(/^app_[a-z0-9]{7}$/);
  // Sanitized again, the program must come back unchanged. A new id at each save would break
  // whatever refers to the old one.
  expect(preflight({ requiredApps: [app] })?.requiredApps).toEqual([app]);
});

test('older webhooks are called with GET or POST', () => {
  const actions = [{ id: 'a', method: 'post' }, { id: 'b', method: 'PUT' }, {}];
  // Lower case is accepted, any other method turns into GET, and the action without an id is
  // dropped.
  expect(legacyWebhooks({ actions })?.actions?.map(({ method }) => method)).toEqual(['POST', 'GET']);
});
