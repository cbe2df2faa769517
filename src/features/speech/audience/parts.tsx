/*
 * Building blocks for the audience and cleanup cards: a numbered card, a row that unfolds, a
 * switch with details and a number inside a sentence. Values and changes pass straight through to
 * the parent; just the unfolded state of ExpandableRow is kept here.
 */
import { ChevronDown, type LucideIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { NumberBox, SectionCard, StatusPill, SwitchRow } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { fillSlot } from '../../../components/widgets/index.ts';

// What the cards about who is read, and how, are made of.

interface StepCardProps {
  /** Its place in the order in which a new streamer goes through the page. */
  step?: number;
  title: string;
  note?: string;
  children: ReactNode;
}

/**
 * Without a step, the `data-step` attribute is left out altogether.
 */
export const StepCard = ({ step, title, note, children }: StepCardProps) => (
  <SectionCard
    title={
      <span className="step-title" data-step={step}>
        {title}
      </span>
    }
    hintInline={note}
  >
    {children}
  </SectionCard>
);

interface ExpandableRowProps {
  icon: LucideIcon;
  title: string;
  note: string;
  status: string;
  /** It does something. */
  isSet: boolean;
  children: ReactNode;
}

/**
 * Starts folded and forgets its state when unmounted. The icon is renamed to `Sign` because JSX
 * takes a lowercase tag for an HTML element.
 */
export function ExpandableRow({ icon: Sign, title, note, status, isSet, children }: ExpandableRowProps) {
  const [open, setOpen] = useState(false);
  return (
    <div className="expandable">
      <button type="button" aria-expanded={open} onClick={() => setOpen(!open)}>
        <Sign size={18} aria-hidden="true" />
        <span className="expandable-text">
          <span>{title}</span>
          <span className="sd-hint">{note}</span>
        </span>
        <StatusPill tone={isSet ? 'accent' : 'neutral'} dot={false}>
          {status}
        </StatusPill>
        <ChevronDown className="sd-chevron" size={16} aria-hidden="true" />
      </button>
      <Collapse show={open} gap={12}>
        <div className="sd-well sd-stack">{children}</div>
      </Collapse>
    </div>
  );
}

interface SwitchDetailsProps {
  label: string;
  note?: string;
  checked: boolean;
  onChange: (on: boolean) => void;
  disabled?: boolean;
  /** More about it, while it is on. */
  children?: ReactNode;
}

/**
 * Details show only while the switch is on and not disabled, so a number box can't be edited for a
 * rule that has no effect. Without children there is no Collapse at all.
 */
export const SwitchDetails = ({ note, children, ...row }: SwitchDetailsProps) => (
  <div>
    <SwitchRow {...row} hintInline={note} />
    {children && (
      <Collapse show={row.checked && !row.disabled} gap={12}>
        {children}
      </Collapse>
    )}
  </div>
);

/**
 * The sentence is translated as a whole, so each language can put the number where its grammar
 * wants it.
 */
interface InlineNumberProps {
  /** The number stands at its "{x}". */
  sentence: string;
  value: number;
  onChange: (value: number) => void;
  min?: number;
  max?: number;
  /** Before the number. */
  unit?: string;
}

/**
 * The label for screen readers has "…" in place of the slot, as in "Keep … of the same letter in a
 * row". Fractions are cut off before they reach the parent, so 2.7 becomes 2. The minimum is 0
 * unless given.
 */
export const InlineNumber = ({ sentence, value, onChange, min = 0, max, unit }: InlineNumberProps) => (
  <div className="inline-number">
    {fillSlot(
      sentence,
      <>
        {unit}
        <NumberBox
          aria-label={sentence.replace('{x}', '…')}
          min={min}
          max={max}
          value={value}
          deferred
          onChange={({ target }) => onChange(Math.trunc(target.valueAsNumber))}
        />
      </>,
    )}
  </div>
);
