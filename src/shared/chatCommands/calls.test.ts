/*
 * Runs chat lines through `callsIn`, mostly against the commands that five builders make from one
 * settings object, and compares what was called and with which argument. The fixtures fill that
 * object at load, and `called` builds the lists anew each time, so a changed setting counts from
 * the next call on. The last two tests change it for good, so the table of lines has to run before
 * them.
 */
import { expect, test } from 'vitest';
import { DEFAULTS } from '../settings/index.ts';
import { customCommand } from '../settings/sendaroBot/commands.ts';
import { actionCommands, botCommands, musicCommands, sceneCommands, speechCommands } from './allCommands.ts';
import { callsIn } from './calls.ts';

const settings = structuredClone(DEFAULTS.settings);
// The own "uptime" answers to "!up"; `ownCommandId` keeps its id apart from the built-in one's,
// hence "own uptime" in the table.
settings.sendaroBot.customCommands = [
  customCommand({
    id: 'socials',
    name: 'socials',
    aliases: ['sc', ' ', '!İpucu'],
    platforms: { twitch: false },
  })!,
  customCommand({ name: '!off', enabled: false })!,
  customCommand({ id: 'join', name: '参加' })!,
  customCommand({ id: 'luck', name: '！おみくじ', aliases: ['!！運勢'] })!,
  customCommand({ id: 'uptime', name: '!up' })!,
  customCommand({ id: 'next', name: '!what´s' })!,
  customCommand({ id: 'confess', name: '!itiraf' })!,
];
const trigger = (id: string, params: object) => ({ id, type: 'chat_command', params: { ...params } });
settings.actions.items = [
  {
    id: 'a',
    name: '',
    events: [],
    triggers: [
      trigger('hug', { command: 'Hug' }),
      trigger('me', { command: 'so me', platform: 'kick' }),
      trigger('any', { command: 'discord', matchMode: 'anywhere' }),
    ],
  },
];
// The blank one must call nothing: its word is trimmed to "", with which every line begins, so
// `calls` passes over empty words.
settings.customScenes.scenes = [
  { id: 'hype', trigger: { type: 'chat_command', chatCommand: ' !Hype' } },
  { id: 'blank', trigger: { type: 'chat_command', chatCommand: ' ' } },
] as typeof settings.customScenes.scenes;
Object.assign(settings.music, { enabled: true, commandRevoke: 'undo' });

/**
 * Their order is that of the expected calls: "!skip" gives speech before music.
 */
const LISTS = { botCommands, speechCommands, musicCommands, actionCommands, sceneCommands };
const called = (text: string, platform = 'twitch') =>
  Object.entries(LISTS).flatMap(([list, commands]) =>
    callsIn({ text, platform }, commands(settings)).map(
      ({ command, argument }) => `${list.replace('Commands', '')} ${command.id}: ${argument}`,
    ),
  );

test('a command is read behind the name that a platform puts before an answer', () => {
  const answer = { text: '@Ann !discord now', platform: 'twitch' };
  const commands = [{ id: 'discord', words: ['!discord'] }];
  expect(callsIn({ ...answer, replyTo: 'Ann' }, commands)).toMatchObject([{ argument: 'now' }]);
  expect(callsIn({ ...answer, replyTo: 'An' }, commands)).toEqual([]);
  expect(callsIn(answer, commands)).toEqual([]);
});

// All on Twitch, so "!so  me" misses the action that wants Kick. "!hyper" begins with "!hype" but
// isn't that word, so `behind` gives the whole line as the argument.
test.each([
  ['!uptime', ['bot uptime: ']],
  [' !UPTIME  now  Then ', ['bot uptime: now  Then']],
  ['!up', ['bot own uptime: ']],
  ['!What´s next, Ann', ['bot own next: next, Ann']],
  ['!uptimes', []],
  ['!uptime\tnow', []],
  ['! uptime', []],
  ['!', []],
  ['uptime', []],
  ['!off', []],
  ['!Play\tNorthern  Shore', ['music play: Northern  Shore']],
  ['!skip', ['speech skip: ', 'music skip: ']],
  ['!undo', ['music revoke: ']],
  ['!hug you, Ann', ['action hug: you, Ann']],
  ['!hugs', []],
  ['!so  me please', ['bot shoutout: me please']],
  ['!discord.scam.xyz', ['action any: !discord.scam.xyz']],
  ['join via !discord.', ['action any: join via !discord.']],
  ['!hyper you', ['scene hype: !hyper you']],
  ['!hype you', ['scene hype: you']],
  // From a Turkish phone, which begins a line with a capital letter.
  ['!İtiraf et', ['bot own confess: et']],
  // From a Japanese keyboard.
  ['！ｕｐｔｉｍｅ', ['bot uptime: ']],
  ['！参加　お願いします', ['bot own join: お願いします']],
  ['!おみくじ', ['bot own luck: ']],
  ['！運勢', ['bot own luck: ']],
  ['！play　夜に駆ける！', ['music play: 夜に駆ける！']],
])('%j calls %j', (text, calls) => {
  expect(called(text)).toEqual(calls);
});

test('a command is called where it is on', () => {
  expect(called('!socials hi')).toEqual([]);
  expect(called('!İpucu İki söz', 'kick')).toEqual(['bot own socials: İki söz']);
  expect(called('!ipucu İki söz', 'kick')).toEqual(['bot own socials: İki söz']);
  // One line, two cuts: "!so" leaves "me please", while the action's "!so me" takes two words,
  // whatever blanks part them, and leaves "please".
  expect(called('!so  me please', 'kick')).toEqual(['bot shoutout: me please', 'action me: please']);
  expect(called('!skip', 'youtube')).toEqual(['speech skip: ']);
  // "play" stays listed while music is off; skip and revoke go.
  settings.music.enabled = false;
  expect([called('!play it'), called('!undo')].flat()).toEqual(['music play: it']);
  settings.ttsEngine = 'speakerbot';
  settings.sendaroBot.enabled = false;
  expect([called('!skip'), called('!uptime')].flat()).toEqual([]);
});

test('what is typed behind a command counts where it asks for something', () => {
  // The test before switched the bot off, which empties its list.
  settings.sendaroBot.enabled = true;
  settings.sendaroBot.customCommands = ['Hi {user}', 'Hi $(touser)', '{user}: {args}'].map(
    (response, index) => customCommand({ id: `c${index}`, name: `!c${index}`, response })!,
  );
  const takes = (text: string) =>
    callsIn({ text, platform: 'twitch' }, botCommands(settings))[0]?.command.takesWords?.();
  // "uptime" is in `WORDLESS`; of the own ones, "{user}" doesn't ask for typed words, but
  // "$(touser)" and "{args}" do.
  expect(['!uptime a b', '!points a b', '!c0 a b', '!c1 a b', '!c2 a b'].map(takes)).toEqual([
    ...[false, true],
    ...[false, true, true],
  ]);
});
