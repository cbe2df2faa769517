/*
 * Draws the menu button for one tip, with entries to switch it on or off, move it and delete it.
 * It keeps no state: the caller says whether the tip is on and passes what each entry runs. A move
 * that is left out still has its entry, but disabled.
 */
import { Ellipsis } from 'lucide-react';
import { PopButton } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';

interface TipMenuProps {
  isOn: boolean;
  /** Left out where a tip can't move. */
  onUp?: () => void;
  onDown?: () => void;
  onToggle: () => void;
  onDelete: () => void;
}

/** What can be done with a whole tip. */
export const TipMenu = ({ isOn, onUp, onDown, onToggle, onDelete }: TipMenuProps) => (
  <PopButton
    className="ui-btn-icon ui-btn-sm tip-actions"
    data-on={isOn || undefined}
    title={isOn ? t('Tip actions (tip is on)') : t('Tip actions (tip is off)')}
    aria-label={t('Tip actions')}
    label={t('Tip actions')}
    face={<Ellipsis size={16} aria-hidden="true" />}
    align="end"
    panelClass="tip-menu"
  >
    {close => {
      const entry = (label: string, run: (() => void) | undefined) => (
        <button
          type="button"
          className="sd-option"
          disabled={!run}
          onClick={() => {
            // The panel is told to close before the action runs, as the action may take away the
            // tip that this menu belongs to.
            close();
            run?.();
          }}
        >
          {label}
        </button>
      );
      return (
        <>
          {entry(isOn ? t('Disable') : t('Enable'), onToggle)}
          {entry(t('Move up'), onUp)}
          {entry(t('Move down'), onDown)}
          {entry(t('Delete tip'), onDelete)}
        </>
      );
    }}
  </PopButton>
);
