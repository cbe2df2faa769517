/*
 * Checks how templates are filled in from a message, the variables and the stream, using the real
 * expand, variables and stream tokens over one started app. Each test calls make for its own set
 * of these, but they share the app's store and the stream object above it. Some tests change that
 * object, so they depend on what earlier ones leave behind. The expected strings also pin down
 * escaping, missing values, the time limit after a stream and where a viewer's values are kept.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningActions, startActions } from '../../../test/actions.ts';
import { event, line } from '../../../test/hub.ts';
import { dueTo, type Stream } from '../../hub/index.ts';
import { normalize } from '../../platforms/index.ts';
import { createExpand, type Place } from './expand.ts';
import type { Happening } from './run.ts';
import { newRun } from './runner.ts';
import { createStreamTokens } from './streamTokens.ts';
import { createVariables } from './variables.ts';

let app: RunningActions;
beforeAll(() => {
  app = startActions();
});
afterAll(() => app.end());

/**
 * The empty artist shows that a known token without a value leaves nothing behind.
 */
const song = { track: 'Song', artist: '', url: '' };
const stream = { title: 'Old', category: 'Chess', startedAt: 0, endedAt: 0 } as Stream;
function make() {
  const variables = createVariables({ store: app.store, broadcast() {} });
  const streamTokens = createStreamTokens({
    store: app.store,
    // An endedAt of 0 means the stream is still running; any other value makes it the last one.
    stream: () => (stream.endedAt ? null : stream),
    lastStream: () => stream,
    ownName: platform => `me on ${platform}`,
    // Says not live on purpose: {live} must follow the running stream, and only the viewer count
    // comes from here.
    twitch: () => ({ live: false, viewerCount: 7 }),
  });
  const expand = createExpand({ variables, streamTokens, insertShown: () => value => value });
  const runFor = (message: Happening) =>
    newRun({ action: { id: 'a', name: 'Hug' }, triggerType: 'chat_command', message, song });
  return {
    variables,
    runFor,
    fill: (template: string, message: Happening = {}, place?: Place) =>
      expand(template, runFor(message), place),
  };
}

test('fills in what is known, and leaves what is no token', () => {
  const { fill, variables } = make();
  variables.set('x', 'secret');
  const said = line({ text: '!hug {var.x} now', user: 'a&b=c' });
  // What a viewer typed isn't filled in again: "{var.x}" in the chat line stays as it is, although
  // x holds "secret". A missing argument and unknown names give nothing.
  expect(fill('{ user }: {args}|{arg1}|{arg5}|{nobody}{constructor}', said)).toBe(
    'a&b=c: {var.x} now|{var.x}||',
  );
  expect(fill('{"a":1,"user":"{user}"}', line({ user: 'say "hi"' }), 'json')).toBe(
    '{"a":1,"user":"say \\"hi\\""}',
  );
  // The place decides the escaping: the same name is percent-encoded in a URL, while JSON escapes
  // its quotes and a regex its special characters.
  expect(fill('?u={user}', said, 'url')).toBe('?u=a%26b%3Dc');
  expect(fill('^{user}$', line({ user: 'a.*(b)' }), 'regex')).toBe('^a\\.\\*\\(b\\)$');
  // Braces around something that can't be a token, such as "{ 2 }", stay in the text.
  expect(fill('Game { 2 } {arg1}{var.none}', said, 'name')).toBe('Game { 2 } {var.x}');
  expect(fill('{var.x} {action.name} {trigger.type} {nowPlaying.track}{nowPlaying.artist}')).toBe(
    'secret Hug chat_command Song',
  );
  expect(fill('twitch.tv/{arg1}', line({ text: '!so @Coffee_Queen' }))).toBe('twitch.tv/Coffee_Queen');
  expect(fill('{channel}', line({ platform: 'youtube' }))).toBe('me on youtube');
  expect(fill('{random.0}')).toBe('1');
  // Bounds given the wrong way round still mean 2 to 5.
  expect(['2', '3', '4', '5']).toContain(fill('{random.5-2}'));
});

test('a value that doubles itself stays small enough to keep', () => {
  const { fill, variables } = make();
  variables.set('x', 'x');
  // Uncut, forty doublings would make 2 to the power of 40 characters. The eighteenth would
  // already reach 262,144, past the limit of 200,000.
  for (let times = 0; times < 40; times++) variables.set('x', fill('{var.x}{var.x}'));
  expect(fill('{var.x}')).toHaveLength(200_000);
});

test('knows the stream, and an event of its start better', () => {
  const { fill } = make();
  stream.startedAt = Date.now() - 90 * 60_000;
  expect(fill('{uptime} {title} {game} {viewerCount} {live}')).toBe('1h 30m Old Chess 7 true');
  // The event's own title goes before the stream's, which still says "Old".
  expect(fill('{title}', event('stream_online', { title: 'New' }))).toBe('New');
  stream.startedAt = Date.now() - 5 * 60_000;
  expect(fill('{uptime}')).toBe('5m');
});

test('thanks for the stream that has ended, and at the end of a private test for none', () => {
  const { fill } = make();
  const thanks = (type: string, minutesAgo: number) => {
    stream.endedAt = Date.now() - minutesAgo * 60_000;
    stream.startedAt = stream.endedAt - 90 * 60_000;
    return fill('{title}: {uptime}, {live}', { type });
  };
  // Three minutes after the end lies within the ten that count as just ended, so the title and the
  // full length of 90 minutes are still there. {live} is false all the same.
  expect(thanks('stream_session_end', 3)).toBe('Old: 1h 30m, false');
  // The type is right, but an hour is too long ago, so title and uptime are empty.
  expect(thanks('obs_stream_stopped', 60)).toBe(': , false');
  // Recent enough, but a follow doesn't speak of the end.
  expect(thanks('follow', 3)).toBe(': , false');
  // Sets the shared stream running again for the tests below.
  stream.endedAt = 0;
});

test.each([
  [event('sub', { value: 'T2', tier: '2000' }), '{subTier}|{subMonths}', 'T2|'],
  [event('sub', { value: '12 mo', tier: '1000', months: 12 }), '{subTier}|{subMonths}|{months}', 'T1|12|12'],
  [event('cheer', { value: '100' }), '{bits}', '100'],
  [event('gift', { platform: 'youtube', repeatCount: 5 }), '{value}', '5'],
  [
    event('raid', { value: 12, fromUser: 'Bob', fromUserLogin: 'bob_' }),
    '{fromUserLogin} {raidViewers}',
    'bob_ 12',
  ],
  [line({ isModerator: true }), '{permissionTier} {isVip} {isFollower}', 'mod false true'],
])('%j gives %s', (message, template, expected) => {
  // A field that the event lacks comes out empty, as the months do in the first row.
  expect(make().fill(template, message)).toBe(expected);
});

test('keeps the values of two viewers of one name apart, and takes over older ones', () => {
  const { variables, fill, runFor } = make();
  // An older record, kept under the bare name in lower case.
  app.store.settings.actions.userVariables.sam = { points: 5, wins: 1 };
  const twitch = line({ user: 'Sam', userName: 'sam_tv' });
  expect(fill('{user.var.points}', twitch)).toBe('5');
  // The first write copies the whole older record to the key with platform and login, so "wins"
  // comes along, and leaves the old one in place.
  variables.setFor(runFor(twitch).tokens, 'points', 6);
  expect(app.store.settings.actions.userVariables).toEqual({
    sam: { points: 5, wins: 1 },
    'twitch:sam_tv': { points: 6, wins: 1 },
  });
  // A record under platform and shown name is found too, though this viewer has a login.
  app.store.settings.actions.userVariables['twitch:サム'] = { points: 7 };
  expect(fill('{user.var.points}', event('reward', { user: 'サム', userName: 'sam_jp' }))).toBe('7');
  // What TikTok's chat told was kept under the shown name.
  const tiktok = { platform: 'tiktok', user: 'Tia 🌸', uniqueId: 'tia' } as const;
  app.store.settings.actions.userVariables['tiktok:tia 🌸'] = { points: 8 };
  variables.setFor(runFor(normalize(event('gift', tiktok))).tokens, 'roses', 3);
  expect(fill('{user.var.points} {user.var.roses}', normalize(line(tiktok)))).toBe('8 3');
  // What an event of the app's own is due to them for belongs to the same viewer.
  const won = { kind: 'event', type: 'wheel_result', platform: 'wheel', ...dueTo(normalize(line(tiktok))) };
  // The platform here is "wheel", yet the value written for the TikTok viewer is found.
  expect(fill('{user.var.roses}', won)).toBe('3');
  // Names that plain objects inherit, and an empty one, must neither reach a prototype nor read
  // back as a value.
  for (const name of ['constructor', '__proto__', '']) variables.set(name, 'x');
  variables.setFor(runFor({ user: '__proto__' }).tokens, 'polluted', 'x');
  expect(({} as Record<string, unknown>).polluted).toBeUndefined();
  expect(fill('{var.constructor}{var.toString}{user.var.toString}', twitch)).toBe('');
});
