/*
 * Checks the guide's order of screens, the button that leads on from each, and where someone ends
 * up who asks for a later screen. Each case spreads its own fields over the shared `facts`, so a
 * row names only what differs.
 */
import { expect, test } from 'vitest';
import {
  type GuideFacts,
  onwardFrom,
  progressOf,
  type Road,
  reach,
  routeOf,
  type Screen,
} from './screens.ts';

/**
 * `mode` and `phoneApp` are empty objects because the guide only tests whether they are there.
 */
const facts: GuideFacts = {
  road: 'plugin',
  isUpdate: false,
  places: [{ enabled: true }],
  installState: '',
  signInState: '',
  mode: {},
  phoneApp: {},
  isConnected: false,
  outcome: '',
  isLive: false,
};

test.each<[Road, string]>([
  ['plugin', 'install signin'],
  ['paste', 'open paste'],
  ['here', 'mode obs'],
  ['app', 'form key'],
  ['phone', 'phoneApp phoneStream'],
])('on the road "%s", the stream is set up by %s', (road, screens) => {
  const route = routeOf({ ...facts, road });
  expect(route.join(' ')).toBe(`platforms source ${screens} test live`);
  // Step two holds the source screen, the two screens of the road and the test: four parts, with
  // source first and test last.
  const filled = (['source', 'test'] as const).map(id => progressOf(id, { ...facts, road }));
  expect(filled).toEqual([
    { part: 1, total: 4 },
    { part: 4, total: 4 },
  ]);
});

test.each<[Screen, Partial<GuideFacts>, string]>([
  ['platforms', { places: [] }, 'Not ready? Test privately first, ghost'],
  ['platforms', { places: [{ enabled: false }] }, 'Next, secondary'],
  ['install', { installState: 'missing' }, "I've installed it, secondary"],
  ['install', { installState: 'old' }, 'Skip for now, ghost'],
  ['signin', { signInState: 'other' }, 'Next anyway, secondary'],
  ['signin', {}, 'Next: test it, '],
  ['test', {}, 'Skip the test for now, ghost'],
  ['test', { outcome: 'fixes' }, 'Next: go live, secondary'],
  ['test', { isConnected: true }, 'Next: go live, '],
])('from %s, with %o, "%s" leads on', (screen, fields, expected) => {
  const { text, look } = onwardFrom(screen, { ...facts, ...fields })!;
  // Cutting the class prefix leaves nothing for the main button, which is why some expected texts
  // end in a comma and a space.
  expect(`${text}, ${look.replace(/^ui-btn-?/, '')}`).toBe(expected);
});

// A missing mode or road stops at the screen that asks for it. A screen outside the route falls
// back to "source", so "install" is reached on the road "here" only for an update.
test('whoever wants to the test without a choice that it needs is asked for that first', () => {
  const here: GuideFacts = { ...facts, road: 'here' };
  expect([
    reach('test', here),
    reach('test', { ...here, mode: null }),
    reach('test', { ...here, road: null }),
    reach('install', here),
    reach('install', { ...here, isUpdate: true }),
  ]).toEqual(['test', 'mode', 'source', 'source', 'install']);
});
