import {
  asNumber,
  asText,
  type Kept,
  list,
  notFalse,
  oneOf,
  record,
  text,
  toNumber,
  truthy,
} from './rules.ts';
import { section } from './schema.ts';

/** A goal of a type that this version doesn't know is kept as a custom one. */
export const GOAL_TYPES = [
  'custom',
  'follows',
  'subs',
  'gift_subs',
  'bits',
  'donations',
  'tiktok_coins',
  'likes',
  'shares',
  'channel_points',
  'viewers',
] as const;

const MOST = 100_000_000;

export const goal = record(
  {
    id: asText(64),
    title: asText(120, 'Goal'),
    type: oneOf(GOAL_TYPES),
    platform: asText(20, 'any'),
    mode: oneOf(['progress', 'countdown']),
    target: asNumber(1, MOST, 1),
    /** What it was before "Raise target" first raised it in this stream; 0 where it hasn't. */
    targetBefore: asNumber(0, MOST, 0),
    current: asNumber(0, MOST, 0),
    enabled: notFalse,
    showOnOverlay: notFalse,
    resetOnStreamOnline: truthy,
    barColor: text(16),
    prefix: text(80),
    suffix: text(80),
    onReached: oneOf(['keep', 'reset', 'increase', 'stop']),
    onReachedValue: asNumber(0, MOST, 0),
    onReachedActionId: text(64),
    completedAt: value => toNumber(value) || null,
    createdAt: value => toNumber(value) || Date.now(),
  },
  ({ id }) => id !== '',
);
export type Goal = Kept<typeof goal>;

/** It has done so by itself, and counts again in the next stream where it begins anew with each. */
export const hasStopped = ({ enabled, onReached, completedAt }: Goal) =>
  !enabled && onReached === 'stop' && completedAt !== null;

export const sanitizeGoalItems = list(50, goal);

export const goals = section({
  enabled: true,
  items: sanitizeGoalItems,
  overlay: {
    width: 420,
    barHeight: 46,
    gap: 12,
    fontSize: 15,
    fontFamily: 'Nunito',
    borderRadius: 12,
    bgColor: '#0b0b10cc',
    fillColor: '#8b5cf6',
    completeFillColor: '#22c55e',
    textColor: '#ffffff',
    showPercent: true,
    showCounts: true,
    showTitle: true,
    celebrateOnComplete: true,
    countUp: true,
    entrance: 'slide',
    /** The remaining number of countdown goals. */
    numberColor: '#f43f5e',
    countdownFontSize: 34,
  },
});
