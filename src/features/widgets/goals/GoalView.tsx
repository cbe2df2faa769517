/*
 * Draws one goal as a filling bar or as a countdown line, and times the celebration of a goal that
 * has just been reached. GoalView asks `drawn` which state to show, the live goal or the snapshot
 * from when it was reached, and hands that with the shared look to Bar or Countdown. The `reached`
 * state belongs to the owner, so when the timer ends it only calls back and waits for new props.
 * The sample goals for an empty preview are made here too.
 */
import '../../../overlay/narrow.css';
import './goals.css';
import { useEffect } from 'react';
import type { Goal } from '#shared/settings/goals.ts';
import type { Settings } from '#shared/settings/index.ts';
import { useCountUp } from '../../../components/motion/useCountUp.ts';
import { t } from '../../../i18n/index.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { Filled } from '../Filled.tsx';
import { goalAmount } from './amount.ts';
import { drawn, isReached, type ShownGoal, targetOf } from './rules.ts';

/**
 * Given both to the counting number and, as `--glide`, to the bar's styles, so the two get the
 * same length while counting is on.
 */
const COUNT_MS = 700;

/**
 * Taken from the settings type, so a field added to the stored look is known here without a second
 * declaration.
 */
export type GoalsLook = Settings['goals']['overlay'];

interface Props {
  goal: Goal;
  look: GoalsLook;
}

/**
 * The width of the fill comes from the goal's real amount, while the figures, the color and
 * `data-full` follow the counting number. The finished color therefore waits until the number on
 * the bar gets to the target.
 */
function Bar({ goal, look }: Props) {
  const { title, barColor } = goal;
  // Never below 1, so neither division below can be by zero. The percentages are not capped here:
  // 150 of 100 is passed on as 150.
  const target = targetOf(goal);
  const current = useCountUp(goal.current, { ms: COUNT_MS, counts: look.countUp });
  const full = isReached({ current, target });
  return (
    <div
      className="goal-bar over-game"
      data-full={full || undefined}
      style={{
        '--glide': `${look.countUp ? COUNT_MS : 800}ms`,
        '--height': `${look.barHeight}px`,
        borderRadius: look.borderRadius,
        background: look.bgColor,
        fontSize: look.fontSize,
      }}
    >
      <Filled
        percent={(100 * goal.current) / target}
        color={full ? look.completeFillColor : barColor || look.fillColor}
        textColor={look.textColor}
        figures={
          (look.showCounts || look.showPercent) && (
            <>
              {look.showCounts && (
                <span className="goal-counts amount">
                  {goalAmount(goal, current)}
                  <span className="goal-target"> / {goalAmount(goal, target)}</span>
                </span>
              )}
              {look.showPercent && (
                <span style={{ fontSize: Math.max(10, look.fontSize - 3) }}>
                  {t('{pct}%', { pct: Math.round((100 * current) / target) })}
                </span>
              )}
            </>
          )
        }
      >
        {look.showTitle && (
          <span className="goal-title viewer-name" dir="auto">
            {title}
          </span>
        )}
      </Filled>
    </div>
  );
}

function Countdown({ goal, look }: Props) {
  // Held at 0 once the goal is passed: with a target of 100, a current of 72 leaves 28 and a
  // current of 120 leaves 0, not -20.
  const missing = useCountUp(Math.max(0, targetOf(goal) - goal.current), {
    ms: COUNT_MS,
    counts: look.countUp,
  });
  // The caption takes 40% of this but at least 11 pixels: a size of 72 gives 28.8, while 16 would
  // give 6.4 and so gets 11.
  const size = look.countdownFontSize;
  return (
    <div
      className="goal-countdown over-game"
      style={{ borderRadius: look.borderRadius, background: look.bgColor, fontSize: size }}
    >
      {look.showTitle && goal.title && (
        <span className="goal-caption" dir="auto" style={{ fontSize: Math.max(11, size * 0.4) }}>
          {goal.title}
        </span>
      )}
      <span dir="auto">
        {goal.prefix.trim()} <b style={{ color: look.numberColor }}>{goalAmount(goal, missing)}</b>{' '}
        {goal.suffix.trim()}
      </span>
    </div>
  );
}

/** How long a goal's moment lasts: the four beats of its pulse. */
const MOMENT_MS = 2400;

interface GoalViewProps {
  shown: ShownGoal;
  look: GoalsLook;
  /** Its moment is over. */
  onCelebrated: () => void;
}

/** One goal on stream. */
export function GoalView({ shown, look, onCelebrated }: GoalViewProps) {
  const { reached } = shown;
  // The title, mode and amounts below all come from this one object, so a snapshot is shown whole
  // and never mixed with the live goal.
  const goal = drawn(shown);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each moment ends once.
  useEffect(() => {
    // Only a new `reached` object restarts the timer. `onCelebrated` is left out because the
    // overlay makes a new function on each render; as a dependency it would start the wait again
    // with every update.
    if (!reached) return;
    const timer = setTimeout(onCelebrated, MOMENT_MS);
    // Stops the callback when the goal leaves the screen, or when it is reached again before the
    // first moment is over.
    return () => clearTimeout(timer);
  }, [reached]);

  // Both components are defined at module level, so React keeps the mounted one, and its running
  // count, between renders. A change of mode mounts the other one afresh.
  const View = goal.mode === 'countdown' ? Countdown : Bar;
  return (
    <div
      className="goal"
      lang={useCjkLanguage(`${goal.title} ${goal.prefix} ${goal.suffix}`)}
      data-entrance={look.entrance}
      data-celebrates={(reached !== null && look.celebrateOnComplete) || undefined}
    >
      <View goal={goal} look={look} />
    </div>
  );
}

/** What the preview shows while there is nothing to draw. */
export const sampleGoals = (defaults: Goal): Goal[] => [
  { ...defaults, id: 'sample-1', title: t('Follower goal'), current: 72, target: 100 },
  { ...defaults, id: 'sample-2', title: t('Sub goal'), current: 18, target: 25 },
  {
    ...defaults,
    id: 'sample-3',
    title: t('Viewer goal'),
    type: 'viewers',
    mode: 'countdown',
    target: 100,
    prefix: t('There are'),
    suffix: t('viewers remaining'),
  },
];
