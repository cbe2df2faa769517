import type { ReactNode } from 'react';

/** What to do outside the app, in its order. */
export const Steps = ({
  steps,
}: {
  steps: readonly { title: string; detail?: ReactNode; action?: ReactNode }[];
}) => (
  <ol className="scheduler-todo">
    {steps.map(({ title, detail, action }) => (
      <li key={title}>
        <div>
          <b>{title}</b>
          {detail && <p className="sd-hint">{detail}</p>}
        </div>
        {action}
      </li>
    ))}
  </ol>
);
