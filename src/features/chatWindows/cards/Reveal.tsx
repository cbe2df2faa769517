import type { ReactNode } from 'react';
import { MessageTransition } from '../../../overlay/MessageTransition.tsx';
import { LEAVE_MS } from './activity.ts';

/** Makes room for a card beside the chat, and closes it with the card. */
export const Reveal = ({ isLeaving, children }: { isLeaving: boolean; children: ReactNode }) => (
  <MessageTransition duration={LEAVE_MS} exiting={isLeaving} exitDuration={LEAVE_MS} exitShrink={false}>
    <div className="card-room">{children}</div>
  </MessageTransition>
);
