import { Ellipsis } from 'lucide-react';
import { useRef, useState } from 'react';
import { Popover } from '../../../components/layers/index.ts';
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
export function TipMenu({ isOn, onUp, onDown, onToggle, onDelete }: TipMenuProps) {
  const [isOpen, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const entry = (label: string, run: (() => void) | undefined) => (
    <button
      type="button"
      className="sd-option"
      disabled={!run}
      onClick={() => {
        setOpen(false);
        run?.();
      }}
    >
      {label}
    </button>
  );
  return (
    <>
      <button
        ref={button}
        type="button"
        className="ui-btn-icon ui-btn-sm tip-actions"
        data-on={isOn || undefined}
        title={isOn ? t('Tip actions (tip is on)') : t('Tip actions (tip is off)')}
        aria-label={t('Tip actions')}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <Ellipsis size={16} aria-hidden="true" />
      </button>
      <Popover
        open={isOpen}
        onClose={() => setOpen(false)}
        anchor={button}
        align="end"
        takesFocus
        ariaLabel={t('Tip actions')}
        className="tip-menu"
      >
        {entry(isOn ? t('Disable') : t('Enable'), onToggle)}
        {entry(t('Move up'), onUp)}
        {entry(t('Move down'), onDown)}
        {entry(t('Delete tip'), onDelete)}
      </Popover>
    </>
  );
}
