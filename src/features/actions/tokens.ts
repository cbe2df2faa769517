/*
 * Works out which tokens the text fields of an action can offer, given its triggers. One table
 * lists the tokens with a kind and platforms, another says what each trigger type supplies.
 * availableTokens merges what the triggers supply into a set of platforms, a set of names and two
 * flags, then filters the first table by them. The tables are joined by plain strings, so a
 * token's name has to be spelled the same in both.
 */
import { isViewerTrigger } from '#shared/actions/triggerTypes.ts';
import { msg, verbatim } from '#shared/msg.ts';
import { platformIds } from '#shared/platforms/list.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import type { Token } from '../../components/controls/index.ts';

/** "chat" tells of a chat line, "command" of its words, "extra" of the event whose trigger names it. */
type Kind = 'chat' | 'command' | 'extra' | 'always';
/**
 * Adds to the token shown in the list the `kind` by which availableTokens decides whether to offer
 * it.
 */
interface ActionToken extends Token {
  kind: Kind;
  /** None for what no platform has a part in. */
  platforms: readonly string[];
}

/**
 * Called in two steps: the kind first, which gives a helper, then one call per token. `more` is
 * spread last, so it can replace the default platforms. 'any' is in the set that availableTokens
 * compares with, so a chat token that keeps the default is offered for any chat, while `isVip`
 * with ['twitch'] needs Twitch among the platforms.
 */
const kind =
  (name: Kind) =>
  (tok: string, desc: string, more: Partial<Token> = {}): ActionToken => ({
    tok,
    desc,
    kind: name,
    platforms: ['any'],
    ...more,
  });
const chat = kind('chat');
const command = kind('command');
/**
 * Tokens of this kind appear only when a trigger lists them by name. Their `platforms` play no
 * part in that choice.
 */
const extra = kind('extra');
/**
 * Offered whatever the triggers are, even when `platforms` names just one.
 */
const always = kind('always');

/** All that a text of an action can fill in, in the order of the list that offers it. */
const ACTION_TOKENS: readonly ActionToken[] = [
  chat('user', msg('Display name')),
  chat('userName', msg('Login (lowercase)')),
  chat('userId', msg('Numeric user id')),
  chat('platform', verbatim('twitch / youtube / tiktok / kick')),
  chat('role', verbatim('broadcaster / mod / vip / sub')),
  chat('text', msg('Full message text')),
  chat('permissionTier', msg('Highest tier the user holds')),
  chat('isBroadcaster', verbatim('true / false')),
  chat('isModerator', verbatim('true / false')),
  chat('isVip', verbatim('true / false'), { platforms: ['twitch'] }),
  chat('isSubscriber', verbatim('true / false')),
  chat('isFollower', verbatim('true / false')),
  command('args', msg('All words after !command')),
  command('arg1', msg('1st word after !command')),
  command('arg2', msg('2nd word after !command')),
  command('arg3', msg('3rd word after !command')),
  command('arg4', msg('4th word after !command')),
  command('arg5', msg('5th word after !command')),
  extra('fromUser', msg("Raider's name (raid trigger)"), { platforms: ['twitch'] }),
  extra('fromUserLogin', msg("Raider's login, for shoutouts (raid trigger)"), { platforms: ['twitch'] }),
  extra('raidViewers', msg('Raid viewer count'), { platforms: ['twitch'] }),
  extra('rewardTitle', msg('Channel point reward title'), { platforms: ['twitch'] }),
  extra('redeemInput', msg('Text user typed at redemption'), { platforms: ['twitch'] }),
  extra('bits', msg('Bits cheered (cheer trigger)'), { platforms: ['twitch'] }),
  extra('subTier', msg('T1 / T2 / T3 (sub trigger)'), { platforms: ['twitch'] }),
  extra('subMonths', msg('Cumulative months (resub trigger)'), { platforms: ['twitch'] }),
  extra('value', msg('Bits / sub months / gift count / superchat $'), {
    platforms: ['twitch', 'tiktok', 'youtube', 'kick'],
  }),
  extra('amountMicros', msg('YouTube superchat amount in micros'), { platforms: ['youtube'] }),
  extra('currency', msg('Superchat currency code'), { platforms: ['youtube'] }),
  extra('tier', msg('Superchat tier / membership tier'), { platforms: ['youtube'] }),
  extra('months', msg('Member milestone months'), { platforms: ['youtube'] }),
  chat('youtubeChannelId', msg("Author's YouTube channel id"), { platforms: ['youtube'] }),
  chat('uniqueId', msg('@handle (no @)'), { platforms: ['tiktok'] }),
  extra('coins', msg('What the gifts cost in coins'), { platforms: ['tiktok'] }),
  extra('giftName', msg('Gift name (Rose, Galaxy, etc.)'), { platforms: ['tiktok'] }),
  extra('giftId', msg('TikTok internal gift id'), { platforms: ['tiktok'] }),
  extra('repeatCount', msg('Combo gift count'), { platforms: ['tiktok'] }),
  extra('question', msg('Poll / prediction question')),
  extra('winnerLabel', msg('Winning option (poll/prediction end)')),
  extra('winnerVotes', msg('Votes on the winning option')),
  extra('totalVotes', msg('Total votes cast')),
  extra('wheelResult', msg('Winning wheel slice (wheel trigger)')),
  extra('timerName', msg('Name of the timer')),
  extra('hypeLevel', msg('Hype Train level'), { platforms: ['twitch'] }),
  extra('obsScene', msg('OBS scene now on program'), { platforms: [] }),
  extra('obsPreviousScene', msg('OBS scene before the change'), { platforms: [] }),
  extra('obsBitrate', msg('OBS stream bitrate, kbps'), { platforms: [] }),
  extra('obsDroppedPct', msg('OBS dropped frames, % (last ~10s)'), { platforms: [] }),
  extra('relayPlatform', msg('Sendaro platform id (kick, youtube…)'), { platforms: [] }),
  extra('relayDestination', msg('Sendaro platform name'), { platforms: [] }),
  extra('relayError', msg('Why the platform dropped or failed'), { platforms: [] }),
  extra('videoName', msg("The video's name (Stream a video)"), { platforms: [] }),
  extra('videoSeconds', msg('Video length, or seconds streamed at the end'), { platforms: [] }),
  extra('hypeTotal', msg('Hype Train total points'), { platforms: ['twitch'] }),
  extra('hypePercent', msg('Progress % within current level'), { platforms: ['twitch'] }),
  extra('goalId', msg('Goal id (goal triggers)')),
  extra('goalTitle', msg('Goal title (goal triggers)')),
  extra('goalCurrent', msg('Goal progress value')),
  extra('goalTarget', msg('Goal target value')),
  extra('goalPercent', msg('Goal progress percent (0-100+)')),
  always('action.name', msg('Name of the firing action')),
  always('action.id', msg('Internal id of the firing action')),
  always('trigger.type', msg('Trigger type that fired (e.g. chat_command)')),
  always('cooldown.remaining', msg('Seconds left on cooldown (cooldown reply)')),
  always('seconds', msg('Alias of cooldown.remaining')),
  always('date', verbatim('YYYY-MM-DD')),
  always('time', verbatim('HH:MM (24h)')),
  always('day', msg('Monday / Tuesday / …')),
  always('timestamp', msg('Unix epoch (seconds)')),
  always('random', msg('Random integer 1–100')),
  always('random.', msg('Random integer 1–N (e.g. random.10) or A-B (random.5-15)'), { partial: true }),
  always('channel', msg("Broadcaster's display name"), { platforms: ['twitch'] }),
  always('channelLogin', msg("Broadcaster's Twitch login"), { platforms: ['twitch'] }),
  always('title', msg('Alias of streamTitle')),
  always('streamTitle', msg('Live stream title')),
  always('game', msg('Alias of streamGame')),
  always('category', msg('Alias of streamGame')),
  always('streamCategory', msg('Alias of streamGame')),
  always('streamGame', msg('Live stream category / game')),
  always('viewerCount', msg('Live viewer count'), { platforms: ['twitch'] }),
  always('streamStartedAt', msg('Stream start time (ISO)')),
  always('uptime', msg('Alias of streamUptime')),
  always('streamUptime', msg('Stream uptime (e.g. 2h 15m)')),
  always('live', msg('Alias of isLive')),
  always('isLive', msg('true / false (stream live state)')),
  always('nowPlaying.track', msg('Current Spotify track name')),
  always('nowPlaying.artist', msg('Current Spotify artist(s)')),
  always('nowPlaying.url', msg('Current Spotify track URL')),
  always('var.', msg('Global variable (append name)'), { partial: true }),
  always('user.var.', msg('Per-user variable (append name)'), { partial: true }),
];

/**
 * What one trigger type contributes. The contributions of several triggers are added together,
 * never narrowed down.
 */
interface Given {
  /**
   * Only matters for chat tokens, so it has an effect when some trigger of the action is a chat
   * one. A `twitch_follow` beside a command for YouTube chat puts Twitch into the set too, and
   * `isVip` is then offered.
   */
  platforms: readonly string[];
  /**
   * Names from ACTION_TOKENS, of whatever kind. They are typed as plain strings, so a misspelt one
   * raises no error and simply offers nothing.
   */
  extras: readonly string[];
  /** It comes from a chat, which its own parameter may name. */
  isChat?: true;
  /**
   * Needed on top of `isChat`, because a trigger that matches any chat line has no command whose
   * words could be filled in.
   */
  isCommand?: true;
}

/**
 * An empty platform adds none. It serves triggers whose names alone decide what is offered, such
 * as goals, timers and OBS events.
 */
const from = (platform: string, ...extras: string[]): Given => ({
  platforms: platform ? [platform] : [],
  extras,
});
/**
 * One object shared by the three gift triggers. availableTokens only reads these entries, so
 * sharing is harmless as long as nothing writes to them.
 */
const gift = from('tiktok', 'giftName', 'giftId', 'coins', 'repeatCount');
/**
 * `text` is a chat token, yet naming it here offers it without the rest of the chat tokens, such
 * as `role`. A cheer and a member milestone do the same.
 */
const superChat = from('youtube', 'value', 'amountMicros', 'currency', 'tier', 'text');
const goal = from('', 'goalId', 'goalTitle', 'goalCurrent', 'goalTarget', 'goalPercent');
const poll = from('', 'question', 'winnerLabel', 'winnerVotes', 'totalVotes');
const destination = from('', 'relayPlatform', 'relayDestination');
/**
 * Like `destination`, with the reason added, for the two triggers that report trouble.
 */
const broken = from('', 'relayPlatform', 'relayDestination', 'relayError');
const video = from('', 'videoName', 'videoSeconds');
/**
 * `platforms` stays empty because it depends on the single trigger: chatsOf reads it from the
 * parameters instead.
 */
const chatLine: Given = { platforms: [], extras: [], isChat: true };

/** What each type of trigger fills in. One that isn't here adds nothing. */
export const TRIGGER_TOKENS: ReadonlyMap<string, Given> = new Map<string, Given>(
  Object.entries({
    chat_command: { ...chatLine, isCommand: true },
    chat_contains: chatLine,
    chat_regex: chatLine,
    twitch_redeem: from('twitch', 'rewardTitle', 'redeemInput'),
    twitch_sub: from('twitch', 'value', 'subTier', 'subMonths'),
    twitch_gift: from('twitch', 'value'),
    twitch_cheer: from('twitch', 'value', 'bits', 'text'),
    twitch_raid: from('twitch', 'fromUser', 'fromUserLogin', 'raidViewers', 'value'),
    twitch_follow: from('twitch'),
    stream_online: from('twitch'),
    stream_offline: from('twitch'),
    tiktok_gift_min: gift,
    tiktok_gift_exact: gift,
    tiktok_any_gift: gift,
    tiktok_follow: from('tiktok'),
    tiktok_share: from('tiktok'),
    tiktok_join: from('tiktok'),
    tiktok_like: from('tiktok', 'value'),
    youtube_superchat: superChat,
    youtube_superchat_tier: superChat,
    youtube_member: from('youtube', 'tier'),
    youtube_gift_received: from('youtube', 'tier'),
    youtube_member_milestone: from('youtube', 'tier', 'months', 'text'),
    youtube_gift: from('youtube', 'tier', 'repeatCount', 'value'),
    youtube_live: from('youtube'),
    kick_follow: from('kick'),
    kick_sub: from('kick', 'value'),
    kick_gift_subs: from('kick', 'value'),
    kick_host: from('kick', 'value'),
    goal_progress: goal,
    goal_complete: goal,
    poll_ended: poll,
    twitch_poll_ended: poll,
    twitch_prediction_locked: from('', 'question', 'totalVotes'),
    twitch_prediction_ended: from('', 'question', 'winnerLabel', 'totalVotes'),
    wheel_result: from('', 'wheelResult'),
    timer_finished: from('', 'timerName'),
    platform_live: from('', 'platform'),
    platform_offline: from('', 'platform'),
    obs_stream_started: from('', 'obsScene'),
    obs_stream_stopped: from('', 'obsScene'),
    obs_stream_reconnecting: from('', 'obsScene', 'obsBitrate'),
    obs_dropped_frames: from('', 'obsDroppedPct', 'obsBitrate', 'obsScene'),
    obs_scene_changed: from('', 'obsScene', 'obsPreviousScene'),
    relay_destination_live: destination,
    relay_destination_reconnected: destination,
    relay_destination_dropped: broken,
    relay_destination_failed: broken,
    video_started: video,
    video_item_started: video,
    video_ended: video,
    hype_train_begin: from('', 'hypeLevel', 'hypeTotal', 'hypePercent'),
    hype_train_progress: from('', 'hypeLevel', 'hypeTotal', 'hypePercent'),
    hype_train_end: from('', 'hypeLevel', 'hypeTotal'),
  }),
);

/**
 * The platforms whose chats a chat trigger listens to. 'Twitch' gives ['twitch'], while 'any', '-'
 * and an empty choice give the ids of all streaming platforms. Lowercasing comes first, because
 * the result is compared with the lowercase names in the token table.
 */
const chatsOf = ({ params }: ActionTrigger) => {
  const platform = toText(params.platform).toLowerCase();
  return ['', 'any', '-'].includes(platform) ? platformIds({ kind: 'streaming' }) : [platform];
};

/** What the texts of an action with these triggers can fill in. */
export function availableTokens(triggers: readonly ActionTrigger[]): readonly ActionToken[] {
  // Starts with 'any', which is the default platform of a token. Without it, tokens such as
  // `userName` would match no platform and vanish from the list.
  const platforms = new Set(['any']);
  const extras = new Set<string>();
  // While nothing starts it, it may become anything.
  let isChat = triggers.length === 0;
  // Stays false without triggers, unlike `isChat`. An action that has none yet is therefore
  // offered the general chat tokens, but neither `args` and its kind nor those bound to one
  // platform, such as `isVip`.
  let isCommand = false;
  for (const trigger of triggers) {
    const given = TRIGGER_TOKENS.get(trigger.type);
    // An unlisted type adds nothing from the table, though it can still bring in `user` further
    // down.
    if (!given) continue;
    // One chat trigger is enough, and a later trigger of another type doesn't take the flag back.
    // The list is thus what at least one trigger can fill in, not what all of them can.
    isChat ||= given.isChat === true;
    isCommand ||= given.isCommand === true;
    // A command limited to Twitch makes the set 'any' and 'twitch', so `isVip` is offered and
    // `youtubeChannelId` is not. With the platform left at 'any', each streaming platform is added
    // and both can appear.
    for (const platform of given.isChat ? chatsOf(trigger) : given.platforms) platforms.add(platform);
    for (const name of given.extras) extras.add(name);
  }
  // `user` is a chat token, so a trigger that is caused by a viewer but isn't a chat line would
  // miss it. Adding it by name brings in the display name alone.
  if (triggers.some(({ type }) => isViewerTrigger(type))) extras.add('user');
  // Filtering keeps the order of the table. A name in `extras` passes before kind and platform are
  // looked at: an action with only `twitch_cheer` gets `value`, `bits` and `text` besides the
  // tokens that are always there, but not `userId`, as no chat trigger set `isChat`.
  return ACTION_TOKENS.filter(
    token =>
      token.kind === 'always' ||
      extras.has(token.tok) ||
      (token.kind === 'command' && isCommand) ||
      (token.kind === 'chat' && isChat && token.platforms.some(platform => platforms.has(platform))),
  );
}
