/*
 * Defines which members of a goal can be sent from outside and how each is read, both for a new
 * goal and for an edit. Members not named here, such as the id or the completion time, don't pass.
 */
import { PLATFORM_IDS } from '#shared/platforms/ids.ts';
import { GOAL_TYPES } from '#shared/settings/goals.ts';
import {
  asNumber,
  asText,
  color,
  isText,
  notFalse,
  oneOf,
  strict,
  text,
  toText,
  truthy,
  when,
} from '#shared/settings/rules.ts';
import { section } from '#shared/settings/schema.ts';

/**
 * Bounds what is sent; counting events may carry a goal's count beyond it.
 */
const MOST = 100_000_000;
const PLATFORMS = ['any', ...PLATFORM_IDS] as const;

/** What a page may change of a goal. Only members that were sent are kept; the defaults make a new one. */
export const readGoalPatch = section({
  title: when(isText, text(120, 'New goal')),
  type: strict(value => GOAL_TYPES.find(type => type === value), 'follows'),
  // Lowercased before the lookup, so that "Kick" finds "kick".
  platform: (value: unknown) => oneOf(PLATFORMS)(toText(value).toLowerCase()),
  mode: oneOf(['progress', 'countdown']),
  target: strict(asNumber(1, MOST, 1), 10),
  current: asNumber(0, MOST, 0),
  enabled: notFalse,
  showOnOverlay: notFalse,
  resetOnStreamOnline: truthy,
  barColor: color(),
  prefix: when(isText, text(80)),
  suffix: when(isText, text(80)),
  onReached: oneOf(['keep', 'reset', 'increase', 'stop']),
  onReachedValue: asNumber(0, MOST, 0),
  onReachedActionId: asText(64),
});
