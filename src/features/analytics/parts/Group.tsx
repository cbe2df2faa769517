import './parts.css';
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { formatNumber } from '../../../i18n/index.ts';

interface GroupProps {
  title: string;
  count?: number;
  children: ReactNode;
}

/** A part that opens with a click. What is in it isn't there before, and asks for nothing. */
export function Group({ title, count, children }: GroupProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <div className="stats-group">
      <button type="button" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
        <span>{title}</span>
        {count !== undefined && <b>{formatNumber(count)}</b>}
      </button>
      {isOpen && <div className="stats-group-body">{children}</div>}
    </div>
  );
}
