/*
 * Maps the parameters of steps to what the editor shows for them: a label and, where needed,
 * choices, suggestions, a hint or a special look. It all rests on one table keyed by parameter, in
 * which a "type.key" entry stands in for the plain key in a single step type. fieldOf reads that
 * table and falls back to the raw key as the label, so a lookup always yields a field. stepBrief
 * uses the same lookup to decide which values a closed step shows.
 */
import type { StepParam } from '#shared/actions/stepTypes.ts';
import { msg, verbatim } from '#shared/msg.ts';
import { own } from '#shared/settings/rules.ts';

/** What a field chooses from, where the app knows it. */
type Names = 'scenes' | 'verticalScenes' | 'sources' | 'inScene' | 'inVerticalScene';
/**
 * useRecords has a case for each of these kinds. One added here without a case there would get an
 * empty list.
 */
export type Records = 'webhooks' | 'customScenes' | 'timers' | 'goals' | 'actions' | 'lights';

/**
 * choices, names and records are three different sources of values, and no entry of the table sets
 * more than one. stepBrief depends on the difference: fields with choices or records are left out
 * of a closed step, since they hold a code or an id, while names and free text are shown. Giving a
 * field choices therefore also removes it from that summary.
 */
export interface StepField {
  /**
   * Has to differ from the parameter's key, or fields.test.ts reports the field as one without
   * words.
   */
  label: string;
  /** One of a few. */
  choices?: readonly (readonly [value: string, label: string])[];
  /** Offered while typing. */
  names?: Names;
  /** One of the streamer's own, by its id. `none` is what an empty field means. */
  records?: Records;
  /**
   * Set only beside `records`. For timerId it names a fallback, "The only timer"; for goalId it
   * asks for a choice, "Pick a goal". lightId goes without it, and its list from useRecords starts
   * with an entry for all lights.
   */
  none?: string;
  /**
   * Either an example of what to type, such as "deaths", or what leaving the field empty means,
   * such as "The usual one".
   */
  placeholder?: string;
  /**
   * For what the label can't say, such as the sign that separates several entries in one text.
   */
  hint?: string;
  /**
   * For values that aren't picked from a list. 'seconds' is set for delay.ms alone, where the
   * value is in milliseconds but the label asks for seconds; stepBrief divides it by 1000 too, so
   * 1500 reads "1.5 s". Keys such as durationSec are in seconds already and go without it.
   */
  look?: 'long' | 'wide' | 'color' | 'seconds' | 'percent';
}

/**
 * The values are the strings 'true' and 'false', not booleans, because a choice is a pair of
 * strings. There is no entry for leaving the state alone; NO_CHANGE has one.
 */
const ON_OFF_TOGGLE = [
  ['toggle', msg('Toggle')],
  ['true', msg('Turn on')],
  ['false', msg('Turn off')],
] as const;
/**
 * For steps that update only some settings. The empty string is a third state here, so it must not
 * be read as off.
 */
const NO_CHANGE = [
  ['', msg('No change')],
  ['true', msg('Turn on')],
  ['false', msg('Turn off')],
] as const;
/**
 * Shared by the stream and the recording, and placed after 'save' for the replay buffer, so a
 * change reaches all three. useForbidden compares the mode of obs_stream with 'start' and 'stop',
 * so renaming either value would switch off its check.
 */
const START_STOP_TOGGLE = [
  ['start', msg('Start')],
  ['stop', msg('Stop')],
  ['toggle', msg('Toggle')],
] as const;

/** No other source can be shown or hidden there, and OBS has some that stand on another canvas alone. */
const IN_SCENE = { label: msg('Source'), names: 'inScene' } as const;
/**
 * The same words as the empty entry of NO_CHANGE, for fields that are typed into and so have no
 * entry to say it.
 */
const EMPTY_KEEPS = msg('No change');
/**
 * One text holds all the answers: "Yes | No" stands for two.
 */
const ANSWERS = { label: msg('Answers'), hint: msg('Put | between them: Yes | No') };

/** By the key of a parameter; "type.key" where a type means something else by it. */
const FIELDS: Readonly<Record<string, StepField>> = {
  'delay.ms': { label: msg('Wait (seconds)'), look: 'seconds' },
  left: { label: msg('This value') },
  op: {
    label: msg('Comparison'),
    choices: [
      ['eq', msg('is')],
      ['neq', msg('is not')],
      ['contains', msg('contains')],
      ['startswith', msg('starts with')],
      ['gte', msg('is at least')],
      ['lte', msg('is at most')],
      ['regex', msg('matches the pattern')],
      ['role', msg("the viewer's role is")],
      ['platform', msg('the platform is')],
    ],
  },
  right: { label: msg('Compared with') },
  count: { label: msg('Times') },
  actionId: { label: msg('Action'), records: 'actions', none: msg('Pick an action') },
  'comment.text': { label: msg('Note [comment]') },
  'log.text': { label: msg('Text') },

  scope: {
    label: msg('Belongs to'),
    choices: [
      ['global', msg('Everyone')],
      ['user', msg('Each viewer')],
    ],
  },
  name: { label: msg('Variable name'), placeholder: verbatim('deaths') },
  value: { label: msg('Value') },
  by: { label: msg('Add') },

  'send_chat.platform': {
    label: msg('Chat'),
    choices: [
      ['trigger', msg('Same as trigger')],
      ['twitch', verbatim('Twitch')],
      ['youtube', verbatim('YouTube')],
      ['kick', verbatim('Kick')],
    ],
  },
  text: { label: msg('Text'), look: 'long' },
  'obs_set_text.text': { label: msg('Text') },
  engine: {
    label: msg('Read by'),
    choices: [
      ['', msg('The same as chat')],
      ['native', msg('Built-in voices')],
      ['speakerbot', verbatim('Speaker.bot')],
      ['ttsmonster', verbatim('TTS Monster')],
      ['talkmodachi', verbatim('Talkmodachi')],
    ],
  },
  voice: { label: msg('Voice'), placeholder: msg('The usual one') },
  readUsername: { label: msg('Say the name first') },

  scene: { label: msg('Scene'), names: 'scenes' },
  'obs_vertical_scene.scene': { label: msg('Scene'), names: 'verticalScenes' },
  'obs_vertical_source.scene': { label: msg('Scene'), names: 'verticalScenes' },
  source: { label: msg('Source'), names: 'sources' },
  'obs_source_show.source': IN_SCENE,
  'obs_source_hide.source': IN_SCENE,
  'obs_source_toggle.source': IN_SCENE,
  'obs_vertical_source.source': { label: msg('Source'), names: 'inVerticalScene' },
  muted: { label: msg('Muted') },
  'obs_stream.mode': {
    label: msg('Do this'),
    choices: START_STOP_TOGGLE,
    hint: msg('Whether actions may do this is set above, under Services, OBS.'),
  },
  'obs_recording.mode': { label: msg('Do this'), choices: START_STOP_TOGGLE },
  'obs_replay_buffer.mode': {
    label: msg('Do this'),
    choices: [['save', msg('Save clip')], ...START_STOP_TOGGLE],
  },
  'obs_vertical_virtualcam.mode': {
    label: msg('Do this'),
    choices: [
      ['toggle', msg('Toggle')],
      ['start', msg('Start')],
      ['stop', msg('Stop')],
    ],
  },
  filter: { label: msg('Filter') },
  'obs_filter.enabled': { label: msg('Do this'), choices: ON_OFF_TOGGLE },
  visible: {
    label: msg('Do this'),
    choices: [
      ['toggle', msg('Toggle')],
      ['show', msg('Show')],
      ['hide', msg('Hide')],
    ],
  },

  user: {
    label: msg('Viewer'),
    hint: msg('Skips viewers from other platforms: on Twitch, their name may belong to someone else.'),
  },
  seconds: { label: msg('Seconds') },
  minutes: { label: msg('Minutes') },
  reason: { label: msg('Reason') },
  enabled: { label: msg('On') },
  title: { label: msg('Title') },
  category: { label: msg('Category') },
  gameName: { label: msg('Category') },
  platforms: { label: msg('Platforms'), hint: msg('all, or names with commas: twitch, kick') },
  announce: { label: msg('Post the link in chat') },
  description: { label: msg('Description') },
  rewardTitle: { label: msg('Reward name') },
  cost: { label: msg('Cost'), placeholder: EMPTY_KEEPS },
  'twitch_reward_update.enabled': { label: msg('In the shop'), choices: NO_CHANGE },
  paused: { label: msg('Paused'), choices: NO_CHANGE },
  maxPerStream: { label: msg('Max per stream'), placeholder: EMPTY_KEEPS },
  maxPerUserPerStream: { label: msg('Max per viewer and stream'), placeholder: EMPTY_KEEPS },
  globalCooldownSec: { label: msg('Cooldown (seconds)'), placeholder: EMPTY_KEEPS },
  skipQueue: { label: msg('Skip the request queue'), choices: NO_CHANGE },
  requireInput: { label: msg('Ask for a message'), choices: NO_CHANGE },
  question: { label: msg('Question') },
  options: ANSWERS,
  durationSec: { label: msg('Open for (seconds)') },
  windowSec: { label: msg('Open for (seconds)') },

  method: {
    label: msg('Method'),
    choices: ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'].map(method => [method, method] as const),
  },
  url: { label: msg('Link') },
  'http.url': { label: msg('Address'), placeholder: verbatim('https://'), look: 'wide' },
  body: { label: msg('Body'), look: 'long' },
  headers: { label: msg('Headers (JSON)') },
  webhookId: { label: msg('Discord channel'), records: 'webhooks', none: msg('The first webhook') },
  content: { label: msg('Message'), look: 'long' },
  username: { label: msg('Display name'), placeholder: msg("The webhook's own") },
  avatarUrl: { label: msg('Picture (link)') },
  'discord_embed.description': { label: msg('Text'), look: 'long' },
  imageUrl: { label: msg('Large picture (link)') },
  thumbnailUrl: { label: msg('Small picture (link)') },
  footer: { label: msg('Footer') },
  color: { label: msg('Color'), look: 'color' },
  'hue_light.color': { label: msg('Color'), look: 'color', placeholder: EMPTY_KEEPS },
  lightId: { label: msg('Light'), records: 'lights' },
  'hue_light.on': { label: msg('Do this'), choices: NO_CHANGE },
  brightness: { label: msg('Brightness (0 to 100)'), placeholder: EMPTY_KEEPS },
  transitionMs: { label: msg('Transition (milliseconds)') },
  flash: { label: msg('Flash once') },
  src: { label: msg('Sound (link to a file)'), placeholder: verbatim('https://') },
  volume: { label: msg('Volume (percent)'), look: 'percent' },
  statusDescription: { label: msg('Status text') },
  availability: {
    label: msg('Availability'),
    choices: [
      ['', msg('No change')],
      ['join me', msg('Join me')],
      ['active', msg('Online')],
      ['ask me', msg('Ask me')],
      ['busy', msg('Do not disturb')],
      ['offline', msg('Offline [vrchat]')],
    ],
  },
  timerId: { label: msg('Timer'), records: 'timers', none: msg('The only timer') },
  'timer_control.action': {
    label: msg('Do this'),
    choices: [
      ['start', msg('Start')],
      ['pause', msg('Pause')],
      ['resume', msg('Resume')],
      ['toggle', msg('Toggle')],
      ['reset', msg('Reset')],
      ['add', msg('Add time')],
      ['set', msg('Set time')],
    ],
  },
  'timer_control.seconds': { label: msg('Seconds to add or set') },
  goalId: { label: msg('Goal'), records: 'goals', none: msg('Pick a goal') },
  entries: {
    label: msg('Entries'),
    hint: msg("Put | between them. Leave it empty to spin the wheel's own entries."),
  },
  sceneId: { label: msg('Custom scene'), records: 'customScenes', none: msg('Pick a scene') },
};

/** Shown and edited by controls of their own. */
export const JUMP_FIELDS: ReadonlySet<string> = new Set([
  'thenJumpToId',
  'elseJumpToId',
  'untilId',
  'targetId',
  'branches',
]);

/**
 * The narrower key is tried first: 'obs_vertical_scene.scene' finds the vertical scenes, while the
 * scene of a type without its own entry falls through to 'scene'. An override replaces the plain
 * entry as a whole and inherits nothing from it. That is why 'hue_light.color' repeats its look,
 * and why 'obs_set_text.text' doesn't get the long look of 'text'. A key found in neither form
 * becomes its own label.
 */
export const fieldOf = (type: string, { key }: Pick<StepParam, 'key'>): StepField =>
  ((own(FIELDS, `${type}.${key}`) ?? own(FIELDS, key)) as StepField | undefined) ?? { label: key };
