/*
 * Keeps the goals of the OBS page current and draws those that may show. Live frames replace,
 * update or remove goals, and each change passes through `follow`, which compares old with new to
 * start a goal's moment. GoalView reports when that moment is over, and the snapshot is then
 * cleared here. A preview with nothing to draw gets samples.
 */
import { putById, removeById } from '#shared/byId.ts';
import '../../../overlay/page.css';
import { useState } from 'react';
import { type Goal, goal as goalRule } from '#shared/settings/goals.ts';
import { edgeFor } from '../../../components/controls/colors.ts';
import { queryValue } from '../../../live/sourceAddress.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { SampleTag } from '../../../overlay/SampleTag.tsx';
import { useGlide } from '../../../overlay/useGlide.ts';
import { isPreview, useOverlay } from '../../../overlay/useOverlay.ts';
import { GoalView, sampleGoals } from './GoalView.tsx';
import { drawn, follow, isShown, type ShownGoal } from './rules.ts';

/**
 * Read once, as the module loads. `isShown` takes null to mean all goals, so a missing value has
 * to become null.
 */
const only = queryValue(new URLSearchParams(location.search), 'goal') ?? null;

/** The streamer's goals in OBS, or the one that the address names. */
export default function GoalsOverlay() {
  const [goals, setGoals] = useState<readonly ShownGoal[]>([]);
  // Callers work on plain goals, while `follow` gets the old wrapped list to carry snapshots over.
  // The updater form lets frames that arrive before a render build on each other.
  const change = (next: (goals: Goal[]) => readonly Goal[]) =>
    setGoals(old => follow(old, next(old.map(({ goal }) => goal))));

  const section = useOverlay(({ goals: sent }) => sent, {
    frames: {
      // The first list meets an empty one, so goals already full on load get no moment.
      hello: (_, { items }) => change(() => items),
      settings: (_, { items }) => change(() => items),
      goalUpdate: ({ goal }) => change(list => putById(list, goal)),
      goalRemove: ({ goalId }) => change(list => removeById(list, goalId)),
    },
  });
  // Stands before the early return because hooks must run in the same order on each render.
  const list = useGlide();
  if (!section) return null;

  const { enabled, overlay: look } = section;
  // Tests the goal as drawn, not as stored: one that is switched off by being reached stays
  // visible until its moment ends.
  const shown = enabled ? goals.filter(one => isShown(drawn(one), only)) : [];
  const hasSamples = isPreview && shown.length === 0;
  const samples = () => sampleGoals(goalRule.defaults).map(goal => ({ goal, reached: null }));
  return (
    <div className="overlay-page">
      <div
        ref={list}
        className="goals"
        data-only={only !== null || undefined}
        style={{
          gap: look.gap,
          width: look.width,
          '--edge': edgeFor(look.textColor),
          color: look.textColor,
          fontFamily: fontStack(look.fontFamily),
        }}
      >
        {(hasSamples ? samples() : shown).map(one => (
          <GoalView
            key={one.goal.id}
            shown={one}
            look={look}
            onCelebrated={() =>
              setGoals(list =>
                list.map(item => (item.reached === one.reached ? { ...item, reached: null } : item)),
              )
            }
          />
        ))}
      </div>
      <SampleTag show={hasSamples} />
    </div>
  );
}
