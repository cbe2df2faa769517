/*
 * Runs the shield against a pretend Twitch with a first channel and one further channel, and
 * checks what it locks, puts back and remembers. The tests steer it through shared variables that
 * are reset before each one, and read the calls and broadcasts from one log in the order they
 * came. The shield's list is kept in a temporary folder, so a second shield made there finds what
 * the first one saved.
 */
import { mkdirSync } from 'node:fs';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { shieldMode } from '#shared/settings/shieldMode.ts';
import { keeperIn } from '../../../test/keeper.ts';
import { newUserData } from '../../../test/store.ts';
import type { TwitchAccount } from '../../adapters/index.ts';
import type { Store } from '../../store/index.ts';
import { createShield, type Shield } from './shield.ts';

const second: TwitchAccount = { id: 'c2', name: 'Second', token: 'old', accountId: '200' };
let others: TwitchAccount[];
let asked: string[];
let refuses: string;
let isSwitchedOff: boolean;
let shield: Shield;
let home: ReturnType<typeof newUserData>;
let start: () => Shield;
afterEach(() => home.remove());

beforeEach(() => {
  home = newUserData();
  mkdirSync(home.userData);
  others = [second];
  asked = [];
  refuses = '';
  isSwitchedOff = false;
  // Set by asChannel and read by the other fakes, so they know whose chat is meant and with which
  // key.
  let here = '';
  const settings = { shieldMode: { ...shieldMode.defaults, slowMode: false } };
  // Lives outside `start`, as the chat keeps its setting when the app restarts.
  let followedFor = 5;
  start = () =>
    createShield({
      keeper: keeperIn(home.userData),
      store: { settings } as Store,
      isSwitchedOff: () => isSwitchedOff,
      broadcast: (type, fields) => void asked.push(`${type} ${JSON.stringify(fields)}`),
      twitch: {
        asChannel(account, run) {
          here = account ? `${account.name}/${account.token}` : 'first';
          return run();
        },
        otherChannels: async () => others,
        clearChat: async () => true,
        async getChatSettings() {
          // With this key the chat reports the lockdown itself, which must not be taken for the
          // streamer's own setting.
          if (here === 'Second/locked') return { follower_mode: true, follower_mode_duration: 10080 };
          if (here !== 'first') throw new Error('no right');
          return { follower_mode: true, follower_mode_duration: followedFor };
        },
        async setChatMode(mode, on, { minutes } = {}) {
          // Thrown before anything is logged or changed: a refused call leaves no trace in
          // `asked`.
          if (refuses && `${here} ${mode}`.startsWith(refuses)) throw new Error('refused');
          // The lockdown really overwrites the 5 minutes, so a shield that read the chat again
          // would restore 10080. Modes that come without minutes leave the value alone.
          if (here === 'first') followedFor = Number(minutes ?? followedFor);
          // Modes other than follower_mode that are switched off stay out of the log, which keeps
          // the expected lists short.
          if (on || mode === 'follower_mode') asked.push(`${here} ${mode} ${on} ${minutes}`);
          return true;
        },
      },
    });
  shield = start();
});

it('names the channel that refused, and restores each one’s own settings with a fresh key', async () => {
  refuses = 'Second/old follower_mode';
  expect(await shield.set(true)).toEqual({ active: true, failed: ['followers-only (Second)'] });
  others = [{ ...second, token: 'new' }];
  expect(await shield.set(false)).toEqual({ active: false, failed: [] });
  // Second's settings couldn't be read, so its mode goes off and the missing duration becomes NaN.
  expect(asked).toEqual([
    'first follower_mode true 10080',
    'shieldMode {"active":true,"failed":["followers-only (Second)"]}',
    'first follower_mode true 5',
    'Second/new follower_mode false NaN',
    'shieldMode {"active":false,"failed":[]}',
  ]);
});

it('remembers how a chat was that Twitch didn’t put back, for the next time', async () => {
  others = [];
  await shield.set(true);
  refuses = 'first';
  // All four steps were refused, and only then is the channel kept as left with its earlier
  // settings.
  expect(await shield.set(false)).toMatchObject({ active: false, failed: { length: 4 } });
  refuses = '';
  await shield.set(true);
  asked.length = 0;
  expect(await shield.set(false)).toEqual({ active: false, failed: [] });
  expect(asked).toEqual(['first follower_mode true 5', 'shieldMode {"active":false,"failed":[]}']);
});

it('names a channel without a key as locked, and remembers how it was until it has one', async () => {
  await shield.set(true);
  others = [];
  const failed = ['followers-only', 'slow mode', 'subs-only', 'emote-only'].map(step => `${step} (Second)`);
  expect(await shield.set(false)).toEqual({ active: false, failed });
  // Whatever its chat says now is the lockdown.
  others = [{ ...second, token: 'locked' }];
  // Reads the list from disk again. An entry that is merely left over doesn't count as a raised
  // shield.
  shield = start();
  expect(shield.isActive()).toBe(false);
  await shield.set(true);
  asked.length = 0;
  expect(await shield.set(false)).toEqual({ active: false, failed: [] });
  expect(asked).toContain('Second/locked follower_mode false NaN');

  // One that the streamer has switched off keeps its lockdown.
  await shield.set(true);
  others = [];
  isSwitchedOff = true;
  // The switched-off channel is passed over, so its four steps are not reported as failed.
  expect(await shield.set(false)).toEqual({ active: false, failed: [] });
});

it('turns once for a double click, and in the order asked', async () => {
  others = [];
  // All four are asked before the first has finished. The second shares the first one's promise,
  // which leaves three real turns and three broadcasts.
  const turns = [true, true, false, true].map(shield.set);
  expect((await Promise.all(turns)).map(({ active }) => active)).toEqual([true, true, false, true]);
  expect(asked.filter(line => line.startsWith('shieldMode'))).toHaveLength(3);
  expect(await shield.set(true)).toEqual({ active: true, failed: [] });
  // This channel came after the lockdown, so it isn't in the list and lowering must not touch it.
  others = [second];
  asked.length = 0;
  await shield.set(false);
  expect(asked).toEqual(['first follower_mode true 5', 'shieldMode {"active":false,"failed":[]}']);
});

it('knows after a crash how the chats were', async () => {
  await shield.set(true);
  shield = start();
  expect(shield.isActive()).toBe(true);
  asked.length = 0;
  expect(await shield.set(false)).toEqual({ active: false, failed: [] });
  expect(asked).toEqual([
    'first follower_mode true 5',
    'Second/old follower_mode false NaN',
    'shieldMode {"active":false,"failed":[]}',
  ]);
  // Lowering emptied the saved list, so a further restart finds the shield down.
  expect(start().isActive()).toBe(false);
});
