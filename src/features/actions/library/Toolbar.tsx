/*
 * Renders the row of controls above the actions: search, new, presets, export and import. It keeps
 * no state of its own; the search text and the open import card belong to the parent and come back
 * as props. Only the export is carried out here, through the clipboard and a toast, while
 * everything else is passed on as a callback.
 */
import { ChevronDown, ClipboardCopy, ClipboardPaste, Plus, Search } from 'lucide-react';
import type { Action } from '#shared/settings/actions.ts';
import { copyToClipboard, IconButton } from '../../../components/controls/index.ts';
import { PopButton, toast } from '../../../components/layers/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { exportText } from '../actions.ts';
import type { Starter } from '../starters.ts';

interface ToolbarProps {
  /**
   * The export copies exactly this list and applies no search to it, so it has to be the full
   * library and not the matches.
   */
  actions: readonly Action[];
  search: string;
  onSearch: (text: string) => void;
  starters: readonly Starter[];
  onUse: (starter: Starter) => void;
  onNew: () => void;
  /**
   * Only tells assistive technology whether the card is open. The button stays active, so
   * `onImport` is also called while it is.
   */
  isImporting: boolean;
  onImport: () => void;
}

async function exportAll(actions: readonly Action[]) {
  // Covers building the text as well as copying it. The click handler does not wait for the
  // promise, so a failure has to end here as a toast.
  try {
    await copyToClipboard(exportText(actions));
    const count = actions.length;
    toast(
      tp(count, 'Copied {count} action to the clipboard', 'Copied {count} actions to the clipboard'),
      'success',
    );
  } catch {
    toast.error(t('Could not copy to the clipboard'));
  }
}

/**
 * Takes its two props straight from the toolbar's, so their types cannot drift apart.
 */
const Presets = ({ starters, onUse }: Pick<ToolbarProps, 'starters' | 'onUse'>) => (
  <PopButton
    className="ui-btn-secondary"
    title={t('Add a starter action')}
    label={t('Presets')}
    face={
      <>
        {t('Presets')}
        <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
      </>
    }
    align="end"
    panelClass="presets-menu"
  >
    {close =>
      starters.map(starter => (
        <button
          key={starter.id}
          type="button"
          className="menu-entry"
          onClick={() => {
            // The menu is told to close before the parent acts on the chosen starter.
            close();
            onUse(starter);
          }}
        >
          <b>{t(starter.name)}</b>
          <span className="sd-hint">{t(starter.summary)}</span>
        </button>
      ))
    }
  </PopButton>
);

/** Finds, adds and takes along actions. */
export function Toolbar({
  actions,
  search,
  onSearch,
  starters,
  onUse,
  onNew,
  isImporting,
  onImport,
}: ToolbarProps) {
  return (
    <div className="sd-line">
      <label className="actions-search">
        <Search size={15} aria-hidden="true" />
        <input
          type="search"
          className="ui-input"
          aria-label={t('Search actions')}
          placeholder={t('Search actions')}
          value={search}
          onChange={({ target }) => onSearch(target.value)}
        />
      </label>
      <button type="button" className="ui-btn" title={t('New blank action')} onClick={onNew}>
        <Plus size={15} aria-hidden="true" />
        {t('New [action]')}
      </button>
      <Presets starters={starters} onUse={onUse} />
      <IconButton
        icon={ClipboardCopy}
        iconSize={16}
        title={t('Copy all actions to the clipboard')}
        onClick={() => exportAll(actions)}
      />
      <IconButton
        icon={ClipboardPaste}
        iconSize={16}
        title={t('Import actions')}
        aria-expanded={isImporting}
        onClick={onImport}
      />
    </div>
  );
}
