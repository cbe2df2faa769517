/*
 * Checks which chat lines count as calls of something the app answers, with built-in commands,
 * custom ones, an action's trigger and a song paid for by reward.
 */
import { expect, test } from 'vitest';
import { customCommand } from '#shared/settings/sendaroBot/commands.ts';
import { hubForTest, line } from '../../../test/hub.ts';
import { callsCommand } from './callsCommand.ts';

test('only what the app answers is a command, and a song that was paid for', async () => {
  const { store } = await hubForTest();
  const trigger = { id: 't1', type: 'chat_command', params: { command: 'Hug' } };
  // One custom command is barred on Twitch alone, the other is disabled everywhere. The trigger is
  // stored as "Hug" and called below as "!hug", so neither case nor the missing "!" may matter.
  store.updateSettings({
    sendaroBot: {
      customCommands: [
        customCommand({ name: 'socials', platforms: { twitch: false } })!,
        customCommand({ name: '!off', enabled: false })!,
      ],
    },
    actions: { items: [{ id: 'a1', name: '', triggers: [trigger], events: [] }] },
  });
  const called = (text: string, platform: 'twitch' | 'kick' = 'twitch') =>
    callsCommand(store.settings, line({ text, platform }));
  const commands = [
    '!uptime',
    ' !SO bad.xyz',
    '!play https://open.spotify.com/track/1',
    '!voice bob',
    '!hug you',
  ];
  // Comparing the misjudged lines with an empty list makes a failure name them.
  expect(commands.filter(text => !called(text))).toEqual([]);
  expect(called('!socials', 'kick')).toBe(true);
  const others = ['! uptime', '!bad words', '!', '!hugs', '!off', '!socials', 'uptime'];
  expect(others.filter(text => called(text))).toEqual([]);

  store.updateSettings({ music: { enabled: true, requestSource: 'redeem', redeemRewardId: 'songs' } });
  // The text has no "!", so the reward id alone can make it a call.
  const redeemed = (rewardId: string) =>
    callsCommand(store.settings, line({ text: 'NORTHERN SHORE', rewardId }));
  expect([redeemed('songs'), redeemed('other'), redeemed('')]).toEqual([true, false, false]);
});
