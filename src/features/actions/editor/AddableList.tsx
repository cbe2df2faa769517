/*
 * Draws a titled section with a button for its picker and the given cards below. The parent keeps
 * whether the picker is open; the button just reports the click.
 */
import { Plus } from 'lucide-react';
import { Children, type ReactNode } from 'react';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';

interface AddableListProps {
  title: string;
  /** What it is for, in plain words. */
  lead: string;
  addLabel?: string;
  emptyText: string;
  isPicking: boolean;
  onTogglePicker: () => void;
  picker: ReactNode;
  /**
   * An empty array counts as no cards and brings up the empty text, unless the picker is open. A
   * null or false inside the array still counts as one, so leave such entries out.
   */
  children?: ReactNode;
}

/** A list of cards, and the picker that adds to it. */
export const AddableList = ({
  title,
  lead,
  addLabel = t('Add'),
  emptyText,
  isPicking,
  onTogglePicker,
  picker,
  children,
}: AddableListProps) => (
  <section className="action-part">
    <header>
      <h3>{title}</h3>
      <span className="sd-hint">{lead}</span>
      <button
        type="button"
        className="ui-btn-secondary ui-btn-sm"
        aria-expanded={isPicking}
        onClick={onTogglePicker}
      >
        <Plus size={14} aria-hidden="true" />
        {addLabel}
      </button>
    </header>
    <Collapse show={isPicking}>{picker}</Collapse>
    {Children.count(children) === 0 ? (
      !isPicking && <p className="action-none">{emptyText}</p>
    ) : (
      <ol className="action-cards">{children}</ol>
    )}
  </section>
);
