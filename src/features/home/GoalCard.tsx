/*
 * Picks one goal out of the settings and draws it as a card with its amount, a progress bar and a
 * button to the goals tab. The choice is a plain function that the hook feeds with what useGoals
 * holds, so the card gets a goal already chosen and only clamps its numbers before drawing them.
 */
import type { Settings } from '#shared/settings/index.ts';
import { StatusPill } from '../../components/controls/index.ts';
import { fillSlots } from '../../components/widgets/index.ts';
import { t } from '../../i18n/index.ts';
import { openTab } from '../../services/pageEvents.ts';
import { goalAmount, useGoals } from '../widgets/goals/index.ts';
import { Counting } from './stats/parts.tsx';

type Goals = Settings['goals'];
type Goal = Goals['items'][number];

/** The first that isn't reached yet, else the first of all. */
export function chooseGoal({ enabled, items }: Pick<Goals, 'enabled' | 'items'>): Goal | null {
  // A target of 0 or less doesn't count as a goal. With goals switched off the list is empty too,
  // and the result is null.
  const running = enabled ? items.filter(goal => goal.enabled && goal.target > 0) : [];
  // With 50 of 50 and 20 of 100 the second is chosen. Once both are reached, the first comes back.
  return running.find(({ current, target }) => current < target) ?? running[0] ?? null;
}

/** The goal that Home shows; null without one. */
export function useChosenGoal() {
  const { value } = useGoals();
  return value ? chooseGoal(value) : null;
}

export function HomeGoalCard({ goal }: { goal: Goal }) {
  // It divides below, so it is kept at 1 or more.
  const target = Math.max(1, goal.target);
  const current = Math.max(0, goal.current);
  // Stays at 0 once the target is passed: 120 of 100 leaves 0, and the pill says it is reached.
  const left = Math.max(0, target - current);
  const write = (value: number) => goalAmount(goal, value);
  const words = { current: write(current), target: write(target) };
  return (
    <section className="ui-card home-goal">
      <header className="sd-card-head">
        <h2 className="ui-section-title">{goal.title || t('Goal')}</h2>
        <StatusPill tone={left > 0 ? 'accent' : 'success'} dot={false}>
          {left > 0 ? t('{count} to go', { count: write(left) }) : t('Reached')}
        </StatusPill>
      </header>
      <p className="home-goal-count">
        {fillSlots(t('{current} of {target}'), {
          current: (
            <b>
              <Counting value={current} write={write} />
            </b>
          ),
          target: words.target,
        })}
      </p>
      <div
        className="home-goal-bar"
        role="progressbar"
        aria-label={t('{current} of {target}', words)}
        aria-valuenow={Math.min(100, Math.round((100 * current) / target))}
        style={{ '--part': Math.min(1, current / target) }}
      />
      <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => openTab('goals')}>
        {t('Edit goals')}
      </button>
    </section>
  );
}
