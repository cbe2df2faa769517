/*
 * Draws one goal as a card with its state, count, meter, actions and fields. The saved goal passes
 * through `useEdits`, and what that gives back as `shown` is used for the whole card, so the
 * header and the fields agree. Field edits are sent as patches, while adjusting, resetting and
 * deleting go through `act`; both ask for the goals again afterwards. `closed` runs through
 * everything: when it is set, the controls that change the count go away, and the foot tells what
 * was last known.
 */
import { Check, Minus, Plus } from 'lucide-react';
import type { AppClosed } from '#shared/contract/goals.ts';
import { type Goal, hasStopped } from '#shared/settings/goals.ts';
import {
  ConfirmButton,
  CopyButton,
  IconButton,
  type StatusPillProps,
} from '../../../components/controls/index.ts';
import { fillSlot } from '../../../components/widgets/index.ts';
import { compactNumber } from '../../../i18n/compactNumber.ts';
import { t } from '../../../i18n/index.ts';
import { timeAgo } from '../../../i18n/times.ts';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { PC_ORIGIN } from '../../../services/address.ts';
import { apiRequest } from '../../../services/api.ts';
import { ItemCard } from '../page/ItemCard.tsx';
import { arrives, useEdits } from '../page/useEdits.ts';
import { goalAmount } from './amount.ts';
import { GoalFields } from './GoalFields.tsx';
import type { GoalsLook } from './GoalView.tsx';
import { isReached, targetOf } from './rules.ts';

interface GoalCardProps {
  goal: Goal;
  look: GoalsLook;
  /** Goals count at all. */
  isTracking: boolean;
  /** Why the app can't count right now, on the service's website. */
  closed?: AppClosed;
  /**
   * This and `onToggle` aren't used by name: they travel in `card` to `ItemCard`. The Done button
   * calls `card.onToggle` as well.
   */
  isOpen: boolean;
  onToggle: () => void;
  /** Asks what the app holds now, after every change: an answer to the change itself may be older than the last event. */
  reload: () => Promise<void>;
}

function stateOf(
  goal: Goal,
  isTracking: boolean,
  isClosed: boolean,
): Pick<StatusPillProps, 'tone' | 'icon' | 'children'> {
  // Used by two branches: a goal that has stopped, and one that is reached but still counting.
  const reached = { tone: 'success' as const, icon: Check, children: t('Reached') };
  const counting = isReached(goal) ? reached : { tone: 'accent' as const, children: t('Counting') };
  // The order decides which reason is told when several hold. A stopped goal reads as reached even
  // if it is disabled, and a disabled goal reads as paused even while the app is closed. Tracking
  // is looked at only once those are ruled out.
  const state = hasStopped(goal)
    ? reached
    : !goal.enabled
      ? { children: t('Paused') }
      : isClosed
        ? { children: t('Waiting for app') }
        : !isTracking
          ? { children: t('Tracking off') }
          : counting;
  // Being hidden adds to the state instead of replacing it: the tone and icon stay, and the text
  // becomes, for example, "Counting · Hidden".
  return goal.showOnOverlay ? state : { ...state, children: `${state.children} · ${t('Hidden')}` };
}

/** In little room. */
const short = (goal: Goal, value: number) =>
  goal.type === 'donations' ? goalAmount(goal, value) : compactNumber(value);

function Value({ goal }: { goal: Goal }) {
  const { mode, current, type } = goal;
  // Text and meter both take the target from `targetOf`, so they can't disagree about it.
  const target = targetOf(goal);
  // A countdown stops at 0 once the goal is passed: 120 of 100 gives 0 left, not -20. In progress
  // mode the same goal shows 120 / 100.
  return (
    <>
      {mode === 'countdown' ? (
        fillSlot(t('{x} left'), <strong>{short(goal, Math.max(0, target - current))}</strong>)
      ) : (
        <>
          <strong>{short(goal, current)}</strong> / {short(goal, target)}
        </>
      )}
      {type === 'viewers' && ` · ${t('Viewer count')}`}
    </>
  );
}

/** Where the count stood when the app was last heard of. */
function lastCount(goal: Goal, { at, silent }: AppClosed) {
  // Without a time there is no moment to tie the count to, so no number is given.
  if (!at) return t('Counts while the Sendaro app is open');
  const values = { count: short(goal, goal.current), when: timeAgo(at) };
  return silent
    ? t('{count} so far when the app last answered, {when}', values)
    : t('{count} so far when the app was last open, {when}', values);
}

/** One goal on the page: how it stands, what moves it, and its fields. */
export function GoalCard({ goal: saved, look, isTracking, closed, reload, ...card }: GoalCardProps) {
  const { id } = saved;
  const params = { id };
  const { source, name: app } = useStreamAppWords();

  /** Nothing is shown ahead: only the app knows where a count stands. */
  const act = (request: Promise<unknown>) => arrives(request).then(reload);
  // `finally` asks for the goals again after a refused patch too, so the card gets the app's
  // values in either case. The promise settles only after the reload, and a failure of the request
  // still reaches `useEdits`.
  const { shown: goal, edit } = useEdits(saved, fields =>
    apiRequest('PATCH /api/goals/:id', { params, body: fields }).finally(reload),
  );
  // Returns a click handler. It sends the step, not a new total, which leaves the sum to the app:
  // the count on this page may be behind.
  const adjust = (by: number) => () =>
    act(apiRequest('POST /api/goals/:id/adjust', { params, body: { by } }));

  // Capped so that the meter can't run past its end: 150 of 100 gives 100.
  const percent = Math.min(100, Math.round((100 * goal.current) / targetOf(goal)));
  // Not read from `percent`, because rounding can get there early: 199 of 200 is 99.5, which
  // rounds to 100 while one is still to go.
  const full = isReached(goal);
  const isViewers = goal.type === 'viewers';
  // A viewer goal follows the live number, so there is nothing to step or reset by hand. With the
  // app closed nobody would do the counting, so the same buttons go. Deleting stays possible in
  // both cases.
  const isManual = !isViewers && !closed;
  // The id is encoded so that characters such as `&` or `#` in it can't end the parameter early.
  const address = `${PC_ORIGIN}/?view=goals&goal=${encodeURIComponent(id)}`;
  // The meter is marked idle if the goal is paused, tracking is off or the app is closed. Once the
  // goal is reached, the completion color wins over the goal's own bar color; before that, an
  // empty bar color falls back to the one in the look. The copy button depends on `noApp` alone,
  // so it can remain while the app is merely closed.
  return (
    <ItemCard
      {...card}
      title={goal.title || t('Untitled goal')}
      state={stateOf(goal, isTracking, closed !== undefined)}
      toggle={{
        checked: goal.enabled,
        onChange: enabled => edit({ enabled }),
        title: goal.enabled ? t('Goal is active') : t('Goal is paused'),
      }}
      value={<Value goal={goal} />}
      standing={t('{current} of {target}', {
        current: goalAmount(goal, goal.current),
        target: goalAmount(goal, targetOf(goal)),
      })}
      tools={
        isManual && (
          <>
            <IconButton small icon={Minus} title={t('Decrease progress by 1')} onClick={adjust(-1)} />
            <IconButton small icon={Plus} title={t('Increase progress by 1')} onClick={adjust(1)} />
          </>
        )
      }
      foot={
        <>
          <span
            className="goal-meter"
            data-idle={!(goal.enabled && isTracking && !closed) || undefined}
            style={{
              '--part': `${percent}%`,
              '--fill': full ? look.completeFillColor : goal.barColor || look.fillColor,
            }}
          />
          {closed && !isViewers && <p className="sd-hint">{lastCount(goal, closed)}</p>}
        </>
      }
    >
      <div className="sd-line">
        {!closed?.noApp && (
          <CopyButton
            className="ui-btn-secondary ui-btn-sm"
            label={t('Copy {source}', { source })}
            title={`${t('Add this goal to {app} as its own browser source:', { app })}\n${address}`}
            value={address}
          />
        )}
        {isManual && (
          <ConfirmButton
            className="ui-btn-secondary ui-btn-sm"
            title={t('Reset progress to 0')}
            confirmContent={t('Click again to reset')}
            confirmTitle={t('Click again to reset')}
            onConfirm={() => act(apiRequest('POST /api/goals/:id/reset', { params }))}
          >
            {t('Reset')}
          </ConfirmButton>
        )}
        <ConfirmButton
          className="ui-btn-secondary ui-btn-sm"
          title={t('Delete goal')}
          confirmContent={t('Click again to delete')}
          confirmTitle={
            closed
              ? t('Click again to delete "{title}" and its count', { title: goal.title })
              : t('Click again to delete "{title}"', { title: goal.title })
          }
          onConfirm={() => act(apiRequest('DELETE /api/goals/:id', { params }))}
        >
          {t('Delete')}
        </ConfirmButton>
      </div>
      <GoalFields goal={goal} edit={edit} barColor={look.fillColor} canCount={!closed} />
      <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={card.onToggle}>
        {t('Done')}
      </button>
    </ItemCard>
  );
}
