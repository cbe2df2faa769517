/*
 * Runs the app rules against a test service, so that the request, the matching by version and the
 * pausing are checked together. Each test gets a fresh service, sets the list it answers with,
 * calls refresh and reads the outcome from snapshot, paused and heard. The live flag plays the
 * stream: it is read anew at each refresh or settle, so a test can start or end a stream between
 * two calls.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Sendaro, startSendaro } from '../../test/services/sendaro.ts';
import { createSendaroService } from '../connectors/sendaroService.ts';
import { createAppRules } from './appRules.ts';

let sendaro: Sendaro;
let live = false;
const heard: string[] = [];

const open = (version = '1.4.0-beta') =>
  createAppRules({
    service: createSendaroService({ addresses: { sendaro: sendaro.address }, account: () => null }),
    version,
    pc: () => '0123456789abcdef',
    isLive: () => live,
    knows: name => name === 'kick' || name === 'youtube',
    // One entry for each change of the paused names; an empty entry means that nothing is paused
    // any more.
    onChange: ({ paused }) => heard.push(paused.map(rule => rule.pause).join()),
  });

beforeEach(async () => {
  sendaro = await startSendaro();
  live = false;
  heard.length = 0;
});
afterEach(async () => {
  await sendaro.stop();
});

test('while live a new pause waits and an old one is lifted at once', async () => {
  const rules = open();
  sendaro.state.rules = [{ pause: 'youtube', below: '1.5', why: 'Old' }];
  expect(await rules.refresh()).toEqual({ ok: true });
  live = true;
  sendaro.state.rules = [
    { pause: 'kick', below: '2' },
    { pause: 'youtube', below: 1.5, why: { en: 'New' } },
  ];
  // The youtube rule is active already, so it takes its new reason even while live, and its
  // numeric 1.5 becomes text. Kick is new and has to wait.
  await rules.refresh();
  expect(rules.snapshot()).toEqual({
    paused: [{ pause: 'youtube', below: '1.5', why: { en: 'New' }, known: true }],
    waiting: [{ pause: 'kick', below: '2', why: '', known: true }],
  });
  sendaro.state.rules = [{ pause: 'kick', below: '2' }];
  await rules.refresh();
  expect([rules.paused('youtube'), rules.paused('kick')]).toEqual([null, null]);
  live = false;
  expect(rules.settle()).toBe(true);
  expect(rules.paused('kick')).toMatchObject({ below: '2' });
  // The second refresh left no entry: only the reason changed, and settle compares names alone.
  expect(heard).toEqual(['youtube', '', 'kick']);
});

test('only rules for this version count, the first of each name', async () => {
  const rules = open();
  sendaro.state.rules = [
    null,
    { pause: 'kick', below: '1.4.0' },
    { pause: 5, below: '9' },
    { pause: 'app', below: '1.4.1' },
    { pause: 'app', below: '9' },
    { pause: 'vimeo', below: '9' },
  ];
  await rules.refresh();
  // Kick's own rule drops out because 1.4.0 doesn't count as newer than 1.4.0-beta. The app rule,
  // below 1.4.1, then answers for each name that knows accepts.
  expect(rules.paused('kick')).toMatchObject({ pause: 'app', below: '1.4.1' });
  expect(rules.paused('constructor')).toBeNull();
  expect(rules.snapshot().paused.map(rule => [rule.pause, rule.known])).toEqual([
    ['app', true],
    ['vimeo', false],
  ]);
  expect(Object.fromEntries(sendaro.requests[0]!.query)).toMatchObject({
    v: '1.4.0-beta',
    pc: '0123456789abcdef',
  });
});

test('a service that fails changes nothing', async () => {
  const rules = open('0.0.9');
  sendaro.state.rules = [{ pause: 'kick', below: '0.1' }];
  await rules.refresh();
  sendaro.trouble('/api/app-rules', { status: 503 });
  expect(await rules.refresh()).toEqual({ ok: false, error: 'HTTP 503' });
  sendaro.trouble('/api/app-rules', null);
  sendaro.answer('GET /api/app-rules', () => ({ body: '<html>' }));
  expect(await rules.refresh()).toEqual({ ok: false, error: 'no rules list' });
  // The list in force is replaced only after both checks pass, so neither failure lifts the pause.
  expect(rules.paused('kick')).not.toBeNull();
});
