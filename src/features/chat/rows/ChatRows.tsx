/*
 * Draws the chat's rows, each wrapped in a transition that brings it in and takes it out. A render
 * first reduces the settings to the look, then asks the rush watch whether messages come too fast
 * to animate. Events and messages go to different views but share the look and the transition. The
 * list element carries the ref from `useRise`, which moves the whole list up when rows enter.
 */
import './rows.css';
import { useState } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import { isEvent } from '../../../live/chat/list.ts';
import type { ChatRow } from '../../../live/index.tsx';
import { type ChatLook, createLookPicker } from '../../../overlay/look.ts';
import { MessageTransition } from '../../../overlay/MessageTransition.tsx';
import { easingCurve } from '../../../overlay/motion.ts';
import { AVATAR_GAP, chatStyleOf } from '../chatStyles/styles.ts';
import { ChatMessageView } from '../message/ChatMessageView.tsx';
import { EventRow } from '../pills/EventRow.tsx';
import { paidWords } from '../pills/pillWords.ts';
import { createRushWatch } from './rush.ts';
import { useRise } from './useRise.ts';

/**
 * As long as the rise in `useRise`, so a row's entrance and the list's movement take the same
 * time.
 */
const ENTER_MS = 360;
/** While the chat is cleared, between one row and the next older one. */
const CLEAR_STEP_MS = 30;

/**
 * The newest row has no newer ones and waits 0 ms; a row with three newer ones waits 90 ms.
 */
const waitFor = (newerRows: number) => ({ '--wait': `${newerRows * CLEAR_STEP_MS}ms` });

/** Events stand under the texts, beside the column of pictures. */
function eventIndent({ showLeftIcon, iconSize, iconGap, fontSize, ...look }: ChatLook) {
  // Without a row design, an icon of 36 and a gap of 10 indent events by 46. With one, only an
  // avatar whose grouped rows keep a gap causes an indent, measured in font sizes.
  const { row } = chatStyleOf(look);
  if (!showLeftIcon) return 0;
  if (!row) return iconSize + iconGap;
  return row.avatar?.whenGrouped === 'gap' ? fontSize * (row.avatar.size + AVATAR_GAP) : 0;
}

interface ChatRowsProps {
  rows: readonly ChatRow[];
  settings: Settings;
  /** The chat was cleared: its rows fade out, the newest first. */
  isClearing: boolean;
}

/** The chat as viewers see it. */
export function ChatRows({ rows, settings, isClearing }: ChatRowsProps) {
  // React calls the function once as an initializer, so the picker and what it remembers last as
  // long as the component. The rush watch below is kept in the same way.
  const [pickLook] = useState(createLookPicker);
  const [isRushing] = useState(createRushWatch);
  // Every save of any setting comes here. Only a change of the look may draw the rows again.
  const look = pickLook(settings);
  const { animateMessages, appearEasing, exitAnimateDuration, exitAnimateShrink, messageSpacing } = look;
  // The watch counts only fresh rows with a higher id than before, so drawing the same rows again
  // doesn't add to the rush.
  const isRush = isRushing(rows, performance.now());
  const { id, row } = chatStyleOf(look);
  const classes = ['chat-rows', `cs-leave-${id}`, row?.hasExit && 'own-exit', isClearing && 'clearing'];
  // In a rush, rows that are on their way out are dropped at once, and new ones come without
  // animation.
  const shown = isRush ? rows.filter(({ message }) => !message.exiting) : rows;
  const indent = eventIndent(look);
  const list = useRise();
  return (
    <div
      ref={list}
      className={classes.filter(Boolean).join(' ')}
      style={{ '--ease': easingCurve(appearEasing) }}
    >
      {shown.map(({ message, isGrouped, isNextGrouped, isFresh }, index) => (
        <MessageTransition
          key={message.id}
          enabled={animateMessages && isFresh && !isRush}
          duration={ENTER_MS}
          exiting={message.exiting}
          exitDuration={exitAnimateDuration}
          exitShrink={exitAnimateShrink}
          hasRoom
          gap={isEvent(message) && !paidWords(message) ? messageSpacing : 0}
          style={isClearing ? waitFor(shown.length - 1 - index) : undefined}
        >
          {isEvent(message) ? (
            <EventRow alert={message} settings={look} indent={indent} isFresh={isFresh && !isRush} />
          ) : (
            <ChatMessageView
              message={message}
              settings={look}
              isGrouped={isGrouped}
              isNextGrouped={isNextGrouped}
              isFresh={isFresh && !isRush}
            />
          )}
        </MessageTransition>
      ))}
    </div>
  );
}
