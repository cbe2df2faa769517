import { type Shape, siteApiRequest, sitePost } from '../../services/siteApi.ts';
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

const TICKET = { subject: '', status: '' };
const THREAD: Shape = { ticket: TICKET, messages: [{ body: '' }] };

export const readTickets = () =>
  siteApiRequest<InboxAnswer>('/api/inbox', { method: 'GET', shape: { tickets: [TICKET] } });
export const readThread = (path: string) =>
  siteApiRequest<TicketThread>(`/api/inbox${path}`, { method: 'GET', shape: THREAD });
/** Answers the thread as it is then. */
export const changeThread = (path: string, body: object) =>
  sitePost<TicketThread>(`/api/inbox${path}`, body, THREAD);
