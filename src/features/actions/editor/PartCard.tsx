/*
 * Draws the row that triggers and steps share: a head with grip, name and tools, and fields that
 * fold out below. The caller owns the open state, the order and the deletion, and the card only
 * calls back. An obstacle is a small sign in the head while the card is closed and a full notice,
 * with its remedy if there is one, once it is open.
 */
import { ArrowDown, ArrowUp, ChevronDown } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import {
  DeleteButton,
  focusOn,
  Grip,
  IconButton,
  Notice,
  NoticeButton,
  withName,
} from '../../../components/controls/index.ts';
import type { DragCard } from '../../../components/controls/useDragReorder.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { ObstacleSign } from './ObstacleSign.tsx';
import type { Obstacle } from './obstacles.ts';

/** What a list tells each of its cards. */
export interface CardPlace {
  /**
   * Two sets of props: card goes on the list item, handle on the grip.
   */
  drag: DragCard;
  /** The streamer has just added it, and goes on in it. */
  isNew: boolean;
  isFirst: boolean;
  isLast: boolean;
  /**
   * -1 moves the card up, 1 moves it down.
   */
  onMove: (direction: 1 | -1) => void;
  onDelete: () => void;
}

interface PartCardProps extends CardPlace {
  label: string;
  color?: string;
  /**
   * Without a number, neither the head nor the names for screen readers show one.
   */
  number?: number;
  indent?: number;
  isOpen: boolean;
  onToggle: () => void;
  /**
   * Already translated, since the caller knows whether it is a trigger or an event that is moved
   * or deleted.
   */
  words: Record<'up' | 'down' | 'open' | 'close' | 'delete' | 'confirm', string>;
  /** Beside the label while it is closed. */
  brief?: ReactNode;
  obstacle: Obstacle | null;
  children?: ReactNode;
}

/** A trigger or a step: one line that opens. */
export function PartCard({
  drag,
  isNew,
  isFirst,
  isLast,
  onMove,
  onDelete,
  label,
  color,
  number,
  indent = 0,
  isOpen,
  onToggle,
  words,
  brief,
  obstacle,
  children,
}: PartCardProps) {
  const card = useRef<HTMLLIElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once.
  useEffect(() => {
    // Runs after mounting, when the ref is filled. Later changes of isNew don't move the focus,
    // which may be in another card by then.
    if (isNew) focusOn(card.current);
  }, []);
  // Several cards can have the same label, so the number tells their buttons apart for screen
  // readers: 3 and "Stop" give "3. Stop".
  const name = number === undefined ? label : `${number}. ${label}`;
  const tool = (title: string, Icon: typeof ArrowUp, direction: 1 | -1, disabled: boolean) => (
    <IconButton
      small
      icon={Icon}
      title={title}
      ariaLabel={withName(title, name)}
      disabled={disabled}
      onClick={() => onMove(direction)}
    />
  );
  // The attribute data-open is left out while closed, because React would write false as text and
  // the attribute would still be there for a style to match.
  return (
    <li
      ref={card}
      className="part-card"
      style={{ '--indent': indent }}
      data-open={isOpen || undefined}
      {...drag.card}
    >
      <div className="part-head">
        <Grip handle={drag.handle} name={name} />
        <button type="button" className="part-name" aria-expanded={isOpen} onClick={onToggle}>
          <span className="sd-dot" data-tone="accent" style={{ background: color }} />
          {number !== undefined && <span className="part-number">{number}</span>}
          <span>{label}</span>
          {obstacle && !isOpen && <ObstacleSign text={obstacle.text} />}
        </button>
        <span className="part-tools">
          {tool(words.up, ArrowUp, -1, isFirst)}
          {tool(words.down, ArrowDown, 1, isLast)}
          <DeleteButton
            small
            title={words.delete}
            ariaLabel={withName(words.delete, name)}
            confirmTitle={words.confirm}
            onConfirm={onDelete}
          />
          <button
            type="button"
            className="ui-btn-icon ui-btn-sm"
            title={isOpen ? t('Collapse') : t('Expand options')}
            aria-label={withName(isOpen ? words.close : words.open, name)}
            aria-expanded={isOpen}
            onClick={onToggle}
          >
            <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
          </button>
        </span>
      </div>
      {!isOpen && brief && <div className="part-brief">{brief}</div>}
      <Collapse show={isOpen} className="part-fields">
        {obstacle && (
          <Notice
            tone="warning"
            role="note"
            action={obstacle.onMend && <NoticeButton onClick={obstacle.onMend}>{obstacle.mend}</NoticeButton>}
          >
            {obstacle.text}
          </Notice>
        )}
        {children}
      </Collapse>
    </li>
  );
}
