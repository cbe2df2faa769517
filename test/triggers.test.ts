import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { TRIGGER_TYPES, type TriggerTypeId } from '#shared/actions/triggerTypes.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import type { Settings } from '#shared/settings/index.ts';
import { availableTokens } from '../src/features/actions/tokens.ts';
import { type RunningServer, startServer } from './server.ts';
import { type Kick, startKick } from './services/kick.ts';
import { type ObsStandIn, startObs } from './services/obs.ts';
import { type SpeakerBotStandIn, startSpeakerBot } from './services/speakerBot.ts';
import {
  chat,
  follow,
  gift,
  part,
  startTiktok,
  type TiktokStandIn,
  userIdOf,
  viewer,
} from './services/tiktok.ts';
import type { Vote } from './services/twitch/state.ts';
import { startTwitch, type Twitch } from './services/twitch.ts';
import { CHANNEL, startYoutube, viewerId } from './services/youtube.ts';
import { signIn } from './signIn.ts';
import { until } from './until.ts';

// A stream that has ended doesn't come back.
vi.mock('../desktop/hub/stream/signs.ts', async original => ({
  ...(await original<object>()),
  RESUME_GRACE_MS: 0,
}));

/**
 * The setup fills these before the test. The rows below read them only inside functions, since
 * they are still undefined when the table is built.
 */
let app: RunningServer;
let twitch: Twitch;
let kick: Kick;
let youtube: Awaited<ReturnType<typeof startYoutube>>;
let tiktok: TiktokStandIn;
let obs: ObsStandIn;
let speakerBot: SpeakerBotStandIn;
/**
 * The callback of the hotkey that was registered last; calling it stands for pressing the keys.
 */
let press: () => void;

/**
 * What one trigger needs for its test. A row whose "happens" is missing still has to run, set off
 * by what another row does.
 */
interface Row {
  params?: object;
  /** With these it would ask for more than what happens. */
  tooMuch?: object;
  /** Without it, another row's does it too. */
  happens?: () => unknown;
  /** All that the editor offers to texts of such an action, and what is true of it here. */
  tells?: object;
}

/** Who does it on each platform. */
const FANS: Record<string, string> = { twitch: 'Ann', tiktok: 'Tia', youtube: 'Yve', kick: 'Kim' };
/**
 * A viewer without any rank. Spread it before the fields that differ, as chat_command does,
 * because later keys win.
 */
const GUEST = {
  role: '',
  permissionTier: 'everyone',
  isBroadcaster: 'false',
  isModerator: 'false',
  isSubscriber: 'false',
  isFollower: 'false',
};
/**
 * For measured figures that differ from run to run: it has to begin with a digit, and anything may
 * follow.
 */
const NUMBER = expect.stringMatching(/^\d+/);
/**
 * Fits the votes cast below for the chat poll and the Twitch poll alike: 3 for Left and 2 for
 * Right make 5.
 */
const VOTED = { question: 'Next?', winnerLabel: 'Left', winnerVotes: '3', totalVotes: '5' };
/**
 * The cheer of 150 bits in the twitch_cheer row fills this goal of 150 in one go, so progress and
 * completion tell the same.
 */
const GOAL = { goalId: 'g', goalTitle: 'Bits', goalCurrent: '150', goalTarget: '150', goalPercent: '100' };
/**
 * Three roses at 5 coins each make the 15 coins. One gift sets off three rows, which share these
 * texts.
 */
const ROSES = { giftName: 'Rose', giftId: '5', coins: '15', repeatCount: '3' };
/**
 * Five dollars in millionths are 5000000. The same Super Chat serves the row for the amount and
 * the one for the tier.
 */
const FIVE = { value: '$5.00', amountMicros: '5000000', currency: 'USD', tier: '3', text: 'gg' };

/**
 * The status of the answer isn't looked at. A refused request therefore shows up later, as a
 * trigger that hasn't run.
 */
const ask = (path: string, body: object = {}) =>
  fetch(app.address + path, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
/**
 * 300 of 1000 towards the next level give the 30 in hypePercent; the total of 1200 doesn't enter
 * into it.
 */
const hype = (moment: string, level: number) =>
  twitch.act(`channel.hype_train.${moment}`, 'Ann', { level, total: 1200, progress: 300, goal: 1000 });
/** Votes come in between its start and its end. */
async function vote(
  start: string,
  votes: Vote[],
  ...ends: ((id: string, winner: unknown) => Promise<unknown>)[]
) {
  await ask(start, { question: 'Next?', options: ['Left', 'Right'] });
  const [{ id, choices, outcomes }] = votes as [Vote];
  // A poll has choices and a prediction has outcomes; whichever is there provides the two sides.
  const [left, right] = (choices ?? outcomes) as [Record<string, unknown>, object];
  Object.assign(left, { votes: 3, users: 3 });
  Object.assign(right, { votes: 2, users: 2 });
  // One after the other, as a prediction has to be locked before it is resolved. Each end gets the
  // id of the vote and that of Left, the winner.
  for (const end of ends) await end(id, left.id);
}

/** A stream through the relay takes longer: its own tests look at what that sets off. */
type ByRelay = Extract<TriggerTypeId, `relay_${string}` | `video_${string}`>;
/**
 * The Record type makes a missing row a type error as soon as a trigger type is added. All rows
 * happen on the same server at nearly the same time, so an event in one row can also set off
 * another row's action. A second gift or cheer, for example, would run some actions twice and fail
 * the comparison.
 */
const ROWS: Record<Exclude<TriggerTypeId, ByRelay>, Row> = {
  chat_command: {
    params: { command: 'so', platform: 'twitch' },
    tooMuch: { command: 'so', platform: 'kick' },
    // The two blanks after "!so" stay in the text but not in "args". The badge makes Ann a
    // moderator, which is why her row differs from a guest's.
    happens: () => {
      const badges = [{ set_id: 'moderator', id: '1' }];
      twitch.chat({ user: 'Ann', text: '!so  Bob now', fields: { badges } });
    },
    tells: {
      user: 'Ann',
      userName: 'ann',
      userId: '101',
      platform: 'twitch',
      text: '!so  Bob now',
      ...GUEST,
      role: 'mod',
      permissionTier: 'mod',
      isModerator: 'true',
      isFollower: 'true',
      isVip: 'false',
      args: 'Bob now',
      arg1: 'Bob',
      arg2: 'now',
    },
  },
  chat_contains: {
    params: { contains: 'so NICE', platform: 'tiktok' },
    tooMuch: { contains: 'so nasty' },
    // Upper and lower case don't matter: "so NICE" is found in "Oh so nice", while "so nasty"
    // isn't.
    happens: () => tiktok.send(chat('Tia', 'Oh so nice')),
    tells: {
      user: 'Tia',
      userName: 'tia',
      userId: userIdOf('Tia'),
      uniqueId: 'tia',
      platform: 'tiktok',
      ...GUEST,
      text: 'Oh so nice',
    },
  },
  chat_regex: {
    params: { regex: 'fr.m \\w+$', platform: 'youtube' },
    tooMuch: { regex: '^fr.m' },
    // "fr.m \w+$" finds "from Rome" at the end of the text. With ^ it would have to stand at the
    // beginning, where "hi" is.
    happens: () => youtube.say('Yve', 'hi from Rome'),
    tells: {
      user: 'Yve',
      userName: 'yve',
      platform: 'youtube',
      text: 'hi from Rome',
      ...GUEST,
      userId: viewerId('Yve'),
      youtubeChannelId: viewerId('Yve'),
    },
  },

  twitch_redeem: {
    params: { rewardTitle: 'hydrate' },
    tooMuch: { rewardTitle: 'Stretch' },
    happens: () => twitch.redeem('Ann', 'Hydrate', 'cheers'),
    tells: { rewardTitle: 'Hydrate', redeemInput: 'cheers' },
  },
  twitch_sub: {
    // Twitch counts tiers in thousands, so 2000 is told as T2.
    happens: () => twitch.act('channel.subscribe', 'Ann', { tier: '2000' }),
    tells: { value: 'T2', subTier: 'T2' },
  },
  twitch_gift: {
    params: { minCount: 5 },
    tooMuch: { minCount: 6 },
    // Exactly the minimum is enough: 5 gifts meet 5 but not 6. The other rows with a minimum test
    // the same edge.
    happens: () => twitch.act('channel.subscription.gift', 'Ann', { total: 5, tier: '1000' }),
    tells: { value: '5x' },
  },
  twitch_cheer: {
    params: { minBits: 150 },
    tooMuch: { minBits: 151 },
    // "Cheer150" is how the bits are written in the message; only "hype" is left as the text.
    // These bits fill the goal as well.
    happens: () => twitch.act('channel.cheer', 'Ann', { bits: 150, message: 'Cheer150 hype' }),
    tells: { value: '150', bits: '150', text: 'hype' },
  },
  twitch_raid: {
    params: { minViewers: 7 },
    tooMuch: { minViewers: 8 },
    happens: () => twitch.raid('Ann', 7),
    tells: { fromUser: 'Ann', fromUserLogin: 'ann', raidViewers: '7', value: '7' },
  },
  twitch_follow: { happens: () => twitch.act('channel.follow', 'Ann') },
  stream_online: { tells: { title: 'Hello world' } },
  stream_offline: {},

  tiktok_gift_min: {
    params: { minCoins: 15 },
    tooMuch: { minCoins: 16 },
    // The minimum is for the whole gift, 3 × 5 = 15 coins, not for a single rose.
    happens: () => tiktok.send(gift('Tia', 'Rose', 3, 5)),
    tells: ROSES,
  },
  tiktok_gift_exact: { params: { giftName: 'rose' }, tooMuch: { giftName: 'Galaxy' }, tells: ROSES },
  tiktok_any_gift: { tells: ROSES },
  tiktok_follow: { happens: () => tiktok.send(follow('Tia')) },
  tiktok_share: {
    // Only the displayType tells that this social message is a share, so it has to be packed into
    // the display text.
    happens() {
      const displayText = part('Text', { displayType: 'pm_mt_guidance_share' });
      tiktok.send({ type: 'WebcastSocialMessage', fields: { common: { displayText }, user: viewer('Tia') } });
    },
  },
  tiktok_join: {
    happens: () => tiktok.send({ type: 'WebcastMemberMessage', fields: { user: viewer('Tia') } }),
  },
  tiktok_like: {
    params: { minLikes: 15 },
    tooMuch: { minLikes: 16 },
    // The 15 likes come in one message, which just reaches the minimum.
    happens: () =>
      tiktok.send({ type: 'WebcastLikeMessage', fields: { user: viewer('Tia'), likeCount: 15 } }),
    tells: { value: '15' },
  },
  tiktok_live: {},

  youtube_superchat: {
    params: { minUsd: 5 },
    tooMuch: { minUsd: 5.01 },
    // $5.00 meets a minimum of 5 but not one of 5.01, so cents count.
    happens: () => youtube.say('Yve', 'gg', { paid: '$5.00' }),
    tells: FIVE,
  },
  youtube_superchat_tier: { params: { minTier: 3 }, tooMuch: { minTier: 4 }, tells: FIVE },
  youtube_member: {
    happens: () => youtube.say('Yve', 'Welcome to Night Owls!', { joins: true }),
    tells: { tier: 'Night Owls' },
  },
  youtube_member_milestone: {
    params: { minMonths: 6 },
    tooMuch: { minMonths: 7 },
    happens: () => youtube.say('Yve', 'still here', { months: 6 }),
    tells: { tier: 'Night Owls', months: '6', text: 'still here' },
  },
  youtube_gift: {
    params: { minCount: 5 },
    tooMuch: { minCount: 6 },
    happens: () => youtube.say('Yve', '', { gifts: 5 }),
    // The website doesn't say of which level they are.
    tells: { tier: '', repeatCount: '5', value: '5x Membership' },
  },
  youtube_gift_received: {
    happens: () => youtube.say('Yve', '', { isGiven: true }),
    tells: { tier: '' },
  },
  youtube_live: {},

  timer: { params: { intervalSec: 5, onlyWhenLive: false }, tooMuch: { intervalSec: 5, minChatActive: 999 } },
  webhook_in: {
    params: { slug: 'Bell', secret: 'hush' },
    tooMuch: { slug: 'Bell', secret: 'other' },
    // The address has "bell" where the slug is "Bell". Both actions listen to that slug, and the
    // secret alone decides that only the first one runs.
    happens: () => ask('/api/actions/webhook/bell?token=hush'),
  },
  manual: { happens: () => ask('/api/actions/press/manual') },
  hotkey: { params: { accelerator: 'Ctrl+Shift+1' }, happens: () => press() },
  tts_speech_start: {
    params: { alias: 'brian' },
    tooMuch: { alias: 'Amy' },
    // Kick's chat is the one that the settings have read aloud. Speaker.bot speaks it with the
    // voice Brian, which matches "brian" but not "Amy", and the end of the same speech serves the
    // next row.
    happens: () => kick.chat.say({ user: 'Kim', text: 'read this' }),
  },
  tts_speech_end: { params: { alias: 'brian' }, tooMuch: { alias: 'Amy' } },

  goal_progress: { params: { goalId: 'g', minPercent: 100 }, tooMuch: { goalId: 'other' }, tells: GOAL },
  goal_complete: { params: { goalId: 'g' }, tooMuch: { goalId: 'other' }, tells: GOAL },
  poll_ended: {
    // Votes in chat: voters 1 to 3 write "1" for Left, voters 4 and 5 write "2" for Right.
    async happens() {
      await ask('/api/polls/chat/start', { question: 'Next?', options: ['Left', 'Right'] });
      for (const voter of [1, 2, 3, 4, 5])
        twitch.chat({ user: `Voter${voter}`, text: voter < 4 ? '1' : '2' });
      // The messages are counted some time after they are sent. Ending the poll before all five
      // are in would give other totals.
      await until(async () => (await app.request('GET /api/polls')).chatPoll?.totalVotes === 5);
      await ask('/api/polls/chat/end');
    },
    tells: VOTED,
  },
  twitch_poll_ended: {
    happens: () =>
      vote('/api/polls/twitch/start', twitch.state.polls, pollId => ask('/api/polls/twitch/end', { pollId })),
    tells: VOTED,
  },
  twitch_prediction_locked: {
    // Locks the prediction first and resolves it then with Left as the winner. The second step is
    // what the row for the ended prediction waits for.
    happens: () =>
      vote(
        '/api/predictions/start',
        twitch.state.predictions,
        predictionId => ask('/api/predictions/end', { predictionId, status: 'LOCKED' }),
        (predictionId, winningOutcomeId) =>
          ask('/api/predictions/end', { predictionId, status: 'RESOLVED', winningOutcomeId }),
      ),
    tells: { question: 'Next?', totalVotes: '5' },
  },
  twitch_prediction_ended: { tells: { question: 'Next?', winnerLabel: 'Left', totalVotes: '5' } },
  wheel_result: {
    // Both entries are the same, so the result is known whatever the wheel picks.
    happens: () => ask('/api/wheel/spin', { entries: ['Cake', 'Cake'] }),
    tells: { wheelResult: 'Cake' },
  },
  hype_train_begin: {
    happens: () => hype('begin', 2),
    tells: { hypeLevel: '2', hypeTotal: '1200', hypePercent: '30' },
  },
  hype_train_progress: {
    params: { minLevel: 3 },
    tooMuch: { minLevel: 4 },
    // Level 3 meets the minimum of 3 but not 4. The train's begin and end are events of their own
    // and don't count as progress.
    happens: () => hype('progress', 3),
    tells: { hypeLevel: '3', hypeTotal: '1200', hypePercent: '30' },
  },
  hype_train_end: { happens: () => hype('end', 3), tells: { hypeLevel: '3', hypeTotal: '1200' } },
  timer_finished: {
    params: { timer: 'break' },
    tooMuch: { timer: 'other' },
    // Timer "t" lasts one second, so it finishes during the test. The parameter names it by its
    // title, again without regard to case.
    happens: () => ask('/api/timers/t/control', { action: 'start' }),
    tells: { timerName: 'Break' },
  },

  platform_live: {
    params: { platform: 'twitch' },
    tooMuch: { platform: 'kick' },
    tells: { platform: 'twitch' },
  },
  platform_offline: {
    params: { platform: 'tiktok' },
    tooMuch: { platform: 'kick' },
    tells: { platform: 'tiktok' },
  },
  // Twitch's stream record tells it only later.
  stream_session_start: { tells: { title: 'Hello world' } },
  stream_session_end: {},

  kick_follow: { happens: () => kick.follow('Kim') },
  kick_sub: {
    happens: () => kick.chat.tell('SubscriptionEvent', { username: 'Kim', months: 3 }),
    tells: { value: '3 mo' },
  },
  kick_gift_subs: {
    params: { minCount: 2 },
    tooMuch: { minCount: 3 },
    happens: () =>
      kick.chat.tell('GiftedSubscriptionsEvent', { gifter_username: 'Kim', gifted_usernames: ['Al', 'Bo'] }),
    tells: { value: '2x' },
  },
  kick_host: {
    params: { minViewers: 40 },
    tooMuch: { minViewers: 41 },
    // With 40 viewers the host just meets the minimum.
    happens: () => kick.chat.tell('StreamHostEvent', { host_username: 'Kim', number_viewers: 40 }),
    tells: { value: '40' },
  },

  obs_stream_started: {
    // All the OBS rows in one sequence. Each step has to come in this order, because the texts
    // name the scene at the moment their action runs.
    async happens() {
      await ask('/api/obs/stream/start');
      // The scene may change only after this action has run, or its text would say "Starting soon"
      // instead of "Live".
      await until(() => has('obs_stream_started'));
      // Sets off obs_scene_changed too, with "Live" as the scene before.
      await ask('/api/obs/scene', { name: 'Starting soon' });
      obs.tell('StreamStateChanged', { outputState: 'OBS_WEBSOCKET_OUTPUT_RECONNECTING' });
      // Skipped frames keep growing with every look until the action has run. The stream must
      // still be on for that, so it is stopped only afterwards.
      await until(async () => {
        obs.state.stream.skippedFrames += 100;
        return has('obs_dropped_frames');
      }, 500);
      await ask('/api/obs/stream/stop');
    },
    tells: { obsScene: 'Live' },
  },
  obs_stream_reconnecting: { tells: { obsScene: 'Starting soon', obsBitrate: NUMBER } },
  obs_dropped_frames: { tells: { obsScene: 'Starting soon', obsBitrate: NUMBER, obsDroppedPct: NUMBER } },
  obs_stream_stopped: { tells: { obsScene: 'Starting soon' } },
  obs_scene_changed: {
    params: { scene: 'starting soon' },
    tooMuch: { scene: 'starting soon', canvas: 'vertical' },
    tells: { obsScene: 'Starting soon', obsPreviousScene: 'Live' },
  },
};
/**
 * The trigger types that have a row here; those that need the relay drop out at this point.
 */
const TYPES = TRIGGER_TYPES.filter(({ id }) => Object.hasOwn(ROWS, id));
const rowOf = (type: string): Row => ROWS[type as keyof typeof ROWS];

/** It says all that its texts could, as JSON. */
function actionFor(id: string, type: string, own: object = {}) {
  // Starts from the parameters that the editor would fill in, so a row has to name only those it
  // cares about.
  const { params } = TYPES.find(one => one.id === type)!;
  const defaults = Object.fromEntries(params.map(({ key, default: usual }) => [key, usual]));
  // A timer goes on and on.
  const cooldownMs = type === 'timer' ? 3_600_000 : 0;
  // The row's own parameters come last and replace the defaults.
  const trigger: ActionTrigger = { id: 't', type, params: { ...defaults, ...own }, cooldownMs };
  // The text is JSON made of placeholders, such as {"bits":"{bits}"}. When the action runs, the
  // server puts in the values, and runs() can read {"bits":"150"} back as an object.
  const text = JSON.stringify(Object.fromEntries(namesFor(trigger).map(name => [name, `{${name}}`])));
  return { id, name: id, triggers: [trigger], events: [{ id: 's', type: 'log', text }] };
}
/**
 * The names that an action's text asks for. Tokens of the kind "always" are offered with any
 * trigger and are left out, unless the row tells them itself. A name found in both lists is
 * harmless, as it becomes one key.
 */
const namesFor = (trigger: ActionTrigger) => [
  ...availableTokens([trigger]).flatMap(({ tok, kind }) => (kind === 'always' ? [] : [tok])),
  ...Object.keys(rowOf(trigger.type).tells ?? {}),
];

/**
 * The history as pairs of action id and the texts it was told. Each action has just one step, the
 * log entry, whose text is the JSON from actionFor.
 */
async function runs() {
  const { history } = await app.request('GET /api/actions/history');
  return history.map(({ actionId, steps }) => [actionId, JSON.parse(steps[0]!.text)] as const);
}
/**
 * Compares the whole id, so a run of the "too much" action doesn't end a wait for the real one.
 */
const has = async (type: string) => (await runs()).some(([id]) => id === type);

beforeAll(async () => {
  // The names on the left must keep the order of the calls in the list.
  [twitch, kick, youtube, tiktok, obs, speakerBot] = await Promise.all([
    startTwitch(),
    startKick(),
    startYoutube(),
    startTiktok(),
    startObs(),
    startSpeakerBot(),
  ]);
  youtube.goLive();
  // The redeem row needs this reward; its title is what the trigger is compared with.
  twitch.state.rewards.push({ id: 'r', title: 'Hydrate', cost: 1, is_enabled: true, is_paused: false });
  const here = { enabled: true, host: '127.0.0.1' };
  // Each row gives one action that should run, under the trigger's own id, and, where it has
  // "tooMuch", a second one that shouldn't.
  const settings = {
    actions: {
      items: TYPES.flatMap(({ id }) => {
        const { params, tooMuch } = rowOf(id);
        return [actionFor(id, id, params), ...(tooMuch ? [actionFor(`${id} too much`, id, tooMuch)] : [])];
      }),
      obs: { ...here, port: obs.port, password: obs.state.password },
    },
    goals: { items: [{ id: 'g', title: 'Bits', type: 'bits', target: 150 }] },
    timers: { items: [{ id: 't', name: 'Break', durationSec: 1, remainingMs: 1000 }] },
    ttsEngine: 'speakerbot',
    speakerBot: { ...here, port: speakerBot.port, voice: 'Brian' },
    tts: { kick: { enabled: true } },
  };
  app = await startServer({
    services: { ...twitch.services, ...youtube.services, ...tiktok.services, ...kick.services },
    // Signs in and saves the settings through the store, so the actions and connections are there
    // when the server starts.
    prepare(store) {
      signIn(store, twitch);
      store.updateKickAuth({ clientId: 'app', clientSecret: 'app-secret' });
      const { id: channelId, title, handle } = CHANNEL;
      store.updateYoutubeAuth({
        tokens: { access_token: 'access-0' },
        user: { channelId, title, handle, avatarUrl: '', subscriberCount: null },
      });
      // TikTok stays off for now, so that its stream begins during the test and not before it.
      store.updateConnections({ tiktok: { enabled: false, username: 'ann' } });
      store.updateSettings(settings as unknown as Settings);
    },
    shortcuts: {
      // Takes the place of the system's shortcuts and keeps the callback for the hotkey row.
      register(_, pressed) {
        press = pressed;
        return 'registered';
      },
      unregister() {},
      unregisterAll() {},
    },
  });
});
afterAll(async () => {
  await app.end();
  await Promise.all([twitch, kick, youtube, tiktok, obs, speakerBot].map(one => one.stop()));
});

test('every trigger runs its action once for what really happens, and texts know all that they are offered', async () => {
  // A platform that the diagnostics don't list counts as not connected.
  const isConnected = async (...names: string[]) => {
    const { platforms } = await app.request('GET /api/diagnostics');
    return names.every(name => platforms.find(({ id }) => id === name)?.state === 'connected');
  };
  // From here to the next comment the test waits until the server listens everywhere. What happens
  // before that would reach nobody and isn't sent again.
  await until(() => isConnected('twitch', 'kick'));
  await until(() => twitch.events.subscriptions.length > 20 && kick.relay.listeners.size === 1);
  await until(async () => (await app.request('GET /api/obs/status')).connected);
  await until(() => speakerBot.sockets.size === 1);

  // What is live right at the start has been so before.
  const now = performance.now.bind(performance);
  // Moves the clock two minutes on, so that the server no longer takes a stream for one that was
  // live when it started. The real function is kept beforehand, since the replacement calls it.
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 120_000);
  twitch.goLive({ started_at: new Date().toISOString() });
  // Both are switched on only now, after the jump, so their streams count as newly live.
  await ask('/api/connections', { tiktok: { enabled: true }, youtube: { enabled: true } });
  await until(() => isConnected('tiktok', 'youtube'));

  // Every row happens at once; those without anything of their own add nothing to wait for.
  await Promise.all(TYPES.map(({ id }) => rowOf(id).happens?.()));
  // These wait for the end of a stream and can't run yet. obs_stream_stopped isn't among them,
  // because the OBS row ends its stream itself.
  const LAST = ['stream_offline', 'stream_session_end', 'platform_offline'];
  await expect
    .poll(async () => {
      // Polls for the triggers that haven't run, so a failure names them instead of just giving a
      // number.
      const ran = new Set((await runs()).map(([id]) => id));
      return TYPES.filter(({ id }) => !ran.has(id) && !LAST.includes(id)).map(({ id }) => id);
    })
    .toEqual([]);

  // After this message TikTok counts as offline, and Twitch and YouTube are still live. The
  // streams end one by one, so each wait belongs to one cause.
  tiktok.send({ type: 'WebcastControlMessage', fields: { action: 3 } });
  await until(() => has('platform_offline'));
  twitch.endStream();
  await until(() => has('stream_offline'));
  // Until then, viewers there still have the stream.
  await ask('/api/connections', { youtube: { enabled: false } });
  // The session ends with the last platform. The grace time is 0 here, so it doesn't wait for the
  // stream to come back.
  await until(() => has('stream_session_end'));

  // What the history should be: one run for each row, and none for the "too much" actions.
  const expected = TYPES.map(({ id }) => {
    const { params, tells } = rowOf(id);
    const trigger = actionFor(id, id, params).triggers[0]!;
    // Names that the row doesn't tell should be empty, except the user, who follows from the start
    // of the id. "kick_sub" gives "kick" and so Kim; "hype_train_begin" gives "hype", which has no
    // fan, and stays empty.
    const unsaid = namesFor(trigger).map(name => [
      name,
      name === 'user' ? (FANS[id.split('_', 1)[0]!] ?? '') : '',
    ]);
    // What the row tells comes last and replaces those empty texts.
    return [id, { ...Object.fromEntries(unsaid), ...tells }];
  });
  // The rows happen side by side, so the order of the runs isn't fixed; both lists are sorted by
  // id before they are compared.
  const byId = ([a]: readonly unknown[], [b]: readonly unknown[]) => String(a).localeCompare(String(b));
  expect((await runs()).sort(byId)).toEqual(expected.sort(byId));
});
