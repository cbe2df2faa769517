/*
 * Decides whether a trigger takes a chat line or an event. `seenFrom` reads the message once, and
 * `triggerMatches` then picks the test for the trigger's type from a table and hands it the
 * trigger's parameters. Regular expressions are not run here: `patternFor` names the one a trigger
 * needs, and the caller must put those that matched into `patterns` before it asks
 * `triggerMatches`. `isFor` and `isMeant` are separate questions about who wrote the line and how
 * it begins, so a caller has to ask them as well.
 */
import { isRoleTrigger, isViewerTrigger, type TriggerTypeId } from '#shared/actions/triggerTypes.ts';
import { actionCommand } from '#shared/chatCommands/allCommands.ts';
import { calls, type Line, readLine, typedIn } from '#shared/chatCommands/calls.ts';
import { asCalled } from '#shared/commandWords.ts';
import type { EventClass, StreamEvent } from '#shared/events.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { membersOf, own, toText } from '#shared/settings/rules.ts';
import { numberOr } from './numberOr.ts';
import { platformEvent, SUBS } from './platformEvent.ts';
import type { Happening } from './run.ts';
import { tierOf } from './superChat.ts';
import { isListed, meetsPermission } from './whoMayTrigger.ts';

/** One message as all triggers look at it. */
export interface Seen {
  /**
   * Tests built with `event` read their fields straight from this. Those built with `on` get the
   * converted `event` first, and this only as an extra.
   */
  message: Happening;
  /** Of a chat line; null for an event. */
  line: Line | null;
  /** Null for a chat line. */
  event: StreamEvent | null;
  /** The patterns of triggers that its text matches. */
  patterns: ReadonlySet<string>;
}
/**
 * The values are unknown, so each test has to convert or compare them with care; a parameter that
 * was never set arrives as undefined.
 */
type Params = Readonly<Record<string, unknown>>;
/**
 * It gets chat lines and events alike, so it must itself refuse the kind that it isn't for.
 */
type Test = (params: Params, seen: Seen) => boolean;

/**
 * `patterns` starts empty, so a `chat_regex` trigger with an expression can't match yet. The
 * caller makes a copy with the found ones once the search has answered.
 */
export const seenFrom = (message: Happening): Seen => ({
  message,
  line: message.kind === 'event' ? null : readLine(typedIn(message)),
  event: platformEvent(message),
  patterns: new Set(),
});

/**
 * For names that people type: `hydrate ` and `Hydrate` become the same. Blanks inside the text
 * stay.
 */
const clean = (value: unknown) => toText(value).trim().toLowerCase();
/**
 * Only a blank wish takes everything; a blank value does not satisfy a wish for `Hydrate`.
 * `tiktok_gift_exact` compares without this, so a blank name is no wildcard there.
 */
const isSame = (wanted: unknown, value: unknown) => clean(wanted) === '' || clean(wanted) === clean(value);
/**
 * Blank, `any` and `-` all mean every platform. Otherwise the names must agree apart from case and
 * outer blanks, as `Twitch` does with `twitch`.
 */
const isOn = ({ platform }: Params, value: unknown) =>
  ['', 'any', '-', clean(value)].includes(clean(platform));

/**
 * The check for null comes first and is what allows the three chat tests to write `seen.line!`
 * after it. Without it, an event would make them throw.
 */
const isInChat = (params: Params, { message, line }: Seen) => line !== null && isOn(params, message.platform);

/** An event of one of these types; `platform` is where it must come from, if that matters. */
const event =
  (
    platform: string | null,
    types: string | readonly string[],
    test?: (params: Params, message: Happening) => boolean,
  ): Test =>
  (params, { message }) =>
    message.kind === 'event' &&
    (platform === null || message.platform === platform) &&
    [types].flat().includes(toText(message.type)) &&
    (test?.(params, message) ?? true);

/** What viewers did on a platform. */
const on =
  <Class extends EventClass>(
    platform: PlatformId,
    classes: Class | readonly Class[],
    test?: (
      params: Params,
      event: Extract<StreamEvent, { eventClass: Class }>,
      message: Happening,
    ) => boolean,
  ): Test =>
  (params, { message, event }) =>
    event !== null &&
    message.platform === platform &&
    [classes].flat().some(one => one === event.eventClass) &&
    (test?.(params, event as Extract<StreamEvent, { eventClass: Class }>, message) ?? true);

/** The event's number reaches what the trigger asks for. */
const atLeast =
  (field: string, param: string, { usual = 0, wanted = 0 } = {}) =>
  (params: Params, message: Happening) =>
    numberOr(usual, message[field]) >= numberOr(wanted, params[param]);

/**
 * Counts by the converted event's `quantity`, not by the raw `value`. A blank `minCount` asks for
 * 1, while a 0 stays 0. With `minCount` 3, a quantity of 5 passes and 2 fails.
 */
const hasCount = ({ minCount }: Params, { quantity }: { quantity: number }) =>
  quantity >= numberOr(1, minCount);
/**
 * The limit itself is enough: a raid of 5 passes `minViewers` 5 but not 6.
 */
const hasViewers = ({ minViewers }: Params, { viewers }: { viewers: number }) =>
  viewers >= numberOr(1, minViewers);

/**
 * A blank id follows every goal. Otherwise the ids must be identical, with no allowance for case
 * or blanks.
 */
const isGoal = ({ goalId }: Params, message: Happening) => !toText(goalId) || goalId === message.goalId;
/**
 * These events carry `relay` as their own platform, so the streamer's choice is held against
 * `relayPlatform`. A trigger for `youtube` thus ignores a dropped `kick` destination.
 */
const isDestination = (params: Params, { relayPlatform }: Happening) => isOn(params, relayPlatform);
/**
 * The two triggers that use this pass null to `event`, as the platform comes from the trigger's
 * own parameters.
 */
const isPlatform = (params: Params, { platform }: Happening) => isOn(params, platform);

/** What has no test here starts in another way. */
const TESTS: Partial<Record<TriggerTypeId, Test>> = {
  // Only undefined means that the command wasn't called. Testing for a truthy result instead would
  // lose a call whose result is empty.
  chat_command: (params, seen) =>
    isInChat(params, seen) && calls(seen.line!, actionCommand('', params)) !== undefined,
  // Both sides are brought into a comparable form, so `888` is found in full-width digits. Words
  // that come out empty are contained in every line, so such a trigger fires on each one from its
  // platform.
  chat_contains: (params, seen) =>
    isInChat(params, seen) && seen.line!.small.includes(asCalled(params.contains).trim()),
  // A mere lookup by the expression's source, which must be exactly the string that `patternFor`
  // gave out. A blank expression takes every line and needs no search.
  chat_regex: (params, seen) =>
    isInChat(params, seen) && (!toText(params.regex) || seen.patterns.has(toText(params.regex))),

  twitch_redeem: event('twitch', ['redeem', 'reward'], ({ rewardId, rewardTitle }, message) =>
    toText(rewardId) ? rewardId === message.rewardId : isSame(rewardTitle, message.rewardTitle),
  ),
  twitch_sub: on('twitch', SUBS),
  twitch_gift: on('twitch', 'gift_sub', hasCount),
  twitch_cheer: on(
    'twitch',
    'cheer',
    ({ minBits }, { money }) => (money?.value ?? 0) >= numberOr(0, minBits),
  ),
  twitch_raid: on('twitch', 'raid', hasViewers),
  twitch_follow: on('twitch', 'follow'),
  stream_online: event(null, 'stream_online'),
  stream_offline: event(null, 'stream_offline'),

  tiktok_gift_min: on(
    'tiktok',
    'virtual_gift',
    ({ minCoins }, { money }) => (money?.value ?? 0) >= numberOr(0, minCoins),
  ),
  tiktok_gift_exact: on(
    'tiktok',
    'virtual_gift',
    ({ giftName }, _, message) => clean(giftName) === clean(message.giftName),
  ),
  tiktok_any_gift: on('tiktok', 'virtual_gift'),
  tiktok_follow: on('tiktok', 'follow'),
  tiktok_share: on('tiktok', 'share'),
  tiktok_join: on('tiktok', 'join'),
  tiktok_like: on('tiktok', 'like', ({ minLikes }, { quantity }) => quantity >= numberOr(0, minLikes)),
  tiktok_live: event('tiktok', 'live'),

  youtube_superchat: on(
    'youtube',
    'superchat',
    ({ minUsd }, { money }) => (money?.usd ?? 0) >= numberOr(0, minUsd),
  ),
  youtube_superchat_tier: on(
    'youtube',
    'superchat',
    ({ minTier }, { money }, { tier }) => tierOf(tier, money) >= numberOr(0, minTier),
  ),
  youtube_member: on('youtube', 'sub'),
  youtube_member_milestone: on(
    'youtube',
    'resub',
    ({ minMonths }, _, { months }) => numberOr(0, months) >= numberOr(0, minMonths),
  ),
  youtube_gift: on('youtube', 'gift_sub', hasCount),
  youtube_gift_received: on('youtube', 'sub_gift_received'),
  youtube_live: event('youtube', 'live'),

  goal_progress: event(
    null,
    'goal_progress',
    (params, message) => isGoal(params, message) && atLeast('percent', 'minPercent')(params, message),
  ),
  goal_complete: event(null, 'goal_complete', isGoal),
  poll_ended: event(null, 'poll_ended'),
  twitch_poll_ended: event(null, 'twitch_poll_ended'),
  twitch_prediction_locked: event(null, 'twitch_prediction_locked'),
  twitch_prediction_ended: event(null, 'twitch_prediction_ended'),
  wheel_result: event(null, 'wheel_result'),
  hype_train_begin: event(null, 'hype_train_begin'),
  hype_train_progress: event(
    null,
    'hype_train_progress',
    atLeast('level', 'minLevel', { usual: 1, wanted: 1 }),
  ),
  hype_train_end: event(null, 'hype_train_end'),
  timer_finished: event(
    null,
    'timer_finished',
    ({ timer }, { timerName, timerId }) => isSame(timer, timerName) || timer === timerId,
  ),
  platform_live: event(null, 'platform_live', isPlatform),
  platform_offline: event(null, 'platform_offline', isPlatform),
  stream_session_start: event(null, 'stream_session_start'),
  stream_session_end: event(null, 'stream_session_end'),

  kick_follow: on('kick', 'follow'),
  kick_sub: on('kick', SUBS),
  kick_gift_subs: on('kick', 'gift_sub', hasCount),
  kick_host: on('kick', 'raid', hasViewers),

  obs_stream_started: event('obs', 'obs_stream_started'),
  obs_stream_stopped: event('obs', 'obs_stream_stopped'),
  obs_stream_reconnecting: event('obs', 'obs_stream_reconnecting'),
  obs_dropped_frames: event('obs', 'obs_dropped_frames'),
  obs_scene_changed: event('obs', 'obs_scene_changed', ({ canvas, scene }, { obsCanvas, obsScene }) => {
    // A missing canvas counts as `main` on both sides. For a scene on `vertical`, a trigger
    // without a canvas compares `main` with `vertical` and refuses, while `any` accepts.
    const wanted = clean(canvas) || 'main';
    return (wanted === 'any' || wanted === (clean(obsCanvas) || 'main')) && isSame(scene, obsScene);
  }),

  relay_destination_live: event('relay', 'relay_destination_live', isDestination),
  relay_destination_dropped: event('relay', 'relay_destination_dropped', isDestination),
  relay_destination_reconnected: event('relay', 'relay_destination_reconnected', isDestination),
  relay_destination_failed: event('relay', 'relay_destination_failed', isDestination),
  video_started: event('relay', 'video_started'),
  video_item_started: event('relay', 'video_item_started'),
  video_ended: event('relay', 'video_ended'),
};

/**
 * A true answer covers type and parameters only, not the viewer's name or role.
 */
export function triggerMatches({ type, params }: ActionTrigger, seen: Seen): boolean {
  // `own` keeps inherited members out: a plain lookup of `constructor` would find a function and
  // call it as a test.
  const test = own(TESTS, toText(type)) as Test | undefined;
  // Types without a test, such as `manual`, end up as false here.
  return test?.(membersOf(params), seen) ?? false;
}

/** The pattern that decides whether this trigger matches, if one does. */
export function patternFor({ type, params }: ActionTrigger, seen: Seen): string {
  // An empty string means that there is nothing to search for: another type, an event, a chat the
  // trigger doesn't listen to, or a blank expression. The caller drops these and skips the search
  // when none are left.
  return type === 'chat_regex' && isInChat(membersOf(params), seen) ? toText(own(params, 'regex')) : '';
}

/** What a bot says begins with its own words. */
function begins({ type, params }: ActionTrigger, { line }: Seen): boolean {
  if (!line) return false;
  const wanted = membersOf(params);
  if (type === 'chat_command') {
    // `match` stands after the spread so that it overrules the trigger's own mode. A trigger that
    // finds `!discord` anywhere matches `join via !discord.`, yet that line does not begin with
    // it.
    return calls(line, { ...actionCommand('', wanted), match: 'start' }) !== undefined;
  }
  // Blank words must be refused below, because every text starts with the empty string.
  const words = asCalled(wanted.contains).trim();
  // For an expression its source is judged, not the line: `^hi` counts as tied to the beginning,
  // `hi` does not. Whether it matches the line is for `triggerMatches` to tell, which the caller
  // asks first.
  return type === 'chat_contains'
    ? words !== '' && line.typed.startsWith(words)
    : /^\^/.test(toText(wanted.regex));
}

/**
 * Where another bot answers in the streamer's name, viewers may have made it say this. What isn't open to them is set off by
 * its beginning alone.
 */
export const isMeant = (trigger: ActionTrigger, seen: Seen) =>
  isFor(trigger, { platform: seen.message.platform }) || begins(trigger, seen);

/** The streamer may keep a trigger to some viewers, by name or by role. */
export const isFor = ({ type, user, permission }: ActionTrigger, message: Happening) =>
  (!isViewerTrigger(type) || isListed(user, message)) &&
  (!isRoleTrigger(type) || meetsPermission(permission, message));
