/*
 * Draws the setup steps as a row of buttons, each with a bar and a mark. It holds no state: the
 * parent supplies the current step and the done and warn marks, and a click just asks for another
 * step through setStep. Every step can be clicked, whatever its look.
 */
import { Check } from 'lucide-react';
import { t } from '../../../../i18n/index.ts';

export type StepNumber = 1 | 2 | 3;
export interface StepEntry {
  n: StepNumber;
  title: string;
  /** For whoever hears the page. */
  long: string;
}
export type StepMarks = Partial<Record<StepNumber, boolean>>;

interface SetupStepperProps {
  steps: readonly StepEntry[];
  step: StepNumber;
  done: StepMarks;
  warn: StepMarks;
  /** How far the current step is; 0 where it has no parts. */
  part?: number;
  total?: number;
  setStep: (step: StepNumber) => void;
}

const LEAST_FILL = 0.12;

function spoken({ n, long: name }: StepEntry, look: string) {
  if (look === 'done') return t('Step {n}: {name} (done)', { n, name });
  if (look === 'open') return t('Step {n}: {name} (not finished)', { n, name });
  return t('Step {n}: {name}', { n, name });
}

export function SetupStepper({ steps, step, done, warn, part = 0, total = 0, setStep }: SetupStepperProps) {
  // 1 of 4 fills 25%; 0 of 4 is raised to 12%, so that the bar is visible from the start. A total
  // of 0 or 1 has no parts to show and fills the bar.
  const fill = total > 1 ? Math.min(1, Math.max(LEAST_FILL, part / total)) : 1;
  return (
    <ol className="guide-steps" aria-label={t('Setup steps')}>
      {steps.map(entry => {
        const { n, title } = entry;
        const isCurrent = n === step;
        // The order matters: a step that is both warned and done looks 'open', not 'done'. The
        // current one keeps its look but still shows '!' from warn.
        const look = isCurrent ? 'current' : warn[n] ? 'open' : done[n] ? 'done' : 'ahead';
        return (
          <li key={n}>
            <button
              type="button"
              data-look={look}
              data-warn={warn[n] || undefined}
              aria-label={spoken(entry, look)}
              aria-current={isCurrent ? 'step' : undefined}
              onClick={() => setStep(n)}
            >
              <span className="guide-bar">{isCurrent && <i style={{ width: `${fill * 100}%` }} />}</span>
              <span className="guide-name">
                {look === 'done' ? (
                  <Check size={15} aria-hidden="true" />
                ) : (
                  <b aria-hidden="true">{warn[n] ? '!' : n}</b>
                )}
                {title}
              </span>
            </button>
          </li>
        );
      })}
    </ol>
  );
}
