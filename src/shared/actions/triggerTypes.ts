/** All that can start an action, as its editor offers it. */
import { msg } from '../msg.ts';
import { platformIds } from '../platforms/list.ts';

/**
 * One field of a trigger's form. The compiler doesn't tie "type" to the kind of value in
 * "default": the helpers "text" and "number" keep the two in step, and a field written out by
 * hand, such as "onlyWhenLive" of the timer, has to do so itself.
 */
export interface TriggerParam {
  /**
   * Has to be unique within one trigger's params, but not across triggers: "minCount" and
   * "platform" each occur in several.
   */
  key: string;
  label: string;
  type: 'string' | 'number' | 'bool';
  /** What a new trigger starts with. */
  default: string | number | boolean;
  /**
   * Neither helper sets it, so a trigger that wants one spreads the helper's result and adds it,
   * as "chat_contains" does.
   */
  placeholder?: string;
  /**
   * The stored value comes first, the words for it second. The default is one of the values, not a
   * label: "canvas" starts with "main", whose label is "Main [canvas]".
   */
  choices?: [value: string, label: string][];
}

/**
 * A trigger without its id. The id is the key in TABLE and is joined to it only in TRIGGER_TYPES,
 * so that it is written once and can't disagree with the key.
 */
interface Described {
  label: string;
  /** Where the editor files it: "any" is every chat, "-" none. */
  platforms: string[];
  params: TriggerParam[];
}

/**
 * The initial value may be left out because an empty text has a meaning of its own in many of
 * these fields: "empty = any". A field that shouldn't start that way names its value, such as
 * "Rose" for the gift.
 */
const text = (key: string, label: string, initial = ''): TriggerParam => ({
  key,
  label,
  type: 'string',
  default: initial,
});
/**
 * Unlike for a text, the initial value must be given: which number lets everything through differs
 * by field, 0 for "minPercent" but 1 for "minCount".
 */
const number = (key: string, label: string, initial: number): TriggerParam => ({
  key,
  label,
  type: 'number',
  default: initial,
});

/**
 * Takes one platform and wraps it in the list that Described asks for. A trigger with several,
 * such as "chat_command", is therefore written out as an object. Without further arguments
 * "params" is an empty list, never undefined, so readers can loop over it unchecked.
 */
const on = (platform: string, label: string, ...params: TriggerParam[]): Described => ({
  label,
  platforms: [platform],
  params,
});
/**
 * For what belongs to no single chat. Triggers for any platform's going live use it too and ask
 * for the platform in a field instead.
 */
const inApp = (label: string, ...params: TriggerParam[]) => on('-', label, ...params);

/**
 * Has the same key as "platform" below but spells "no limit" as "any", where that one leaves the
 * text empty. Swapping the two would change what a new trigger starts with.
 */
const chat = text('platform', msg('Platform'), 'any');
const platform = text('platform', msg('Platform (empty = any)'));
/**
 * This object and the other shared fields here are put into several triggers as they are, not
 * copied. Changing one in place would change it in each of those triggers; spread it first, as
 * "chat_contains" does with its text.
 */
const goal = text('goalId', msg('Goal (optional: empty = any)'));
const alias = text('alias', msg('Alias (optional: empty = any)'));
/**
 * For gifts on Twitch and YouTube. Kick's gifted subs have the same key and initial value but a
 * label of their own, so a new label here doesn't reach them.
 */
const minCount = number('minCount', msg('Min count'), 1);
const minViewers = number('minViewers', msg('Min viewers'), 1);

/** By id, in the order of the editor's list. */
const TABLE = {
  chat_command: {
    label: msg('Chat: Command (e.g. !discord)'),
    platforms: [...platformIds({ kind: 'streaming', order: 'chat' }), 'any'],
    params: [text('command', msg('Command'), 'discord'), chat],
  },
  chat_contains: on(
    'any',
    msg('Chat: Contains text'),
    {
      ...text('contains', msg('Contains (leave empty for every message)')),
      placeholder: msg('Every message'),
    },
    chat,
  ),
  chat_regex: on('any', msg('Chat: Matches a pattern (advanced)'), text('regex', msg('Regex')), chat),

  twitch_redeem: on(
    'twitch',
    msg('Twitch: Channel point redeem'),
    text('rewardTitle', msg('Reward title (case-insensitive)')),
  ),
  twitch_sub: on('twitch', msg('Twitch: Sub / resub')),
  twitch_gift: on('twitch', msg('Twitch: Gift subs (N or more at once)'), minCount),
  twitch_cheer: on('twitch', msg('Twitch: Cheer (N bits or more)'), number('minBits', msg('Min bits'), 100)),
  twitch_raid: on('twitch', msg('Twitch: Raid (N viewers or more)'), minViewers),
  twitch_follow: on('twitch', msg('Twitch: Follow')),
  stream_online: on('twitch', msg('Twitch: Went live')),
  stream_offline: on('twitch', msg('Twitch: Went offline')),

  tiktok_gift_min: on(
    'tiktok',
    msg('TikTok: Gift (N coins or more)'),
    number('minCoins', msg('Min coins'), 50),
  ),
  tiktok_gift_exact: on('tiktok', msg('TikTok: Specific gift'), text('giftName', msg('Gift name'), 'Rose')),
  tiktok_any_gift: on('tiktok', msg('TikTok: Any gift')),
  tiktok_follow: on('tiktok', msg('TikTok: Follow')),
  tiktok_share: on('tiktok', msg('TikTok: Share')),
  tiktok_join: on('tiktok', msg('TikTok: Join')),
  tiktok_like: on(
    'tiktok',
    msg('TikTok: Likes (N or more at once)'),
    number('minLikes', msg('Min likes in burst'), 10),
  ),
  tiktok_live: on('tiktok', msg('TikTok: Went live')),

  youtube_superchat: on(
    'youtube',
    msg('YouTube: Super Chat ($N or more)'),
    number('minUsd', msg('Min USD value'), 5),
  ),
  youtube_superchat_tier: on(
    'youtube',
    msg('YouTube: Super Chat (tier N or higher)'),
    number('minTier', msg('Min tier (1-10)'), 1),
  ),
  youtube_member: on('youtube', msg('YouTube: New member')),
  youtube_member_milestone: on(
    'youtube',
    msg('YouTube: Member milestone (N months or more)'),
    number('minMonths', msg('Min months'), 1),
  ),
  youtube_gift: on('youtube', msg('YouTube: Gift memberships (N or more)'), minCount),
  youtube_gift_received: on('youtube', msg('YouTube: Gift membership received')),
  youtube_live: on('youtube', msg('YouTube: Went live')),

  timer: inApp(
    msg('Timer: every N seconds'),
    number('intervalSec', msg('Interval (sec)'), 600),
    { key: 'onlyWhenLive', label: msg('Only when stream live'), type: 'bool', default: true },
    number('minChatActive', msg('Min chats in last 5 min (0=any)'), 0),
  ),
  webhook_in: inApp(
    msg('Web link: Another app calls it (webhook)'),
    text('slug', msg('Path slug (POST /api/actions/webhook/<slug>)')),
  ),
  manual: inApp(msg('Manual: Run button only')),
  hotkey: inApp(
    msg('Hotkey: Global keyboard shortcut'),
    text('accelerator', msg('Shortcut (e.g. Ctrl+Shift+1)')),
  ),
  tts_speech_start: inApp(msg('TTS: Speech started'), alias),
  tts_speech_end: inApp(msg('TTS: Speech ended'), alias),

  goal_progress: inApp(msg('Goal: Progress'), goal, number('minPercent', msg('Min percent (0 = any)'), 0)),
  goal_complete: inApp(msg('Goal: Completed'), goal),
  poll_ended: inApp(msg('Poll: Chat poll ended')),
  twitch_poll_ended: on('twitch', msg('Twitch: Poll ended')),
  twitch_prediction_locked: on('twitch', msg('Twitch: Prediction locked')),
  twitch_prediction_ended: on('twitch', msg('Twitch: Prediction resolved')),
  wheel_result: inApp(msg('Wheel: Spin landed')),
  hype_train_begin: on('twitch', msg('Twitch: Hype Train started')),
  hype_train_progress: on(
    'twitch',
    msg('Twitch: Hype Train reaches level N'),
    number('minLevel', msg('Min level'), 2),
  ),
  hype_train_end: on('twitch', msg('Twitch: Hype Train ended')),
  timer_finished: inApp(msg('Timer: Reached zero'), text('timer', msg('Timer name (empty = any)'))),

  platform_live: inApp(msg('Any platform: Went live'), platform),
  platform_offline: inApp(msg('Any platform: Went offline'), platform),
  stream_session_start: inApp(msg('Stream: Session started (any platform)')),
  stream_session_end: inApp(msg('Stream: Session ended (any platform)')),

  kick_follow: on('kick', msg('Kick: Follow')),
  kick_sub: on('kick', msg('Kick: Subscription')),
  kick_gift_subs: on('kick', msg('Kick: Gifted subs (N or more)'), number('minCount', msg('Min gifted'), 1)),
  kick_host: on('kick', msg('Kick: Host / raid (N viewers or more)'), minViewers),

  obs_stream_started: inApp(msg('OBS: Stream started')),
  obs_stream_stopped: inApp(msg('OBS: Stream stopped')),
  obs_stream_reconnecting: inApp(msg('OBS: Stream reconnecting')),
  obs_dropped_frames: inApp(msg('OBS: Dropping frames')),
  obs_scene_changed: inApp(msg('OBS: Scene changed'), text('scene', msg('Scene (empty = any)')), {
    ...text('canvas', msg('Canvas'), 'main'),
    choices: [
      ['main', msg('Main [canvas]')],
      ['vertical', msg('Vertical')],
      ['any', msg('Either [canvas]')],
    ],
  }),

  relay_destination_live: inApp(msg('Sendaro: Platform went live'), platform),
  relay_destination_dropped: inApp(msg('Sendaro: Platform dropped'), platform),
  relay_destination_reconnected: inApp(msg('Sendaro: Platform reconnected'), platform),
  relay_destination_failed: inApp(msg('Sendaro: Platform needs attention'), platform),
  video_started: inApp(msg('Sendaro: Video stream started')),
  video_item_started: inApp(msg('Sendaro: Next video started')),
  video_ended: inApp(msg('Sendaro: Video stream ended')),
} satisfies Record<string, Described>;

/**
 * TABLE is checked with "satisfies" and not annotated as a Record, because an annotation would
 * widen its keys and leave this type a plain string. As it is, a new row adds its id here by
 * itself, and a renamed one makes outdated uses of this type fail to compile.
 */
export type TriggerTypeId = keyof typeof TABLE;
export interface TriggerType extends Described {
  id: TriggerTypeId;
}

/**
 * Object.entries returns keys in the order they were written, as long as none looks like a whole
 * number, and the editor's order rests on that. It types the keys as plain strings, hence the
 * cast. The spread is shallow: "platforms" and "params" are the very lists of TABLE.
 */
export const TRIGGER_TYPES: readonly TriggerType[] = Object.entries<Described>(TABLE).map(([id, type]) => ({
  id: id as TriggerTypeId,
  ...type,
}));

/**
 * Filled as a set of TriggerTypeId, so that a misspelled id doesn't compile, but declared as a set
 * of strings, so that it can be asked about any string. Chat triggers are missing because
 * "isViewerTrigger" knows them by their prefix. Nothing checks that the list is complete: a new
 * trigger that viewers set off must be added by hand, or it counts as nobody's, as "timer" does.
 */
const BY_VIEWERS: ReadonlySet<string> = new Set<TriggerTypeId>([
  'twitch_redeem',
  'twitch_sub',
  'twitch_gift',
  'twitch_cheer',
  'twitch_raid',
  'twitch_follow',
  'tiktok_gift_min',
  'tiktok_gift_exact',
  'tiktok_any_gift',
  'tiktok_follow',
  'tiktok_share',
  'tiktok_join',
  'tiktok_like',
  'youtube_superchat',
  'youtube_superchat_tier',
  'youtube_member',
  'youtube_member_milestone',
  'youtube_gift',
  'youtube_gift_received',
  'kick_follow',
  'kick_sub',
  'kick_gift_subs',
  'kick_host',
  'wheel_result',
]);

/** Only chat lines tell the role of who sent them. */
export const isRoleTrigger = (type: string) => type.startsWith('chat_');
/** A viewer sets it off, so it can be kept to some of them. */
export const isViewerTrigger = (type: string) => isRoleTrigger(type) || BY_VIEWERS.has(type);
