/** All that an action can do, as its editor offers it. The editor words the fields itself. */
import { msg, verbatim } from '../msg.ts';

/**
 * One field of a step. The type doesn't tie `default` to `type`; the four helpers below do, so
 * build fields with them. number('ms', 1000) gives the key "ms", the type "number" and the default
 * 1000.
 */
export interface StepParam {
  /**
   * Unique within its step, not across steps, and the type may differ: "enabled" is a bool for
   * twitch_slow but a string for obs_filter, where it starts as "toggle". Look a field up by step
   * and key together.
   */
  key: string;
  /** "json" is kept as text. */
  type: 'string' | 'number' | 'bool' | 'json';
  /** What a new step starts with. */
  default: string | number | boolean;
}

/**
 * The group can't be told from an id's prefix: stream_set_title and shield_mode belong to
 * "twitch", while poll_start belongs to "ext".
 */
export type StepGroup = 'flow' | 'vars' | 'chat' | 'tts' | 'obs' | 'twitch' | 'ext' | 'overlay';

/**
 * A row of the table. It has no id, because the row's key is the id; StepType joins the two.
 */
interface Described {
  label: string;
  group: StepGroup;
  /**
   * In the order in which the row lists them; empty for steps such as `stop` that take nothing.
   */
  params: StepParam[];
}

/**
 * Without `initial` the field starts empty. It also serves for choices that a bool can't hold,
 * such as "toggle", and for numbers that may be left out: the `cost` of twitch_reward_update
 * starts empty, which a number field could not.
 */
const text = (key: string, initial = ''): StepParam => ({ key, type: 'string', default: initial });
/**
 * `initial` is the JSON as text, such as "[]" or "{}". It has to be given, as an empty string
 * would not parse. Nothing here checks it.
 */
const json = (key: string, initial: string): StepParam => ({ key, type: 'json', default: initial });
/**
 * The default is a real number, not its text, and there is no fallback: each row names its own,
 * even when that is 0.
 */
const number = (key: string, initial: number): StepParam => ({ key, type: 'number', default: initial });
const bool = (key: string, initial: boolean): StepParam => ({ key, type: 'bool', default: initial });

/**
 * Takes the group first and gives back a maker of rows. flow(msg('Wait: Delay'), number('ms',
 * 1000)) becomes a row with that label, the group "flow" and a list of one field; further
 * arguments become further fields, in order.
 */
const groupOf =
  (group: StepGroup) =>
  (label: string, ...params: StepParam[]): Described => ({ label, group, params });
/**
 * Makers for the groups with several rows. "chat" and "tts" have one row each, which calls groupOf
 * in place.
 */
const flow = groupOf('flow');
const vars = groupOf('vars');
const obs = groupOf('obs');
const twitch = groupOf('twitch');
const ext = groupOf('ext');
const overlay = groupOf('overlay');

/**
 * This and the next fields are single objects that several rows share. To give one step another
 * default, build a new field in its row: changing the shared one changes every step that uses it.
 */
const enabled = bool('enabled', true);
const muted = bool('muted', true);
/**
 * Setting and incrementing a variable share this field, so that new steps of both kinds start in
 * the same scope and the same name means the same variable.
 */
const scope = text('scope', 'global');
/** Viewers read them: a new step has them in their language. */
export const USUAL_CHOICES = msg('Yes | No');
/**
 * One string holds all the choices, with "|" between them. The chat poll, the native poll and the
 * prediction share this field, so they start with the same two.
 */
const choices = text('options', USUAL_CHOICES);

/** By id, in the order of the editor's list. */
const TABLE = {
  delay: flow(msg('Wait: Delay'), number('ms', 1000)),
  if: flow(
    msg('If: Branch on condition'),
    text('left', '{user}'),
    text('op', 'eq'),
    text('right'),
    text('thenJumpToId'),
    text('elseJumpToId'),
  ),
  random_branch: flow(msg('Random: Weighted branch'), json('branches', '[]')),
  loop_n: flow(msg('Loop: Repeat N times'), number('count', 3), text('untilId')),
  stop: flow(msg('Stop: End action')),
  goto: flow(msg('Go to: Skip to a step'), text('targetId')),
  comment: flow(msg('Comment: No-op note'), text('text')),
  run_action: flow(msg('Run: Another action'), text('actionId')),

  set_var: vars(msg('Variable: Set'), scope, text('name'), text('value')),
  increment_var: vars(msg('Variable: Increment'), scope, text('name'), number('by', 1)),

  send_chat: groupOf('chat')(msg('Chat: Send message'), text('platform', 'trigger'), text('text')),
  speak: groupOf('tts')(
    msg('TTS: Speak text'),
    text('text'),
    text('engine'),
    text('voice'),
    bool('readUsername', false),
  ),

  obs_scene: obs(msg('OBS: Set scene'), text('scene')),
  obs_source_show: obs(msg('OBS: Show source'), text('scene'), text('source')),
  obs_source_hide: obs(msg('OBS: Hide source'), text('scene'), text('source')),
  obs_source_toggle: obs(msg('OBS: Toggle source'), text('scene'), text('source')),
  obs_mute: obs(msg('OBS: Mute / unmute audio'), text('source'), muted),
  obs_refresh_browser: obs(msg('OBS: Refresh browser source'), text('source')),
  obs_stream: obs(msg('OBS: Start / stop streaming'), text('mode', 'start')),
  obs_recording: obs(msg('OBS: Recording start/stop'), text('mode', 'toggle')),
  obs_replay_buffer: obs(msg('OBS: Replay buffer'), text('mode', 'save')),
  obs_filter: obs(
    msg('OBS: Toggle source filter'),
    text('source'),
    text('filter'),
    text('enabled', 'toggle'),
  ),
  obs_set_text: obs(msg('OBS: Set text source'), text('source'), text('text')),
  obs_vertical_scene: obs(msg('OBS: Set vertical scene'), text('scene')),
  obs_vertical_source: obs(
    msg('OBS: Show/hide vertical source'),
    text('scene'),
    text('source'),
    text('visible', 'toggle'),
  ),
  obs_vertical_mute: obs(msg('OBS: Vertical mute'), text('source'), muted),
  obs_vertical_virtualcam: obs(msg('OBS: Vertical virtual camera'), text('mode', 'toggle')),

  twitch_shoutout: twitch(msg('Twitch: Shoutout user'), text('user', '{userName}')),
  twitch_clear: twitch(msg('Twitch: Clear chat')),
  twitch_slow: twitch(msg('Twitch: Slow mode'), enabled, number('seconds', 5)),
  twitch_emote_only: twitch(msg('Twitch: Emote-only'), enabled),
  twitch_followers_only: twitch(msg('Twitch: Followers-only'), enabled, number('minutes', 0)),
  twitch_sub_only: twitch(msg('Twitch: Sub-only'), enabled),
  twitch_timeout: twitch(msg('Twitch: Timeout user'), text('user'), number('seconds', 60), text('reason')),
  twitch_ban: twitch(msg('Twitch: Ban user'), text('user'), text('reason')),
  stream_set_title: twitch(msg('Stream: Set title (all platforms)'), text('title'), text('platforms', 'all')),
  stream_set_category: twitch(
    msg('Stream: Set category (all platforms)'),
    text('category'),
    text('platforms', 'all'),
  ),
  twitch_set_title: twitch(msg('Twitch: Set stream title'), text('title')),
  twitch_set_category: twitch(msg('Twitch: Set category / game'), text('gameName')),
  twitch_clip: twitch(msg('Twitch: Create clip'), bool('announce', true)),
  twitch_marker: twitch(msg('Twitch: Create stream marker'), text('description')),
  /** What is left empty stays as it is. */
  twitch_reward_update: twitch(
    msg('Twitch: Update channel-point reward'),
    text('rewardTitle'),
    text('cost'),
    text('enabled'),
    text('paused'),
    text('maxPerStream'),
    text('maxPerUserPerStream'),
    text('globalCooldownSec'),
    text('skipQueue'),
    text('requireInput'),
  ),

  http: ext(msg('HTTP: Request'), text('method', 'GET'), text('url'), text('body'), json('headers', '{}')),
  discord_webhook: ext(
    msg('Discord: Webhook send'),
    text('webhookId'),
    text('content'),
    text('username'),
    text('avatarUrl'),
  ),
  discord_embed: ext(
    msg('Discord: Rich embed'),
    text('webhookId'),
    text('title'),
    text('description'),
    text('url'),
    text('color', '#8b5cf6'),
    text('imageUrl'),
    text('thumbnailUrl'),
    text('footer'),
    text('username'),
  ),
  hue_light: ext(
    msg('Hue: Set light'),
    text('lightId', 'all'),
    text('on', 'true'),
    text('brightness'),
    text('color'),
    number('transitionMs', 400),
    bool('flash', false),
  ),
  play_sound: ext(msg('Sound: Play file/URL'), text('src'), number('volume', 1)),
  log: ext(msg('Log: Append to history'), text('text')),
  vrchat_status: ext(
    msg('VRChat: Set status'),
    text('statusDescription', verbatim('Streaming on Twitch!')),
    text('availability'),
  ),
  timer_control: ext(
    msg('Timer: Start / pause / add time'),
    text('timerId'),
    text('action', 'start'),
    number('seconds', 60),
  ),
  goal_adjust: ext(msg('Goal: Adjust progress'), text('goalId'), number('by', 1)),
  poll_start: ext(msg('Poll: Start chat poll'), text('question'), choices, number('durationSec', 60)),
  poll_end: ext(msg('Poll: End chat poll')),

  twitch_poll_create: twitch(
    msg('Twitch: Start native poll'),
    text('question'),
    choices,
    number('durationSec', 60),
  ),
  twitch_prediction_create: twitch(
    msg('Twitch: Start prediction'),
    text('question'),
    choices,
    number('windowSec', 120),
  ),
  shield_mode: twitch(msg('Shield: Chat lockdown on/off'), enabled),
  wheel_spin: overlay(msg('Wheel: Spin'), text('entries')),
  custom_scene_play: overlay(msg('Custom Scene: Play'), text('sceneId')),
} satisfies Record<string, Described>;

/**
 * The exact ids, not just string: `satisfies` checks the rows but keeps their keys, where an
 * annotation of Record<string, Described> would lose them. A new row joins this union by itself,
 * and a renamed one breaks the code that names the old id.
 */
export type StepTypeId = keyof typeof TABLE;
/**
 * A row together with its id, which is how code outside gets to see the table.
 */
export interface StepType extends Described {
  id: StepTypeId;
}

/**
 * Object.entries keeps the order in which the rows are written, as long as no id is a whole
 * number; such keys would come first. It types keys as plain strings, hence the cast. The first
 * entry is "delay" with its label, group and fields. The copy is shallow: `params` is still the
 * table's own list, so copy it before changing anything.
 */
export const STEP_TYPES: readonly StepType[] = Object.entries<Described>(TABLE).map(([id, type]) => ({
  id: id as StepTypeId,
  ...type,
}));

/** A jump there ends the action. */
export const END_OF_ACTION = '__end__';
