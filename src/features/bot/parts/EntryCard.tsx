import './parts.css';
import { ChevronDown, X } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { IconButton, Switch } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';

/** One click is enough, and nothing brings a long reply back. */
const forGood = (action: string) => t("{action}. This can't be undone.", { action });

interface EntryCardProps {
  /** The streamer's own word for it. */
  name: string;
  /** Was added a moment ago: the streamer types its name next. */
  isNew?: boolean;
  enabled: boolean;
  onSwitch: (on: boolean) => void;
  open: boolean;
  onToggle: () => void;
  /** Between the switch and the title. */
  lead?: ReactNode;
  /** What the head says; it opens and closes the card. */
  title: ReactNode;
  summary?: ReactNode;
  toggleTitle: string;
  /** Behind the head. */
  actions?: ReactNode;
  removeTitle?: string;
  onRemove?: () => void;
  /** Always in sight, under the head. */
  notes?: ReactNode;
  children: ReactNode;
}

/** One of many things that the bot does: a line that switches it, and opens to all of its settings. */
export function EntryCard({
  name,
  isNew = false,
  enabled,
  onSwitch,
  open,
  onToggle,
  lead,
  title,
  summary,
  toggleTitle,
  actions,
  removeTitle,
  onRemove,
  notes,
  children,
}: EntryCardProps) {
  const card = useRef<HTMLLIElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when it appears.
  useEffect(() => {
    if (!isNew) return;
    const box = card.current?.querySelector('input');
    box?.focus({ preventScroll: true });
    box?.select();
    card.current?.scrollIntoView({ block: 'nearest' });
  }, []);

  return (
    <li ref={card} className="bot-entry" data-off={!enabled || undefined} data-open={open || undefined}>
      <div className="bot-entry-head">
        <span translate="no">
          <Switch checked={enabled} onChange={onSwitch} ariaLabel={name} />
        </span>
        {lead}
        <button
          type="button"
          className="bot-entry-toggle"
          aria-expanded={open}
          aria-label={title ? undefined : t('Settings of {name}', { name })}
          title={toggleTitle}
          onClick={onToggle}
        >
          <span className="bot-entry-title">{title}</span>
          {summary && <span className="bot-entry-summary">{summary}</span>}
          <ChevronDown className="sd-chevron" size={16} aria-hidden="true" />
        </button>
        {actions}
        {onRemove && (
          <IconButton
            small
            icon={X}
            title={removeTitle && forGood(removeTitle)}
            ariaLabel={t('Remove {name}', { name })}
            onClick={onRemove}
          />
        )}
      </div>
      {notes}
      <Collapse show={open} gap={14}>
        <div className="sd-stack">{children}</div>
      </Collapse>
    </li>
  );
}

interface RemoveButtonProps {
  title: string;
  onRemove: () => void;
}

/** Takes a line out of a list at once. */
export const RemoveButton = ({ title, onRemove }: RemoveButtonProps) => (
  <IconButton small icon={X} title={forGood(title)} ariaLabel={title} onClick={onRemove} />
);

export const toggleText = (open: boolean, closed: string) => (open ? t('Hide settings') : closed);
