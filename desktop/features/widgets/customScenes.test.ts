/*
 * Plays messages against a fixed set of scenes and checks which of them start, in what order, and
 * what they are told about the event. `playTriggered` works from the settings, and each broadcast
 * lands in `plays`. Chat lines also need the calls found in them, which `callsIn` supplies.
 */
import { expect, it } from 'vitest';
import { sceneCommands } from '#shared/chatCommands/allCommands.ts';
import { callsIn } from '#shared/chatCommands/calls.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { createTranslator } from '../../../src/i18n/core.ts';
import { line, passed } from '../../../test/hub.ts';
import { createCustomScenes } from './customScenes.ts';

it('starts the custom scenes that a message triggers', () => {
  const settings = structuredClone(DEFAULTS.settings);
  const scene = (id: string, trigger?: object) => ({ id, trigger }) as never;
  settings.customScenes.scenes = [
    scene('gift', { type: 'gift' }),
    scene('kick-follow', { type: 'follow', platform: 'kick' }),
    scene('sub', { type: 'sub' }),
    scene('hype', { type: 'chat_command', platform: '*', chatCommand: ' !Hype' }),
    scene('blank', { type: 'chat_command', chatCommand: '  ' }),
    scene('manual', { type: 'manual' }),
    scene('none'),
  ];
  const plays: { sceneId: string; playId: string; eventContext: object }[] = [];
  const { playTriggered } = createCustomScenes({
    store: { settings },
    broadcast: (_, play) => void plays.push(play as never),
    words: createTranslator(),
  });
  playTriggered(passed('gift', { platform: 'tiktok', giftName: 'Rose', value: '5x Rose', coins: 100 }));
  playTriggered(passed('gift_sub'));
  // This follow isn't from Kick, so the only follow scene stays still; the next one starts it.
  playTriggered(passed('follow'));
  playTriggered(passed('follow', { platform: 'kick' }));
  // A YouTube member starts the `sub` scene, the only play of it that is expected.
  playTriggered(passed('member', { platform: 'youtube' }));
  // Five receivers of gifted subs start nothing: the `gift_sub` above has already played the
  // `gift` scene once.
  for (let subs = 0; subs < 5; subs++) playTriggered(passed('sub', { isGift: true }));
  // Neither the capitals nor the leading space of ` !Hype` matter, and words may follow the
  // command. "hello" calls nothing, not even the scene with a blank command.
  for (const text of [' !HYPE train', 'hello']) {
    playTriggered(line({ text }), callsIn(line({ text }), sceneCommands(settings)));
  }
  expect(plays.map(({ sceneId }) => sceneId)).toEqual(['gift', 'gift', 'kick-follow', 'sub', 'hype']);
  expect(plays[0]!.eventContext).toEqual({
    user: 'Alice',
    userId: '',
    platform: 'tiktok',
    avatarUrl: null,
    eventType: 'gift',
    value: '5x Rose',
    amount: '5x Rose',
    usd: expect.closeTo(1.43),
    giftName: 'Rose',
    simulated: false,
  });
  // Both plays of the `gift` scene need ids of their own, even within one millisecond.
  expect(new Set(plays.map(({ playId }) => playId)).size).toBe(5);
});
