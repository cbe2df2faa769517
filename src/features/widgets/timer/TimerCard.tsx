/*
 * Shows one stream timer with its clock, buttons and fields, and sends what is pressed or typed to
 * the app. Presses go through act and typed fields through useEdits; both end by asking for the
 * timers again, so the card follows what the app holds instead of trusting a single answer. The
 * fields and labels use the edited timer, while the clock counts from the saved one.
 */
import { Pause, Play, RotateCcw } from 'lucide-react';
import { countdownTime } from '#shared/clockTime.ts';
import type { StreamTimerView, TimerAction } from '#shared/contract/timers.ts';
import { timeLeft } from '#shared/settings/timers.ts';
import { ConfirmButton, CopyButton, type StatusPillProps } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { useTick } from '../../../overlay/useTick.ts';
import { PC_ORIGIN } from '../../../services/address.ts';
import { apiRequest } from '../../../services/api.ts';
import { ItemCard } from '../page/ItemCard.tsx';
import { arrives, useEdits } from '../page/useEdits.ts';
import { TimerFields } from './TimerFields.tsx';

interface TimerCardProps {
  timer: StreamTimerView;
  /**
   * Milliseconds to add to this device's clock before time left is worked out. Without it, a
   * device whose clock is 3 seconds off would show a running timer 3 seconds wrong.
   */
  clockOffset: number;
  isOpen: boolean;
  onToggle: () => void;
  /** Asks what the app holds now, after every change: an answer to the change itself may be older than the last event. */
  reload: () => Promise<void>;
}

/**
 * The words and tone for a timer's state. An idle timer has no tone, and one kept off the overlay
 * gets a second word, as in "Running · Hidden".
 */
function stateOf({
  state,
  showOnOverlay,
}: StreamTimerView): Pick<StatusPillProps, 'tone'> & { children: string } {
  // The table is keyed by state, so a state added to the contract needs an entry here before this
  // compiles.
  const shown = {
    idle: { children: t('Ready') },
    running: { tone: 'success' as const, children: t('Running') },
    paused: { tone: 'warning' as const, children: t('Paused') },
    finished: { tone: 'accent' as const, children: t('Finished') },
  }[state];
  return showOnOverlay ? shown : { ...shown, children: `${shown.children} · ${t('Hidden')}` };
}

/**
 * A component of its own, so the tick redraws the time and not the whole card with its fields.
 */
function Clock({ timer, clockOffset }: Pick<TimerCardProps, 'timer' | 'clockOffset'>) {
  // Five times a second, so a change of second shows soon after it happens. A timer that isn't
  // running needs no tick, and null stands for that.
  useTick(timer.state === 'running' ? 200 : null);
  return <strong className="timer-left">{countdownTime(timeLeft(timer, Date.now() + clockOffset))}</strong>;
}

/** One timer on the page: its clock, what starts and stops it, and its fields. */
export function TimerCard({ timer: saved, clockOffset, reload, ...card }: TimerCardProps) {
  // The id comes from the saved timer and is part of each request's path.
  const { id } = saved;
  const params = { id };
  const { source, name: app } = useStreamAppWords();

  // For presses: the reload waits until the request has gone through arrives.
  const act = (request: Promise<unknown>) => arrives(request).then(reload);
  // seconds goes with "add" alone; the other actions leave it out.
  const control = (action: TimerAction, seconds?: number) =>
    act(apiRequest('POST /api/timers/:id/control', { params, body: { action, seconds } }));
  // timer from here on is the saved one with the streamer's edits on it, so typing shows at once.
  // Only the edited fields are sent. finally makes the reload run after a failed save as well.
  const { shown: timer, edit } = useEdits(saved, fields =>
    apiRequest('PATCH /api/timers/:id', { params, body: fields }).finally(reload),
  );

  const isRunning = timer.state === 'running';
  const Sign = isRunning ? Pause : Play;
  // Only the wording differs between the three: the button sends the same "toggle" for start,
  // pause and resume.
  const press = isRunning ? t('Pause') : timer.state === 'paused' ? t('Resume') : t('Start');
  // The id in the address ties the browser source to this one timer. It is encoded so that no
  // character in it can break the query.
  const address = `${PC_ORIGIN}/?view=timer&timer=${encodeURIComponent(id)}`;
  // Takes time off as well: -60 is sent with the same "add" action.
  const add = (seconds: number, label: string, title: string) => (
    <button
      type="button"
      className="ui-btn-ghost ui-btn-sm"
      title={title}
      onClick={() => control('add', seconds)}
    >
      {label}
    </button>
  );
  // card holds the props not picked out above, isOpen and onToggle, so ItemCard and the Done
  // button open and close the same state. Deleting goes through act too, and the reload after it
  // brings the list without this timer.
  return (
    <ItemCard
      {...card}
      title={timer.name || t('Untitled timer')}
      state={stateOf(timer)}
      standing={stateOf(timer).children}
      value={<Clock timer={saved} clockOffset={clockOffset} />}
      foot={
        <div className="sd-line timer-buttons">
          <button
            type="button"
            className={isRunning ? 'ui-btn-secondary ui-btn-sm' : 'ui-btn ui-btn-sm'}
            onClick={() => control('toggle')}
          >
            <Sign size={13} aria-hidden="true" />
            {press}
          </button>
          <ConfirmButton
            className="ui-btn-icon ui-btn-sm"
            title={t('Back to the full length, and stopped')}
            ariaLabel={t('Reset')}
            confirmTitle={t('Click again to reset')}
            onConfirm={() => control('reset')}
          >
            <RotateCcw size={14} aria-hidden="true" />
          </ConfirmButton>
          {add(-60, t('-1 min'), t('Take a minute off'))}
          {add(60, t('+1 min'), t('Add a minute'))}
        </div>
      }
    >
      <div className="sd-line">
        <CopyButton
          className="ui-btn-secondary ui-btn-sm"
          label={t('Copy {source}', { source })}
          title={`${t('Add this timer to {app} as its own browser source:', { app })}\n${address}`}
          value={address}
        />
        <ConfirmButton
          className="ui-btn-secondary ui-btn-sm"
          title={t('Delete timer')}
          confirmContent={t('Click again to delete')}
          confirmTitle={t('Click again to delete "{name}"', { name: timer.name })}
          onConfirm={() => act(apiRequest('DELETE /api/timers/:id', { params }))}
        >
          {t('Delete')}
        </ConfirmButton>
      </div>
      <TimerFields timer={timer} edit={edit} />
      <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={card.onToggle}>
        {t('Done')}
      </button>
    </ItemCard>
  );
}
