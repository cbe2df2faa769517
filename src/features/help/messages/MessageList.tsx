/*
 * Draws a conversation as a scrolling log. groupMessages turns the flat list into rows that know
 * their side, their day and whether they join the row before, and each row becomes a
 * MessageBubble, with a day line ahead of it where a new day starts. Two refs steer the scrolling:
 * one remembers whether the reader was near the end, the other how many messages were drawn last.
 * A change in that number jumps to the end; other growth follows only a reader who was already
 * there.
 */
import './messages.css';
import { Fragment, type ReactNode, useLayoutEffect, useRef } from 'react';
import { t } from '../../../i18n/index.ts';
import { groupMessages } from './groups.ts';
import { MessageBubble } from './MessageBubble.tsx';
import { dayLabel } from './times.ts';
import type { HelpMessage } from './types.ts';

/** So near to its end, a list stays there when something in it grows. */
const NEAR_END = 80;

interface MessageListProps {
  messages: readonly HelpMessage[];
  /** The reader is the Sendaro team. */
  ownerSide?: boolean;
  otherName: string;
  /** The streamer's look, for whom the whole team is one. */
  team?: boolean;
  before?: ReactNode;
  after?: ReactNode;
  logOf?: (message: HelpMessage) => ReactNode;
}

export function MessageList({
  messages,
  ownerSide = false,
  otherName,
  team = false,
  before,
  after,
  logOf,
}: MessageListProps) {
  const list = useRef<HTMLDivElement>(null);
  const isAtEnd = useRef(true);
  const toEnd = () => list.current?.scrollTo({ top: list.current.scrollHeight });

  // Measured while scrolling, not after growth, when a tall new image would make a reader at the
  // end look far from it. With a height of 1000 and 400 visible, a scrollTop of 530 leaves 70 and
  // counts as the end; 520 leaves 80 and doesn't.
  function noteScroll() {
    const { scrollHeight = 0, scrollTop = 0, clientHeight = 0 } = list.current ?? {};
    isAtEnd.current = scrollHeight - scrollTop - clientHeight < NEAR_END;
  }
  // Also runs when media inside finishes loading. Those events don't bubble, so the list listens
  // in the capture phase.
  function grown() {
    if (isAtEnd.current) toEnd();
  }

  // No list has this length, so the first run scrolls to the end.
  const count = useRef(-1);
  // Has no dependency list on purpose: a bubble or the content after it can grow while the number
  // of messages stays the same. As a layout effect it scrolls before the browser paints.
  useLayoutEffect(() => {
    if (count.current === messages.length) return grown();
    count.current = messages.length;
    toEnd();
  });

  return (
    <div
      ref={list}
      className="help-messages"
      role="log"
      aria-live="polite"
      aria-label={t('Messages')}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, and holds nothing else to stop at.
      tabIndex={0}
      onScroll={noteScroll}
      onLoadCapture={grown}
      onLoadedMetadataCapture={grown}
    >
      {before}
      {groupMessages(messages, { ownerSide, team }).map(row => {
        const { message, side, startsDay, joins, last, isReaderLast } = row;
        return (
          <Fragment key={message.id}>
            {startsDay && (
              // biome-ignore lint/a11y/useSemanticElements: a rule couldn't hold the day.
              <div role="separator" className="help-day" aria-label={dayLabel(message.createdAt)}>
                {dayLabel(message.createdAt)}
              </div>
            )}
            <div className="help-row" data-joins={joins || undefined}>
              <MessageBubble
                message={message}
                otherName={otherName}
                team={team}
                last={last}
                mine={side === 'me' || (side === 'auto' && message.fromOwner === ownerSide)}
                receipt={isReaderLast}
                log={logOf?.(message)}
              />
            </div>
          </Fragment>
        );
      })}
      {after}
    </div>
  );
}
