import { Check } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { withName } from '../../components/controls/index.ts';
import { Collapse, MOTION } from '../../components/motion/index.ts';
import { giveFocus } from '../../components/widgets/index.ts';
import { t } from '../../i18n/index.ts';
import { say } from '../../services/say.ts';
import { useHeard } from '../../services/useHeard.ts';

interface SetupStepRowProps {
  number: number;
  title: string;
  sub: string;
  isDone: boolean;
  isActive: boolean;
  /** Shows what there is to do, although it is done or not its turn. */
  isOpen?: boolean;
  /** At the end of its line. */
  aside?: ReactNode;
  note?: ReactNode;
  children: ReactNode;
}

/** One of the three steps. It opens when it is its turn, and ticks itself. */
export function SetupStepRow(props: SetupStepRowProps) {
  const { number, title, sub, isDone, isActive, isOpen = false, aside, note, children } = props;
  const heading = useRef<HTMLHeadingElement>(null);
  useHeard(isDone ? withName(title, t('Done')) : '');
  const wasActive = useRef(isActive);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is told once, as its turn comes.
  useEffect(() => {
    if (!isActive || wasActive.current) return;
    // Ticked by what happened elsewhere, such as a sign-in: what had the focus folds away with the step before.
    const timer = setTimeout(() => {
      const { activeElement: focused, body } = document;
      if (focused === heading.current) return;
      if (focused === body || focused?.closest('.begin-steps')) giveFocus(heading.current);
      else say(title);
    }, MOTION.MOVE);
    return () => clearTimeout(timer);
  }, [isActive]);
  return (
    <li
      className="begin-step"
      data-done={isDone || undefined}
      data-active={isActive || undefined}
      aria-current={isActive ? 'step' : undefined}
    >
      <span className="begin-number">
        {isDone ? <Check size={16} strokeWidth={3} role="img" aria-label={t('Done')} /> : number}
      </span>
      <div className="begin-step-head">
        <div>
          <h3 ref={heading}>{title}</h3>
          <p className="sd-hint">{sub}</p>
        </div>
        {aside}
      </div>
      <div className="begin-step-body">
        {note}
        <Collapse show={isOpen || (isActive && !isDone)} gap={12}>
          <div className="sd-stack">{children}</div>
        </Collapse>
      </div>
    </li>
  );
}

interface SetupProblemBoxProps {
  title: string;
  children: ReactNode;
  buttons: ReactNode;
}

/** What went wrong, and what to do now. */
export const SetupProblemBox = ({ title, children, buttons }: SetupProblemBoxProps) => (
  <div className="begin-problem" role="alert">
    <b>{title}</b>
    {children}
    <div className="sd-line">{buttons}</div>
  </div>
);
