/*
 * Shows the author of the chosen chat line, a button for each action that moderationActionsFor
 * offers for it, and a note where there is one. A click passes the button to run, which lets one
 * action go at a time and waits for its result. A returned reason counts as failure and leaves the
 * bar open. Success is told in a toast, and closes the bar only where the action removes the
 * message.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { type ModerationButton, moderationActionsFor } from '#shared/moderation.ts';
import { ConfirmButton, IconButton, withName } from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';
import type { FeedRow } from '../../../live/feed.ts';
import { runModerationAction } from '../../../services/moderation.ts';
import { usePlatforms } from '../../../services/platforms.ts';

/** What can be done about the chosen line. */
export function ModerationBar({ row, close }: { row: FeedRow; close: () => void }) {
  const { actions, note } = moderationActionsFor(row, usePlatforms(), t);
  const [running, setRunning] = useState('');
  const user = row.user || t('anon');

  async function run(button: ModerationButton) {
    if (running) return;
    const { key, label, done, removesMessage } = button;
    // A test message ends here, before running is set and before anything is sent. The bar stays
    // open, even for an action that would remove the message.
    if (row.simulated) return toast(t('{done} (test message, nothing was sent)', { done }), 'info');
    setRunning(key);
    const reason = await runModerationAction(row, button);
    setRunning('');
    if (reason) return toast.error(t('{action} did not go through: {reason}', { action: label, reason }));
    toast(withName(done, user), 'success');
    if (removesMessage) close();
  }

  return (
    <fieldset
      className="home-moderation"
      aria-label={t('Moderate {user}', { user })}
      onKeyDown={({ key }) => key === 'Escape' && close()}
    >
      <b translate="no">{user}</b>
      {actions.map(button => {
        const { key, label, title, destructive } = button;
        // Only the button whose key is running changes its face, while shared disables the whole
        // row of actions. Close and Escape still work meanwhile.
        const face = running === key ? t('Working') : label;
        const shared = { title, disabled: running !== '', className: 'ui-btn-secondary ui-btn-sm' };
        // A destructive action reaches run only through onConfirm, the others with their first
        // click.
        return destructive ? (
          <ConfirmButton
            key={key}
            {...shared}
            confirmContent={t('Click again to confirm')}
            confirmTitle={t('Click again to confirm: {action}', { action: label })}
            onConfirm={() => run(button)}
          >
            {face}
          </ConfirmButton>
        ) : (
          <button key={key} type="button" {...shared} onClick={() => run(button)}>
            {face}
          </button>
        );
      })}
      {note && <span className="sd-hint">{note}</span>}
      <IconButton
        small
        icon={X}
        title={t('Close')}
        ariaLabel={t('Close moderation actions')}
        onClick={close}
      />
    </fieldset>
  );
}
