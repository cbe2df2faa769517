import type { LucideIcon } from 'lucide-react';
import type { KeyboardEvent, ReactNode } from 'react';
import { StatusPill } from './notes.tsx';
import type { PillTone } from './props.ts';

export interface ChoiceCard<Value extends string> {
  value: Value;
  icon?: LucideIcon;
  /** In its place: what the choice looks like. */
  picture?: ReactNode;
  title: ReactNode;
  note: string;
  badge?: { text: string; tone: PillTone };
}

interface ChoiceCardsProps<Value extends string> {
  label: string;
  /** Null while none of them fits. */
  value: Value | null;
  choices: readonly ChoiceCard<Value>[];
  onChange: (value: Value) => void;
}

const STEPS: Partial<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

/** One of a few that take a sentence each to tell apart. */
export function ChoiceCards<Value extends string>({
  label,
  value,
  choices,
  onChange,
}: ChoiceCardsProps<Value>) {
  function onKeyDown(event: KeyboardEvent<HTMLElement>, at: number) {
    const step = STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    const next = (at + step + choices.length) % choices.length;
    onChange(choices[next]!.value);
    const card = event.currentTarget.parentElement?.children[next];
    if (card instanceof HTMLElement) card.focus();
  }
  const stop = Math.max(
    0,
    choices.findIndex(choice => choice.value === value),
  );
  return (
    <div className="sd-choice-cards" role="radiogroup" aria-label={label}>
      {choices.map(({ value: own, icon: Sign, picture, title, note, badge }, index) => (
        // biome-ignore lint/a11y/useSemanticElements: a native radio button couldn't hold its own label.
        <button
          key={own}
          type="button"
          role="radio"
          aria-checked={own === value}
          tabIndex={index === stop ? 0 : -1}
          onClick={() => onChange(own)}
          onKeyDown={event => onKeyDown(event, index)}
        >
          {Sign && <Sign size={18} aria-hidden="true" />}
          {picture}
          <b>{title}</b>
          <span className="sd-hint">{note}</span>
          {badge && (
            <StatusPill tone={badge.tone} dot={false}>
              {badge.text}
            </StatusPill>
          )}
        </button>
      ))}
    </div>
  );
}
