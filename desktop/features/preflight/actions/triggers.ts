/*
 * Finds what would keep an action's trigger from coming, and words a trigger for display.
 * triggerProblems asks first whether the platform behind the trigger is there, then runs the extra
 * check its type has in OWN, if any. Each check gives one Problem or null, and the nulls are
 * dropped, so a trigger can have none, one or both. Nothing here keeps state: the facts and the
 * translator come in with Known.
 */
import { TRIGGER_TYPES } from '#shared/actions/triggerTypes.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { isSetUp } from '../checks/connections.ts';
import { isSameName } from '../sameName.ts';
import { fail, type Known, type Problem, warn } from './problem.ts';

const TYPES = new Map<string, (typeof TRIGGER_TYPES)[number]>(TRIGGER_TYPES.map(type => [type.id, type]));
/** The platform whose events it waits for has to be there. */
function lacksPlatform({ type }: ActionTrigger, known: Known): Problem | null {
  // A type with several platforms joins to something like "twitch,tiktok", which matches none of
  // the cases below, and an unknown type gives undefined. Both pass: only a type tied to a single
  // platform can fail here.
  const { t, facts } = known;
  const { isSignedIn, isRefused, isOn } = facts.twitch;
  const platform = TYPES.get(type)?.platforms.join();
  if (platform === 'twitch' && !(isSignedIn && !isRefused && isOn)) {
    return fail(t('A trigger needs Twitch connected'));
  }
  if (platform === 'tiktok' && !isSetUp(known, 'tiktok')) {
    return fail(t("A trigger needs TikTok, which isn't set up"));
  }
  if (platform === 'youtube' && !isSetUp(known, 'youtube')) {
    return fail(t("A trigger needs YouTube, which isn't connected"));
  }
  return null;
}

function lacksReward({ params }: ActionTrigger, { facts, t }: Known): Problem | null {
  const { rewards } = facts.twitch;
  // The id decides when there is one. The title counts only without it, so a renamed reward is
  // still found by its id.
  const [id, title] = [toText(own(params, 'rewardId')), toText(own(params, 'rewardTitle'))];
  // Without either, any of them will do.
  if (!rewards || !(id || title.trim())) return null;
  // As the action itself knows it: a new reward of the same name is another one.
  const reward = rewards.all.find(one => (id ? one.id === id : isSameName(one.title, title)));
  if (!reward) return fail(t('Channel-point reward "{name}" was deleted on Twitch', { name: title || id }));
  const words = { name: reward.title };
  if (!reward.isEnabled) return warn(t('Reward "{name}" is turned off on Twitch', words));
  return reward.isPaused ? warn(t('Reward "{name}" is paused on Twitch', words)) : null;
}

function hasTypo({ params }: ActionTrigger, { t }: Known): Problem | null {
  try {
    // Built only to see whether it throws; the pattern is never run here. A missing pattern is no
    // typo.
    new RegExp(toText(own(params, 'regex')), 'i');
    return null;
  } catch (error) {
    return fail(t('A chat text pattern has a typo: {message}', { message: messageOf(error) }));
  }
}

const OWN: Partial<Record<string, typeof lacksReward>> = { twitch_redeem: lacksReward, chat_regex: hasTypo };

/** What keeps a trigger from ever coming. */
export const triggerProblems = (trigger: ActionTrigger, known: Known): Problem[] =>
  [lacksPlatform(trigger, known), OWN[trigger.type]?.(trigger, known)].filter(found => found != null);

/** What sets an action off, in a few words. */
export function describeTrigger({ type, params }: ActionTrigger, { t }: Pick<Known, 't'>) {
  // An empty or missing parameter shows as "?", so the phrase never has a gap.
  const name = (key: string) => ({ name: toText(own(params, key)) || '?' });
  if (type === 'chat_command') return t('command {name}', name('command'));
  if (type === 'twitch_redeem') return t('redeem "{name}"', name('rewardTitle'));
  return t(TYPES.get(type)?.label ?? type);
}
