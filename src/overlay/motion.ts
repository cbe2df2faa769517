import type { CSSProperties } from 'react';
import type { Settings } from '#shared/settings/index.ts';

const EASING_CURVES = {
  bounce: 'cubic-bezier(0.34, 1.75, 0.6, 1)',
  spring: 'cubic-bezier(0.34, 1.56, 0.64, 1)',
  smooth: 'cubic-bezier(0.16, 1, 0.3, 1)',
  snappy: 'cubic-bezier(0.2, 0.8, 0.2, 1)',
  linear: 'linear',
};
type Easing = keyof typeof EASING_CURVES;

const OVERSHOOT_EASINGS: readonly Easing[] = ['bounce', 'spring'];

/** The curve of the streamer's choice. Wide boxes may not overshoot: they would leave their column. */
export function easingCurve(name: string, overshoot = true) {
  const easing = Object.hasOwn(EASING_CURVES, name) ? (name as Easing) : 'bounce';
  return EASING_CURVES[!overshoot && OVERSHOOT_EASINGS.includes(easing) ? 'smooth' : easing];
}

type Appearance = Pick<Settings, 'animateMessages' | 'appearDuration' | 'appearEasing'>;

/** How a part of a new row grows to its size; nothing when it stands still. */
export function appearAnimation(
  { animateMessages, appearDuration, appearEasing }: Appearance,
  animate: boolean,
  overshoot = true,
): CSSProperties | undefined {
  if (!animate || !animateMessages) return undefined;
  return { animation: `growIn ${appearDuration}ms ${easingCurve(appearEasing, overshoot)} backwards` };
}
