/*
 * Frames what a page of settings shows: cards around whole sections, labelled rows for single
 * controls, and small helpers for muted text and grids. The field components hand their text and
 * children to `useLabel` and draw the label and control that it gives back. A card that folds
 * takes its state from `useOpenCard`, which stores it under the card's id; the other parts keep no
 * state of their own. Texts that may be missing go through `hasText` first, so that no empty
 * element takes up room.
 */
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useEffect, useId, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { listen } from '../../services/pageEvents.ts';
import { Collapse, SwapLabel } from '../motion/index.ts';
import { useLabel } from './fieldLabel.tsx';
import { useOpenCard } from './openCards.ts';
import type { Hints } from './props.ts';
import { Switch } from './switches.tsx';
import { hasText, InfoTip } from './tips.tsx';

interface SectionCardProps extends Hints {
  title?: ReactNode;
  /** At the end of the title's line. */
  action?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/**
 * Without a title the whole head is left out, and `hint` and `action` go with it. `hintInline` and
 * the children are drawn either way.
 */
export function SectionCard({ title, hint, hintInline, action, className = '', children }: SectionCardProps) {
  return (
    <section className={`ui-card ${className}`.trim()}>
      {hasText(title) && (
        <header className="sd-card-head">
          <div className="sd-with-tip">
            <h2 className="ui-section-title">{title}</h2>
            <InfoTip text={hint} />
          </div>
          {hasText(action) && <div className="sd-card-action">{action}</div>}
        </header>
      )}
      {hasText(hintInline) && <p className="sd-hint">{hintInline}</p>}
      {hasText(children) && <div className="sd-card-body">{children}</div>}
    </section>
  );
}

/**
 * Without an `id` the card still folds and opens, but nothing is stored, so it starts from
 * `defaultOpen` each time it is mounted.
 */
interface CollapsibleCardProps extends Hints {
  /** Unique in the app: under it the card remembers whether it was open. */
  id?: string;
  title: ReactNode;
  /** How it is set, in a few words beside the title. A switch that is off says enough. */
  summary?: ReactNode;
  /** The switch of all that the card is about. */
  toggle?: {
    /** For a screen reader and the search, such as "Gambling on"; everybody else reads the title. */
    name: string;
    /**
     * False also hides the summary. The card doesn't fold by this value, only by a press on the
     * switch or the title.
     */
    isOn: boolean;
    turn: (on: boolean) => void;
  };
  /** What surprises people who switch it on: it is told while the card is folded, too. */
  beforehand?: ReactNode;
  /** Open until somebody folds it. */
  defaultOpen?: boolean;
  children?: ReactNode;
}

/** Folded until it is wanted. The search looks into it too. */
export function CollapsibleCard({
  id,
  title,
  hint,
  hintInline,
  summary,
  toggle,
  beforehand,
  defaultOpen = false,
  children,
}: CollapsibleCardProps) {
  // Ties the label to the switch, as the visible title is a button of its own and can't name it.
  const switchId = useId();
  const card = useOpenCard(id, defaultOpen);
  const { isOpen: open } = card;
  // Stays true once the search has asked. From then on a folded card draws its children in a
  // hidden element, where their text can be found; an open one drops that copy.
  const [isSearched, setSearched] = useState(false);
  useEffect(() => listen('sendaro:look-inside', () => setSearched(true)), []);
  // A card without a switch has no `isOn`, which is not false, so its summary shows. Only a switch
  // that is off silences it.
  const saysHow = toggle?.isOn !== false && hasText(summary);
  return (
    <section className="ui-card">
      <header className="sd-collapse-head">
        {toggle && (
          <>
            <label className="sd-switch-name" htmlFor={switchId}>
              {toggle.name}
            </label>
            <Switch
              id={switchId}
              checked={toggle.isOn}
              onChange={on => {
                toggle.turn(on);
                // Switching on opens the card for now without storing it, while switching off
                // folds it and is remembered, as `show` treats the two differently.
                card.show(on);
              }}
            />
          </>
        )}
        <h2 className="ui-section-title">
          <button type="button" className="sd-collapse-title" aria-expanded={open} onClick={card.toggle}>
            <span>{title}</span>
            {saysHow && <span className="sd-summary">{summary}</span>}
          </button>
        </h2>
        <InfoTip text={hint} />
        <button
          type="button"
          className="sd-collapse-turn"
          aria-expanded={open}
          aria-label={open ? t('Collapse section') : t('Expand section')}
          onClick={card.toggle}
        >
          <ChevronDown className="sd-chevron" size={16} aria-hidden="true" />
        </button>
      </header>
      {hasText(beforehand) && <p className="sd-hint">{beforehand}</p>}
      <Collapse show={open} gap={16}>
        {hasText(hintInline) && <p className="sd-hint">{hintInline}</p>}
        <div className="sd-card-body">{children}</div>
      </Collapse>
      {isSearched && !open && <div hidden>{children}</div>}
    </section>
  );
}

interface FieldProps extends Hints {
  label: ReactNode;
  children?: ReactNode;
}

/**
 * Draw `control`, not `children`: it is what `useLabel` returns to go with the label.
 */
export function Field({ label: text, hint, hintInline, children }: FieldProps) {
  const { label, control } = useLabel(text, { className: 'ui-label' }, children);
  return (
    <div className="sd-field">
      <span className="sd-with-tip">
        {label}
        <InfoTip text={hint} />
      </span>
      {control}
      {hasText(hintInline) && <span className="sd-hint">{hintInline}</span>}
    </div>
  );
}

interface FieldColumnProps {
  label: ReactNode;
  /** Pixels that the column grows and shrinks from. */
  basis?: number;
  /**
   * Keeps the column at its basis, or at the width of its content where there is none.
   */
  fixed?: boolean;
  children?: ReactNode;
}

export function FieldColumn({ label: text, basis, fixed = false, children }: FieldColumnProps) {
  const { label, control } = useLabel(text, { className: 'sd-hint' }, children);
  // With a basis of 80, a fixed column gets "0 0 80px" and a flexible one "1 1 80px". Without one
  // they get "0 0 auto" and "1 1 120px". A basis of 0 counts as none for a fixed column, but stays
  // "0px" for a flexible one.
  const flex = fixed ? `0 0 ${basis ? `${basis}px` : 'auto'}` : `1 1 ${basis ?? 120}px`;
  return (
    <div className="sd-field" style={{ flex }}>
      {label}
      {control}
    </div>
  );
}

interface InlineFieldProps {
  label: ReactNode;
  /**
   * Sits on the whole row, so the tooltip comes up over the label and over the control.
   */
  title?: string;
  className?: string;
  children?: ReactNode;
}

export function InlineField({ label: text, title, className = '', children }: InlineFieldProps) {
  const { label, control } = useLabel(text, { className: 'sd-inline-label' }, children);
  return (
    <div className={`sd-inline-field ${className}`.trim()} title={title}>
      {label}
      {control}
    </div>
  );
}

interface EditToggleProps {
  open: boolean;
  title?: string;
  onClick: () => void;
}

/**
 * The caller holds `open` and changes it in `onClick`; the button only reports the press and picks
 * its label by it, 0 for "Edit" and 1 for "Close".
 */
export function EditToggle({ open, title, onClick }: EditToggleProps) {
  return (
    <button
      type="button"
      title={title}
      className="ui-btn-ghost ui-btn-sm sd-edit-toggle"
      aria-expanded={open}
      onClick={onClick}
    >
      <SwapLabel active={open ? 1 : 0} labels={[t('Edit'), t('Close')]} />
      <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
    </button>
  );
}

interface MutedTextProps {
  center?: boolean;
  className?: string;
  children?: ReactNode;
}

export const MutedText = ({ center = false, className = '', children }: MutedTextProps) => (
  <div className={`sd-hint ${center ? 'sd-empty' : ''} ${className}`.trim()}>{children}</div>
);

interface AutoGridProps {
  minColWidth?: number;
  children?: ReactNode;
}

/**
 * The width reaches the stylesheet as the custom property `--column`, in pixels: 300 becomes
 * "300px".
 */
export const AutoGrid = ({ minColWidth = 300, children }: AutoGridProps) => (
  <div className="sd-auto-grid" style={{ '--column': `${minColWidth}px` }}>
    {children}
  </div>
);
