/*
 * Makes up the event that a trigger waits for, so that an action can be tried without anything
 * happening on a platform. sampleFor looks up the trigger's type in SAMPLES and calls that entry
 * with the trigger's params and the streamer's settings. The entry shapes an event through the
 * helpers above it, raising numbers to what the trigger asks and borrowing the names of goals,
 * timers and wheel items. sampleAlert uses the same entries with no params, for one pick from
 * ALERTS. The code here keeps nothing between calls.
 */
import type { TriggerTypeId } from '#shared/actions/triggerTypes.ts';
import { getPlatform } from '#shared/platforms/list.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { type Members, membersOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import {
  by,
  event,
  giftedMemberships,
  membership,
  pick,
  streamEvent,
  superChat,
  tiktokGift,
} from './testEvents.ts';
import { ALERTS, SAID } from './testSamples.ts';

type Params = Readonly<Record<string, unknown>>;
/** `own`: the streamer's goals, timers and the like have names. */
type Sample = (params: Params, own: Settings) => object;

/** As much as the trigger asks for, and no less than is usual. */
const least = (wanted: unknown, usual: number) => Math.max(usual, Math.ceil(toNumber(wanted)) || 0);

const twitch = (type: string, fields: object = {}) =>
  streamEvent({ platform: 'twitch', type, ...fields }) as object;
const kick = (type: string, fields: object = {}) =>
  streamEvent({ platform: 'kick', type, ...fields }) as object;
/**
 * A plain object, made without streamEvent. The fields come last, so one named like an earlier key
 * would replace it.
 */
const inApp = (platform: string, type: string, fields: object = {}) => ({
  kind: 'event',
  type,
  platform,
  ...fields,
});
/** The one that the trigger names, or any. */
const platformOf = ({ platform }: Params) =>
  getPlatform(toText(platform).trim().toLowerCase()) ?? getPlatform('twitch')!;

const said = (params: Params, text: unknown) => ({
  kind: 'chat',
  platform: platformOf(params).id,
  text: toText(text) || SAID,
});

function goal(type: string, goalId: unknown, percent: number, { goals }: Settings) {
  // No goalId means any goal, so the first one serves. An id that no goal has is kept in the
  // made-up goal, so the event still names what the trigger asks for.
  const { id, title, target } = goals.items.find(one => !goalId || one.id === goalId) ?? {
    id: toText(goalId) || 'goal',
    title: 'Followers',
    target: 100,
  };
  // Rounded down to whole units: 77 percent of a target of 30 is 23.1, which becomes 23. The
  // event's percent stays 77, so a limit of 77 is still met although 23 of 30 is a little less.
  const facts = { goalId: id, goalTitle: title, target, current: Math.floor((target * percent) / 100) };
  return inApp('goal', type, { ...facts, percent, delta: 1 });
}

const VOTES = { question: 'What next?', winnerLabel: 'The castle', winnerVotes: 12, totalVotes: 20 };
const vote = (type: string) => () => inApp('poll', type, VOTES);

const train =
  (type: string): Sample =>
  ({ minLevel }) =>
    inApp('twitch', type, { level: least(minLevel, 2), total: 1800, percent: 40 });

const obs = (type: string, fields: object = {}) =>
  inApp('obs', type, { obsScene: 'Live', obsBitrateKbps: 6000, obsDroppedPct: 0, ...fields });

const destination =
  (type: string, relayError = ''): Sample =>
  params => {
    // A platform that isn't in the list gets Twitch's label here but keeps its own name in
    // relayPlatform, so the event still names the destination that was asked for.
    const { id, label } = platformOf(params);
    // It may be one that has no chat.
    const relayPlatform = toText(params.platform).trim().toLowerCase() || id;
    return inApp('relay', type, { relayPlatform, relayDestination: label, relayError });
  };
const video = (type: string) => () => inApp('relay', type, { videoName: 'Highlights', videoSeconds: 90 });

/** Whatever isn't here tells nothing, such as a key that is pressed. */
const SAMPLES: Partial<Record<TriggerTypeId, Sample>> = {
  // A leading mark is taken off before one is added, so "hug" and "!hug" both become "!hug".
  chat_command: params => said(params, `!${toText(params.command).trim().replace(/^!/, '')}`),
  chat_contains: params => said(params, params.contains),
  // The pattern isn't read: the text is SAID whatever the trigger asks.
  chat_regex: params => said(params, ''),

  // A blank rewardId is left out, since spreading an empty string adds no key. It is laid over the
  // finished event, as the cheer's text is, and not handed in with the fields.
  twitch_redeem: ({ rewardTitle, rewardId }) => ({
    ...twitch('reward', { title: rewardTitle, input: SAID }),
    ...(toText(rewardId) && { rewardId }),
  }),
  twitch_sub: () => twitch('sub'),
  // A trigger from 20 gifts gets a count of 20, and one from 2 gets the usual 5. A limit of 7.5 is
  // rounded up to 8, since 7 would fall short, and one that can't be read as a number leaves the
  // usual 5.
  twitch_gift: ({ minCount }) => twitch('gift', { count: least(minCount, 5) }),
  twitch_cheer: ({ minBits }) => ({ ...twitch('cheer', { bits: least(minBits, 100) }), text: SAID }),
  twitch_raid: ({ minViewers }) => twitch('raid', { viewers: least(minViewers, 25) }),
  twitch_follow: () => twitch('follow'),
  stream_online: () => inApp('twitch', 'stream_online'),
  stream_offline: () => inApp('twitch', 'stream_offline'),

  tiktok_gift_min: ({ minCoins }) => tiktokGift({ repeatCount: least(minCoins, 1) }),
  tiktok_gift_exact: ({ giftName }) => tiktokGift({ giftName }),
  tiktok_any_gift: () => tiktokGift({}),
  tiktok_follow: () => event('tiktok', 'follow'),
  tiktok_share: () => event('tiktok', 'share'),
  tiktok_join: () => event('tiktok', 'join'),
  tiktok_like: ({ minLikes }) => event('tiktok', 'like', { value: least(minLikes, 15) }),
  tiktok_live: () => inApp('tiktok', 'live'),

  youtube_superchat: ({ minUsd }) => superChat({ usd: least(minUsd, 5) }),
  youtube_superchat_tier: ({ minTier }) => superChat({ tier: least(minTier, 3) }),
  youtube_member: () => membership({}),
  youtube_member_milestone: ({ minMonths }) => membership({ milestone: true, months: least(minMonths, 6) }),
  youtube_gift: ({ minCount }) => giftedMemberships({ count: least(minCount, 5) }),
  youtube_gift_received: () => event('youtube', 'gift_received', { tier: 'Channel Member' }),
  youtube_live: () => inApp('youtube', 'live'),

  goal_progress: ({ goalId, minPercent }, own) => goal('goal_progress', goalId, least(minPercent, 50), own),
  goal_complete: ({ goalId }, own) => goal('goal_complete', goalId, 100, own),
  poll_ended: vote('poll_ended'),
  twitch_poll_ended: vote('twitch_poll_ended'),
  twitch_prediction_locked: vote('twitch_prediction_locked'),
  twitch_prediction_ended: vote('twitch_prediction_ended'),
  wheel_result: (_, { wheel }) =>
    inApp('wheel', 'wheel_result', { wheelResult: toText(wheel.items[0]?.label) || 'Winner' }),
  hype_train_begin: train('hype_train_begin'),
  hype_train_progress: train('hype_train_progress'),
  hype_train_end: train('hype_train_end'),
  timer_finished: ({ timer }, { timers }) => {
    // The name in the trigger wins, then the streamer's first timer, then a plain word where there
    // are no timers.
    const timerName = toText(timer).trim() || timers.items[0]?.name || 'Timer';
    return inApp('timer', 'timer_finished', { timerName, value: timerName });
  },

  platform_live: params => inApp(platformOf(params).id, 'platform_live'),
  platform_offline: params => inApp(platformOf(params).id, 'platform_offline'),
  stream_session_start: () => inApp('platforms', 'stream_session_start'),
  stream_session_end: () => inApp('platforms', 'stream_session_end'),

  kick_follow: () => kick('follow'),
  kick_sub: () => kick('sub'),
  kick_gift_subs: ({ minCount }) => kick('gift', { count: least(minCount, 5) }),
  kick_host: ({ minViewers }) => kick('raid', { viewers: least(minViewers, 25) }),

  obs_stream_started: () => obs('obs_stream_started'),
  obs_stream_stopped: () => obs('obs_stream_stopped'),
  obs_stream_reconnecting: () => obs('obs_stream_reconnecting'),
  obs_dropped_frames: () => obs('obs_dropped_frames', { obsDroppedPct: 12, value: 12 }),
  obs_scene_changed: ({ scene, canvas }) => {
    const obsScene = toText(scene).trim() || 'Live';
    const obsCanvas = toText(canvas).toLowerCase() === 'vertical' ? 'vertical' : 'main';
    return obs('obs_scene_changed', {
      obsScene,
      obsCanvas,
      value: obsScene,
      obsPreviousScene: 'Starting soon',
    });
  },

  relay_destination_live: destination('relay_destination_live'),
  relay_destination_dropped: destination('relay_destination_dropped', 'The connection was lost.'),
  relay_destination_reconnected: destination('relay_destination_reconnected'),
  relay_destination_failed: destination('relay_destination_failed', 'The stream key was refused.'),
  video_started: video('video_started'),
  video_item_started: video('video_item_started'),
  video_ended: video('video_ended'),
};

/** A supporter of one of these platforms, or of any where there is none. */
export function sampleAlert(isOn: (platform: string) => boolean): PlatformEvent {
  const known = ALERTS.filter(({ platform }) => isOn(platform));
  const { trigger, user } = pick(known.length > 0 ? known : ALERTS);
  // With empty params the numbers are the usual ones, such as 100 bits for a cheer. A trigger that
  // ALERTS names must have an entry in SAMPLES, whose type allows gaps: a missing one would throw
  // here.
  return by(SAMPLES[trigger]!({}, DEFAULTS.settings) as PlatformEvent, user);
}

/** What would set off this trigger, with all that it tells: steps and conditions build on it. */
export function sampleFor(trigger: unknown, settings: Settings): Members {
  // A type without an entry leaves this undefined, and membersOf is then given undefined in place
  // of an event.
  const sample = own(SAMPLES, toText(own(trigger, 'type'))) as Sample | undefined;
  return membersOf(sample?.(membersOf(own(trigger, 'params')), settings));
}
