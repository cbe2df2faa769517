/*
 * Renders its children as a button that opens the `sendaroSpeed` tab when pressed.
 */
import type { ReactNode } from 'react';
import { openTab } from '../../../services/pageEvents.ts';

export const SpeedLink = ({ children }: { children: ReactNode }) => (
  <button type="button" className="sd-link" onClick={() => openTab('sendaroSpeed')}>
    {children}
  </button>
);
