import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { t } from '../../../src/i18n/node.ts';
import { startTwitch, type Twitch } from '../../../test/services/twitch.ts';
import { createTwitchAuth } from '../../connectors/twitchAuth.ts';
import type { Store } from '../../store/index.ts';
import { createTwitchActions, type TwitchAccount, type TwitchActions } from './index.ts';

const second: TwitchAccount = { id: 'c2', name: 'Second', token: 'key-2', accountId: '200', clientId: 'web' };
let twitch: Twitch;
let actions: TwitchActions;
let twitchAuth: { tokens: object | null; user: object | null };
let others: TwitchAccount[];

beforeAll(async () => {
  twitch = await startTwitch();
  const { me } = twitch.state;
  // The server must know this key as user 200 of client "web", matching `second`, or requests for
  // that channel would be refused.
  twitch.state.tokens.set('key-2', { user: { ...me, id: '200' }, clientId: 'web', scopes: [] });
  actions = createTwitchActions({
    store: {
      // A getter, because tests replace `twitchAuth` after the actions were built; a plain
      // property would keep the value from that moment.
      get twitchAuth() {
        return twitchAuth as Store['twitchAuth'];
      },
    },
    auth: createTwitchAuth({ addresses: twitch.services }),
    clientId: () => 'client',
    // Read at call time for the same reason: each test puts its own list into `others`.
    others: async () => others,
    t,
  });
});
afterAll(() => twitch.stop());
beforeEach(() => {
  others = [];
  twitchAuth = { tokens: { access_token: 'key' }, user: { user_id: '100', login: 'streamer' } };
  // Emptied in place, so `asked` sees only the current test's requests.
  twitch.requests.length = 0;
});

/**
 * The "/helix" prefix is dropped, so routes read as they do in the actions' own calls.
 */
const asked = () =>
  twitch.requests.map(({ method, path, query, body }) => ({
    route: `${method} ${path.replace('/helix', '')}`,
    query: Object.fromEntries(query),
    body,
  }));

test('a viewer is found by name once, and timed out within Twitch’s limits', async () => {
  const { id } = twitch.state.userOf('Troll');
  // Covers three rules at once: the login is cleaned, 0 seconds becomes 60, and a reason of 600
  // characters is cut to 500.
  await actions.timeoutUser('@TROLL ', 0, 'x'.repeat(600));
  // The same viewer in another spelling, so no second GET /users may show up in the list below.
  await actions.banUser('troll');
  await actions.shoutout('200');
  expect(asked()).toMatchObject([
    { route: 'GET /users', query: { login: 'troll' } },
    { body: { data: { user_id: id, duration: 60, reason: 'x'.repeat(500) } } },
    { route: 'POST /moderation/bans', body: { data: { user_id: id } } },
    { route: 'POST /chat/shoutouts', query: { from_broadcaster_id: '100', to_broadcaster_id: '200' } },
  ]);
  await expect(actions.banUser('nobody')).rejects.toThrow('user not found: nobody');
  await expect(actions.banUser(' @')).rejects.toThrow('empty login');
});

// The rows check that a wait below 3 is raised, that switching off sends no wait, that a missing
// duration becomes 0, and that an inherited property name isn't taken for a mode.
test.each<[mode: string, on: boolean, options: object, body: object]>([
  ['slow_mode', true, { seconds: 1 }, { slow_mode: true, slow_mode_wait_time: 3 }],
  ['slow_mode', false, { seconds: 9 }, { slow_mode: false }],
  ['follower_mode', true, {}, { follower_mode: true, follower_mode_duration: 0 }],
  ['emote_mode', true, {}, { emote_mode: true }],
  ['constructor', true, {}, {}],
])('chat mode %s, %s', async (mode, on, options, body) => {
  await actions.setChatMode(mode, on, options);
  expect(asked()[0]?.body).toEqual(body);
});

test('a failure says what Twitch said, or what failed', async () => {
  // The server gives no reason here, so the action's own words and the status must appear.
  twitch.trouble('/helix/chat/shoutouts', { status: 500 });
  await expect(actions.shoutout('5')).rejects.toMatchObject({
    message: 'shoutout failed (HTTP 500)',
    status: 500,
  });
  // The same 404 means two things on this path: a single message is gone already, but clearing the
  // chat has failed.
  twitch.trouble('/helix/moderation/chat', { status: 404 });
  expect(await actions.deleteMessage('gone')).toBe(true);
  await expect(actions.clearChat()).rejects.toThrow('clear failed (HTTP 404)');
  await expect(actions.deleteMessage('')).rejects.toThrow('missing messageId');
  twitch.trouble('/helix/moderation/chat', null);

  await expect(actions.createClip()).rejects.toThrow("can't clip: stream may be offline");
  // A 403 asks for reconnecting, while the 500 below only reports the status.
  twitch.trouble('/helix/streams/key', { status: 403 });
  await expect(actions.getStreamKey()).rejects.toThrow('Reconnect Twitch in Platforms');
  twitch.trouble('/helix/streams/key', { status: 500 });
  await expect(actions.getStreamKey()).rejects.toThrow('Twitch answered 500');

  // Without a sign-in the error is raised before any request is made, and its code lets callers
  // recognise it.
  twitchAuth = { tokens: null, user: null };
  await expect(actions.getChannelInfo()).rejects.toMatchObject({
    message: 'Twitch not connected',
    code: 'no_auth',
  });
});

test('title, category and tags go to every channel, and a refusal elsewhere is named', async () => {
  // "Broken" has a key that the server doesn't know. Its category lookup fails, so it never gets
  // as far as PATCH, and only ids 100 and 200 are expected below.
  others = [second, { ...second, name: 'Broken', token: 'dead' }];
  // "Hype Train!" and "hypetrain" come down to the same tag, so two of the three remain.
  const update = { title: 'New', gameName: 'minecraft', tags: ['Hype Train!', 'hypetrain', '日本'] };
  expect(await actions.updateChannelInfo(update)).toEqual({
    updated: ['title', 'game_id', 'tags'],
    also: [{ name: 'Broken', error: 'Invalid OAuth token' }],
  });
  const sent = asked().filter(({ route }) => route === 'PATCH /channels');
  expect(sent.map(({ query }) => query.broadcaster_id).sort()).toEqual(['100', '200']);
  expect(sent[0]?.body).toEqual({ title: 'New', game_id: '27471', tags: ['HypeTrain', '日本'] });

  twitch.requests.length = 0;
  // Inside `asChannel` the update must not spread, although `others` is still filled.
  await actions.asChannel(second, () => actions.updateChannelInfo({ title: 'Only here' }));
  expect(asked()).toMatchObject([{ query: { broadcaster_id: '200' } }]);

  // "craft" is only a near miss. The refused category must hold back the title too.
  await expect(actions.updateChannelInfo({ title: 'x', gameName: 'craft' })).rejects.toThrow(
    'Twitch has no category close to "craft".',
  );
  await expect(actions.updateChannelInfo({ title: ' ' })).rejects.toThrow('nothing to update');
  // The one PATCH is that of "Only here", so neither refused update sent anything.
  expect(asked().filter(({ route }) => route === 'PATCH /channels')).toHaveLength(1);
});

test('a poll runs and ends on all channels', async () => {
  others = [second, { ...second, name: 'Broken', token: 'dead' }];
  // The blank choice is dropped and the rest cut to five, which leaves "a" to "e". The duration of
  // 5 is raised to 15.
  const choices = ['a', ' ', 'b', 'c', 'd', 'e', 'f'];
  const poll = await actions.createPoll({ title: '', choices, durationSec: 5 });
  expect(poll).toMatchObject({
    title: 'Vote!',
    duration: 15,
    choices: [...'abcde'].map(title => ({ title })),
    failedOn: [{ name: 'Broken' }],
  });
  // One id ends the poll on both working channels, hence two entries below.
  await actions.endPoll(poll!.id);
  expect(twitch.state.polls.map(({ status }) => status)).toEqual(['TERMINATED', 'TERMINATED']);
  await expect(actions.createPoll({ title: 'x', choices: ['a', ''] })).rejects.toThrow(
    'polls need 2-5 choices',
  );
  twitch.trouble('/helix/polls', { status: 403 });
  await expect(actions.createPoll({ title: 'x', choices: ['a', 'b'] })).rejects.toThrow('Affiliate/Partner');
});

test('a prediction needs a winner to be resolved', async () => {
  // A window that is no number becomes 120 seconds.
  await actions.createPrediction({ title: 'Win?', outcomes: ['yes', 'no'], windowSec: 'soon' });
  const [prediction] = twitch.state.predictions;
  expect(prediction).toMatchObject({ broadcaster_id: '100', prediction_window: 120 });
  // The status is accepted in lower case; "over" comes back as OVER in the error.
  const end = (how: string, winner?: string) => actions.endPrediction(prediction!.id, how, winner);
  await expect(end('resolved')).rejects.toThrow('resolving needs a winning outcome id');
  await expect(end('over')).rejects.toThrow('bad prediction status: OVER');
  await end('resolved', 'o1');
  expect(prediction).toMatchObject({ status: 'RESOLVED', winning_outcome_id: 'o1' });
});

test('a reward is found by its title and changed only where it was asked', async () => {
  const reward = { id: 'w1', title: 'Hydrate', cost: 5, is_enabled: true, is_paused: false };
  twitch.state.rewards.push(reward);
  const change = (patch: object, rewardTitle = ' hydrate') => actions.updateReward({ rewardTitle, patch });
  // 7.9 is rounded down to 7, the limit of 0 is switched off but still sends 1, and `is_paused:
  // null` must be absent from the body.
  await change({ cost: '7.9', max_per_stream: 0, global_cooldown_seconds: 60, is_paused: null });
  expect(asked().at(-1)).toMatchObject({ query: { broadcaster_id: '100', id: 'w1' } });
  expect(asked().at(-1)?.body).toEqual({
    cost: 7,
    is_max_per_stream_enabled: false,
    max_per_stream: 1,
    is_global_cooldown_enabled: true,
    global_cooldown_seconds: 60,
  });
  expect(await change({ cost: null })).toEqual({ ok: true, noop: true });
  await expect(change({ cost: 'much' })).rejects.toThrow('invalid cost: much');
  // The patch is empty, yet the unknown title must still fail, as the lookup comes first.
  await expect(change({}, 'Other')).rejects.toMatchObject({ code: 'reward_not_found' });
  // The next update gives an id and so skips the title lookup: the 403 hits the PATCH itself, and
  // the message names the id.
  twitch.trouble('/helix/channel_points/custom_rewards', { status: 403 });
  await expect(actions.updateReward({ rewardId: 'w1', patch: { cost: 1 } })).rejects.toThrow(
    'only lets the app that made "w1"',
  );

  const redemption = { redemptionId: 'r1', rewardId: 'w1', status: 'CANCELED' };
  // Works although the rewards path still answers 403, because redemptions have a path of their
  // own.
  expect(await actions.updateRedemptionStatus(redemption)).toBe(true);
  await expect(actions.updateRedemptionStatus({ ...redemption, status: 'GONE' })).rejects.toThrow(
    'invalid status: GONE',
  );
});
