import type { ReactNode } from 'react';

interface StepProps {
  number: number;
  title: string;
  hint?: string;
  children: ReactNode;
}

/** One of the few things to do, in their order. */
export const Step = ({ number, title, hint, children }: StepProps) => (
  <section className="ui-card sd-stack video-step">
    <header>
      <span aria-hidden="true">{number}</span>
      <h2 className="ui-section-title">{title}</h2>
    </header>
    {hint && <p className="sd-hint">{hint}</p>}
    {children}
  </section>
);
