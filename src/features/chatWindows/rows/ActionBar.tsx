/*
 * Shows the moderation buttons for the selected row and carries out the one that is pressed. Which
 * buttons there are depends on the row and the platforms; a destructive one asks for a second
 * click. A press that removes the message takes the row off and closes the bar, while any other
 * outcome is told in the status line for a moment. For a simulated row nothing is sent, but the
 * rest runs the same way.
 */
import './actionBar.css';
import { X } from 'lucide-react';
import { useState } from 'react';
import { type ModerationButton, moderationActionsFor } from '#shared/moderation.ts';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { cut } from '#shared/settings/rules.ts';
import { useMoment } from '../../../components/controls/copying.tsx';
import { ConfirmButton } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { isEvent } from '../../../live/chat/list.ts';
import type { FeedRow } from '../../../live/feed.ts';
import { runModerationAction } from '../../../services/moderation.ts';
import { usePlatforms } from '../../../services/platforms.ts';
import { platformDescriptor } from '../../../theme/platforms.ts';

const CONFIRM_MS = 2500;
const TOLD_MS = 2200;
const MOST_LETTERS = 80;

interface ActionBarProps {
  row: FeedRow;
  scale: number;
  /** `isGone`: the row has just been taken off. */
  close: (isGone?: boolean) => void;
  /** Takes the row off this page alone. */
  hide: (id: number) => void;
  /** The platform has taken the message off. */
  remove: (id: number) => void;
}

/** What can be done about the selected row. Large enough, it can be hit from inside VR. */
export function ActionBar({ row, scale, close, hide, remove }: ActionBarProps) {
  // The titles, labels and done texts of the buttons come from here already worded, so they are
  // not passed through t again.
  const { actions } = moderationActionsFor(row, usePlatforms(), t);
  // The text stays here after its moment is over; isTold alone decides whether it is seen.
  const [told, tell] = useState({ text: '', ok: true });
  const [isTold, showTold] = useMoment(TOLD_MS);
  const [isBusy, setBusy] = useState(false);
  const isTest = Boolean(row.simulated);

  // Shared by the local hiding and the removal by the platform, which differ just in the function
  // that takes the row. The true tells the owner that the selected row no longer exists, unlike a
  // plain close.
  function end(takeOff: typeof hide) {
    takeOff(row.id);
    close(true);
  }

  async function run(button: ModerationButton) {
    setBusy(true);
    // An empty text means success. A simulated row takes that way without a call, so a button that
    // removes the message takes the sample off as well.
    const error = isTest ? '' : await runModerationAction(row, button);
    setBusy(false);
    // Ends before anything is told, since the bar goes away together with its status line.
    if (!error && button.removesMessage) return end(remove);
    const done = isTest ? t('{action} (preview)', { action: button.done }) : button.done;
    tell({ text: error ? cut(error, MOST_LETTERS) : `${done} ✓`, ok: !error });
    showTold();
  }

  // A scale of 0 counts as 1, or the bar would have no size. Both ways of closing call close()
  // with nothing, because a click handler given directly would pass its event on as isGone.
  return (
    <section
      className="action-bar"
      aria-label={t('Moderation')}
      style={{ '--scale': scale || 1 }}
      onKeyDown={({ key }) => key === 'Escape' && close()}
    >
      <header>
        <b translate="no" style={{ '--own': platformDescriptor(row.platform).color ?? 'white' }}>
          {row.user || t('(unknown user)')}
        </b>
        {isTest && (
          <span className="row-test" title={t('Simulated message: actions are preview-only')}>
            {t('PREVIEW')}
          </span>
        )}
        <span translate="no" className="action-text">
          {isEvent(row) ? '' : plainWords(row)}
        </span>
        <button type="button" title={t('Close')} aria-label={t('Close')} onClick={() => close()}>
          <X aria-hidden="true" />
        </button>
      </header>
      <div className="action-buttons">
        {actions.map(button => {
          const title = isTest ? t('Preview only: no mod call') : button.title;
          // Disabled while a call is under way, so a second action can't start before the first
          // has answered. Hiding locally needs no answer and stays possible.
          const shared = { title, disabled: isBusy, 'data-action': button.action };
          return button.destructive ? (
            <span key={button.key} data-action={button.action}>
              <ConfirmButton
                className="action-button"
                window={CONFIRM_MS}
                title={title}
                disabled={isBusy}
                confirmContent={t('Click again to confirm ban')}
                confirmTitle={t('Click again to confirm permanent ban')}
                onConfirm={() => run(button)}
              >
                {button.label}
              </ConfirmButton>
            </span>
          ) : (
            <button
              key={button.key}
              type="button"
              className="action-button"
              {...shared}
              onClick={() => run(button)}
            >
              {button.label}
            </button>
          );
        })}
        <button
          type="button"
          className="action-button"
          title={t('Hide locally (no mod action)')}
          onClick={() => end(hide)}
        >
          {t('Hide locally')}
        </button>
      </div>
      <div role="status" className="action-told" data-failed={!told.ok || undefined}>
        {isTold && told.text}
      </div>
    </section>
  );
}
