/*
 * Turns pasted text into a list of actions and hands it to the parent, to be added or to take the
 * place of the existing ones. The text lives in local state, and both buttons run the same
 * sequence: parse, refuse or hand over, toast, close. A refused paste leaves the card open with
 * its text, so it can be corrected and tried again.
 */
import { useState } from 'react';
import type { Action } from '#shared/settings/actions.ts';
import { ConfirmButton } from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { importedFrom } from '../actions.ts';

interface ImportCardProps {
  /**
   * When false, the replace button is not rendered at all and adding is the one way to import.
   */
  canReplace: boolean;
  /**
   * Gets at least one action. `replacing` is true only when it comes from the confirm button.
   */
  onImport: (actions: Action[], replacing: boolean) => void;
  onClose: () => void;
}

/** Takes the text that "Export" has copied, here or in another copy of the app. */
export function ImportCard({ canReplace, onImport, onClose }: ImportCardProps) {
  const [text, setText] = useState('');

  function importPasted(replacing: boolean) {
    // An empty array is truthy, so it passes the next check and gets its own message further down.
    const actions = importedFrom(text);
    if (!actions) {
      toast.error(
        t(
          "That isn't a copy of actions from Sendaro. Use Export on the Actions page and paste all of it here.",
        ),
      );
      return;
    }
    const count = actions.length;
    // Has to stand before the hand-over: with `replacing` set, an empty list would otherwise be
    // passed on as the whole new library.
    if (count === 0) return toast.error(t('No actions found in what you pasted.'));
    onImport(actions, replacing);
    toast(
      replacing
        ? tp(count, 'Replaced the library with {count} action', 'Replaced the library with {count} actions')
        : tp(count, 'Added {count} action', 'Added {count} actions'),
      'success',
    );
    // Both refusals return earlier, so the card closes only after a hand-over.
    onClose();
  }

  return (
    <section className="ui-card sd-stack">
      <header className="sd-line">
        <h2 className="ui-section-title action-grow">{t('Import actions')}</h2>
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={onClose}>
          {t('Cancel')}
        </button>
      </header>
      <textarea
        className="ui-input step-json"
        rows={5}
        spellCheck={false}
        // biome-ignore lint/a11y/noAutofocus: the button that was pressed asks for it.
        autoFocus
        aria-label={t('Actions to import, as JSON')}
        placeholder={t('Paste actions exported from Sendaro')}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <div className="sd-line">
        <button type="button" className="ui-btn" disabled={!text.trim()} onClick={() => importPasted(false)}>
          {t('Add to library')}
        </button>
        {canReplace && (
          <ConfirmButton
            className="ui-btn-secondary"
            disabled={!text.trim()}
            title={t('Replace every existing action with the imported ones')}
            confirmTitle={t('Click again to replace ALL existing actions with the import')}
            confirmContent={t('Click again to replace all')}
            onConfirm={() => importPasted(true)}
          >
            {t('Replace all')}
          </ConfirmButton>
        )}
      </div>
    </section>
  );
}
