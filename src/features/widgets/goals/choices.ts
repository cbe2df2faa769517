import { msg } from '#shared/msg.ts';
import { hasMembers, platformIds, platformOptions } from '#shared/platforms/list.ts';
import type { Goal } from '#shared/settings/goals.ts';
import { t, viewerWords } from '../../../i18n/index.ts';

interface Choice<Value extends string> {
  value: Value;
  label: string;
}

export const GOAL_TYPES: readonly Choice<Goal['type']>[] = [
  { value: 'follows', label: msg('Follows') },
  { value: 'subs', label: msg('Subs / members') },
  { value: 'gift_subs', label: msg('Gifted subs') },
  { value: 'bits', label: msg('Bits') },
  { value: 'donations', label: msg('Donations ($)') },
  { value: 'tiktok_coins', label: msg('TikTok coins') },
  { value: 'likes', label: msg('Likes') },
  { value: 'shares', label: msg('Shares') },
  { value: 'channel_points', label: msg('Channel points') },
  { value: 'viewers', label: msg('Viewer count') },
  { value: 'custom', label: msg('Custom counter') },
];

const WITH_SUBS = ['twitch', 'kick', 'youtube', 'rumble'];
/** Who tells of what a goal counts. The others are moved by hand. */
const TELLS: Partial<Record<Goal['type'], readonly string[]>> = {
  follows: ['twitch', 'kick', 'tiktok', 'rumble'],
  subs: WITH_SUBS,
  gift_subs: WITH_SUBS,
  bits: ['twitch'],
  donations: ['kofi', 'youtube', 'kick', 'facebook', 'rumble'],
  // YouTube's chat doesn't say how many Jewels a gift costs.
  tiktok_coins: ['tiktok'],
  likes: ['tiktok'],
  shares: ['tiktok'],
  channel_points: ['twitch'],
  viewers: platformIds({ kind: 'streaming', can: 'hasViewerCount' }),
};

/** The platforms that a goal waits for in vain, since none of them tells of what it counts. */
export function mutePlatforms(
  { type, platform }: Pick<Goal, 'type' | 'platform'>,
  connected: readonly string[],
) {
  const isAny = !platform || platform === 'any';
  // Tip services are no platforms, and any of them may be set up.
  if (isAny && type === 'donations') return [];
  const sources = isAny ? connected : [platform];
  return TELLS[type] && !sources.some(id => TELLS[type]?.includes(id)) ? sources : [];
}

/** What a first goal counts: follows, where somebody tells of them. */
export const firstType = (connected: readonly string[]) =>
  GOAL_TYPES.map(({ value: type }) => type).find(
    type => mutePlatforms({ type, platform: 'any' }, connected).length === 0,
  )!;

/** What a goal is called until the streamer names it. */
const TITLES: Record<Goal['type'], string> = {
  follows: msg('Follower goal'),
  subs: msg('Sub goal'),
  gift_subs: msg('Gifted sub goal'),
  bits: msg('Bits goal'),
  donations: msg('Donation goal'),
  tiktok_coins: msg('TikTok coin goal'),
  likes: msg('Like goal'),
  shares: msg('Share goal'),
  channel_points: msg('Channel point goal'),
  viewers: msg('Viewer goal'),
  custom: msg('Goal'),
};
/** The same where subscribers are called members. */
const MEMBER_TITLES: Partial<typeof TITLES> = {
  subs: msg('Member goal'),
  gift_subs: msg('Gifted membership goal'),
};
export function usualTitle(type: Goal['type'], connected: readonly string[]) {
  const sources = connected.filter(id => TELLS[type]?.includes(id));
  const isOfMembers = sources.length > 0 && sources.every(hasMembers);
  return viewerWords.t((isOfMembers && MEMBER_TITLES[type]) || TITLES[type]);
}

export const GOAL_COMPLETE_ACTIONS: readonly Choice<Goal['onReached']>[] = [
  { value: 'keep', label: msg('Do nothing') },
  { value: 'reset', label: msg('Start over') },
  { value: 'increase', label: msg('Raise target') },
  { value: 'stop', label: msg('Stop goal') },
];

export const translated = <Value extends string>(choices: readonly Choice<Value>[]) =>
  choices.map(({ value, label }) => ({ value, label: t(label) }));

/** Where a goal's support may come from. */
export const goalPlatforms = () => [
  { value: 'any', label: t('All platforms') },
  ...platformOptions({ feature: 'events', order: ['twitch', 'youtube', 'tiktok', 'kick', 'kofi'] }),
];
