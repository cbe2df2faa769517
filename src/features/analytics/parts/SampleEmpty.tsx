import './parts.css';
import type { ReactNode } from 'react';
import { MutedText } from '../../../components/controls/index.ts';

interface SampleEmptyProps {
  text: string;
  /** How it will look, faded. */
  children: ReactNode;
}

/** Nothing is there yet, and this is what will be. */
export const SampleEmpty = ({ text, children }: SampleEmptyProps) => (
  <div className="stats-sample">
    <div inert aria-hidden="true">
      {children}
    </div>
    <MutedText center>{text}</MutedText>
  </div>
);
