/*
 * Two message boxes that differ in urgency: the role "status" waits for a screen reader to finish,
 * while "alert" interrupts it.
 */
import { CircleAlert, Info } from 'lucide-react';
import type { ReactNode } from 'react';

export const InfoBanner = ({ children }: { children: ReactNode }) => (
  <div className="sd-banner" role="status">
    <Info size={16} aria-hidden="true" />
    <div>{children}</div>
  </div>
);

export const ErrorBanner = ({ children }: { children: ReactNode }) => (
  <div className="sd-banner" data-tone="error" role="alert">
    <CircleAlert size={16} aria-hidden="true" />
    <div>{children}</div>
  </div>
);
