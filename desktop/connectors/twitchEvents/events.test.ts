import { expect, test } from 'vitest';
import { chatLineOf, eventOf, removalOf } from './events.ts';

const ann = { user_id: '7', user_login: 'ann', user_name: 'Ann' };
const raider = {
  from_broadcaster_user_name: 'Bob',
  from_broadcaster_user_login: 'bob',
  from_broadcaster_user_id: '8',
};
const redemption = 'channel.channel_points_custom_reward_redemption.add';

test.each<[type: string, event: object, expected: object]>([
  ['channel.follow', ann, { type: 'follow', user: 'Ann', userName: 'ann', userId: '7', value: null }],
  ['channel.subscribe', { ...ann, tier: '2000', is_gift: true }, { type: 'sub', value: 'T2', isGift: true }],
  [
    'channel.subscription.message',
    { ...ann, tier: 'Prime', cumulative_months: 5, message: { text: 'hi', emotes: null } },
    { type: 'sub', value: '5 mo', months: 5, tier: 'Prime', isResub: true, text: 'hi' },
  ],
  [
    'channel.subscription.gift',
    { user_name: null, is_anonymous: true, total: 5, tier: '1000' },
    { type: 'gift', user: 'Anonymous', value: '5x', giftCount: 5 },
  ],
  ['channel.cheer', { ...ann, bits: 100 }, { type: 'cheer', user: 'Ann', value: '100', bits: 100 }],
  [
    'channel.cheer',
    { ...ann, bits: 500, message: 'Cheer500 for the new mic, you deserve it' },
    { text: 'for the new mic, you deserve it' },
  ],
  ['channel.bits.use', { ...ann, bits: 40, type: 'power_up', message: null }, { type: 'cheer', bits: 40 }],
  ['channel.bits.use', { ...ann, bits: 40, type: 'power_up', message: { text: 'gg' } }, { text: 'gg' }],
  [
    'channel.raid',
    { ...raider, viewers: 12 },
    { type: 'raid', user: 'Bob', userName: 'bob', userId: '8', fromUserLogin: 'bob', value: 12 },
  ],
  [
    'channel.ad_break.begin',
    { duration_seconds: '60', is_automatic: true },
    { type: 'ad_break', user: null, value: 60, durationSeconds: 60, isAutomatic: true, startedAt: null },
  ],
  [
    redemption,
    { ...ann, id: 'r1', user_input: 'please', reward: { id: 'w1', cost: 50 } },
    { type: 'reward', value: 'REDEEM', rewardTitle: '', rewardCost: 50, redemptionId: 'r1', text: 'please' },
  ],
  [
    'channel.subscription.message',
    {
      ...ann,
      // Some ends count the letter behind the emote.
      cumulative_months: 12,
      tier: '1000',
      message: {
        text: '🎉 Kappa twelve LUL',
        emotes: [
          { id: '25', begin: 2, end: 6 },
          { id: '26', begin: 15, end: 18 },
          { id: '27', begin: 9, end: 11 },
        ],
      },
    },
    {
      text: '🎉 Kappa twelve LUL',
      fragments: [
        { type: 'text', text: '🎉 ' },
        { type: 'emote', text: 'Kappa', url: expect.stringContaining('/25/') },
        { type: 'text', text: ' twelve ' },
        { type: 'emote', text: 'LUL' },
      ],
    },
  ],
])('%s becomes the app’s own event', (type, event, expected) => {
  expect(eventOf(type, event)).toMatchObject({ kind: 'event', platform: 'twitch', ...expected });
});

test('what is unknown or nonsense becomes nothing', () => {
  expect(eventOf('channel.goal.begin', {})).toBeNull();
  // Another event tells of it too.
  expect(eventOf('channel.bits.use', { ...ann, bits: 40, type: 'cheer' })).toBeNull();
  expect(removalOf('channel.follow', {})).toBeNull();
  expect(removalOf('channel.chat.clear_user_messages', null)).toMatchObject({ userId: null });
});

const line = (event: object) => chatLineOf(event, { userId: '1', badgeUrl: () => undefined });
const badges = (...sets: string[]) => ({ badges: sets.map(set_id => ({ set_id, id: '1' })) });

test.each([
  [{ chatter_user_id: '1' }, { role: 'broadcaster', isModerator: false }],
  [badges('subscriber', 'broadcaster'), { role: 'broadcaster', isSubscriber: true, isModerator: true }],
  [badges('vip', 'moderator'), { role: 'mod', isVip: true, isModerator: true }],
  [badges('lead_moderator', 'subscriber'), { role: 'mod', isModerator: true }],
  [badges('founder'), { role: 'sub', isSubscriber: true }],
  [badges('turbo'), { role: null, isSubscriber: false }],
])('%o is the role %o', (event, expected) => {
  expect(line(event)).toMatchObject(expected);
});

test('of a "/me" message only the words are told', () => {
  const text = '\u0001ACTION waves\u0001';
  const said = line({ message: { text, fragments: [{ type: 'text', text }] } });
  expect(said).toMatchObject({ text: 'waves', fragments: [{ type: 'text', text: 'waves' }] });
});

test('a line is cut into text and emotes, and says what was paid for', () => {
  const emote = (text: string, format: string[]) => ({ type: 'emote', text, emote: { id: text, format } });
  const url = (id: string, style: string) =>
    `https://static-cdn.jtvnw.net/emoticons/v2/${id}/${style}/dark/3.0`;
  const fragments = [
    { type: 'text', text: 'hi ' },
    emote('Wave', ['static', 'animated']),
    emote('Kappa', ['static']),
    { type: 'cheermote', text: 'Cheer10', emote: null },
  ];
  expect(
    line({
      chatter_user_login: 'ann',
      message: { text: 'hi WaveKappaCheer10', fragments },
      message_type: 'power_ups_gigantified_emote',
      cheer: { bits: 10 },
      channel_points_custom_reward_id: 'w1',
    }),
  ).toMatchObject({
    user: 'ann',
    fragments: [
      { type: 'text', text: 'hi ' },
      { type: 'emote', text: 'Wave', url: url('Wave', 'animated') },
      { type: 'emote', text: 'Kappa', url: url('Kappa', 'default') },
      { type: 'text', text: 'Cheer10' },
    ],
    gigantify: true,
    bits: 10,
    rewardId: 'w1',
    isRedemptionEcho: true,
  });
});
