import type { ReactNode } from 'react';

/** What came of a request, in words. */
export interface Told {
  ok: boolean;
  text: string;
}

/** Stands beside the button that caused it; nothing while there is nothing to tell. */
export const ToldLine = ({ told }: { told: Told | null }) => (
  <p className="sd-told" role="status" data-ok={told?.ok}>
    {told?.text}
  </p>
);

/** Said at once, and for good. */
export const FailureLine = ({ children }: { children: ReactNode }) => (
  <p className="sd-told" role="alert">
    {children}
  </p>
);
