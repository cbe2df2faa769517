import './sourceList.css';
import type { ReactNode } from 'react';
import { t } from '../../i18n/index.ts';
import { CopyButton, InfoTip } from '../controls/index.ts';

interface CopyUrlRowProps {
  /** A picture of it, before its name. */
  still?: ReactNode;
  label: string;
  url: string;
  hint?: string;
  /** Below the hint, with controls of its own. */
  note?: ReactNode;
  /** More about it, behind an info sign. */
  tip?: string;
  /** A control of its own, before the button. */
  extra?: ReactNode;
}

/** One address for the streaming program. */
export const CopyUrlRow = ({ still, label, url, hint, note, tip, extra }: CopyUrlRowProps) => (
  <li className="source-row">
    {still}
    <div title={url}>
      <span className="sd-with-tip">
        <b>{label}</b>
        <InfoTip text={tip} />
      </span>
      {hint && <p className="sd-hint">{hint}</p>}
      {note}
    </div>
    {extra}
    <CopyButton
      value={url}
      name={label}
      title={t('Copy {url}', { url })}
      className="ui-btn-secondary ui-btn-sm"
    />
  </li>
);
