import { siteApiRequest } from '../../services/siteApi.ts';
import type { HelpMessage } from './messages/types.ts';

export interface TicketSummary {
  id: number;
  subject: string;
  status: string;
  /** Messages that the streamer hasn't seen. */
  unread?: number;
  updatedAt: string | number;
  last?: HelpMessage | null;
}

/** The streamer's questions to the Sendaro team. */
export interface InboxAnswer {
  tickets: TicketSummary[];
  open: number;
  maxOpen: number;
  /** The streamer may not write. */
  blocked: boolean;
  name: string;
}

export interface TicketThread {
  ticket: {
    id: number;
    subject: string;
    status: string;
    /** A person has taken it over from the automatic helper. */
    handed?: boolean;
    helperWriting?: boolean;
  };
  /** Oldest first. */
  messages: HelpMessage[];
  name: string;
}

export const readInbox = <Answer>(path: string) =>
  siteApiRequest<Answer>(`/api/inbox${path}`, { method: 'GET' });
