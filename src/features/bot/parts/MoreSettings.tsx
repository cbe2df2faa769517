import './parts.css';
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { SectionCard } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';

interface Topic {
  title: string;
  /** How it stands, in a few words. */
  summary: ReactNode;
  /** Something is in the way. */
  warns?: boolean;
  body: ReactNode;
}

/** What few streamers ever change: a line for each topic, one of them open at a time. */
export function MoreSettings({ topics }: { topics: readonly Topic[] }) {
  const [open, setOpen] = useState<string | null>(null);
  return (
    <SectionCard title={t('More settings')}>
      <ul className="bot-topics">
        {topics.map(({ title, summary, warns, body }) => (
          <li key={title}>
            <button
              type="button"
              className="bot-topic"
              aria-expanded={open === title}
              onClick={() => setOpen(open === title ? null : title)}
            >
              <span>{title}</span>
              <span className="sd-hint" data-tone={warns ? 'warning' : undefined}>
                {summary}
              </span>
              <ChevronDown className="sd-chevron" size={16} aria-hidden="true" />
            </button>
            <Collapse show={open === title} gap={6}>
              <div className="sd-stack">{body}</div>
            </Collapse>
          </li>
        ))}
      </ul>
    </SectionCard>
  );
}
