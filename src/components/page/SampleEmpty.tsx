import './sampleEmpty.css';
import type { ReactNode } from 'react';
import { t } from '../../i18n/index.ts';
import { MutedText } from '../controls/index.ts';

/** How a page will look, drawn by its own parts: nobody can press it, and no screen reader reads it. */
export const Sample = ({ children }: { children: ReactNode }) => (
  <div className="sd-sample" inert aria-hidden="true">
    <div>{children}</div>
    <span className="sd-sample-tag">{t('Sample')}</span>
  </div>
);

interface SampleEmptyProps {
  text: string;
  /** How it will look. */
  children: ReactNode;
}

/** Nothing is there yet, and this is what will be. */
export const SampleEmpty = ({ text, children }: SampleEmptyProps) => (
  <div className="sd-sample-empty">
    <Sample>{children}</Sample>
    <MutedText center>{text}</MutedText>
  </div>
);
