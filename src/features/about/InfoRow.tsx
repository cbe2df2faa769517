/*
 * A label and value pair, to be placed inside a dl.
 */
import type { ReactNode } from 'react';

export const InfoRow = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="info-row">
    <dt>{label}</dt>
    <dd>{children}</dd>
  </div>
);
