import type { HelpMessage } from '../../features/help/messages/types.ts';
import { siteApiRequest, sitePost } from '../../services/siteApi.ts';

/** What the service's own people see of the help chat, on its website. */
export const FILTERS = {
  need: 'Needs an answer',
  helper: 'Automatic',
  waiting: 'Waiting on them',
  solved: 'Solved',
  spam: 'Spam',
  muted: 'Muted',
};
export type Filter = keyof typeof FILTERS;

export interface StaffTicketSummary {
  id: number;
  email: string;
  blocked?: boolean;
  muted?: boolean;
  spam?: boolean;
  spamWhy?: string;
  subject: string;
  unread?: number;
  status: string;
  last?: { auto?: boolean; fromOwner?: boolean; body: string; readAt?: string | number | null } | null;
  topicLabel: string;
  updatedAt: string | number;
}

export interface QuestionList {
  filter: Filter;
  counts: Partial<Record<Filter, number>>;
  threads: StaffTicketSummary[];
}

/** How an automatic answer came about, and what was thought of it. */
export interface AutoAnswerLog {
  kind: string;
  /** The ready-made answer that was used. */
  title?: string;
  costUsd?: number;
  why?: string;
  /** 1 and -1 for what the customer said; 0 for no word. */
  solved?: number;
  /** 1 and -1 for what the team said. */
  rating?: number;
  note?: string;
}

/** A suggested answer. */
export interface Draft {
  hidden?: boolean;
  writing?: boolean;
  revising?: boolean;
  text?: string;
  /** In English, when `text` is in the customer's language. */
  textEn?: string;
  note?: string;
  none?: boolean;
  checked?: string;
}

export interface StaffTicketDetail {
  ticket: {
    id: number;
    subject: string;
    /** As the customer wrote it, when it was translated. */
    subjectOriginal?: string;
    status: string;
    topicLabel: string;
    createdAt: string | number;
    byOwner?: boolean;
  };
  user: { id: number; email: string };
  person: { muted?: boolean; blocked?: boolean; helperOff?: boolean; abuseWhy?: string };
  others: { id: number; subject: string }[];
  messages: HelpMessage[];
  draft?: Draft | null;
  spam?: { why?: string } | null;
  translator?: boolean;
  theirLang?: string;
}

export interface StaffPerson {
  user: { id: number; email: string };
  tickets: StaffTicketSummary[];
  translator?: boolean;
  theirLang?: string;
}

interface SavedAnswer {
  id: number;
  title: string;
  answer: string;
}
type Counts = Record<'answered' | 'handed' | 'person' | 'solvedYes' | 'costUsd', number>;

export interface AutoAnswerSettings {
  on: boolean;
  /** An AI writer is connected. */
  ai: boolean;
  autoSend: boolean;
  today: Counts;
  week: Counts & Record<'ready' | 'written' | 'solvedNo' | 'thumbsDown', number>;
  /** Whom it no longer answers. */
  stopped: { userId: number; email: string; why: string }[];
  suggestions: (SavedAnswer & { count: number })[];
  saved: SavedAnswer[];
}

const PATH = '/api/admin/inbox';
export const staffGet = <Answer>(path: string) => siteApiRequest<Answer>(PATH + path, { method: 'GET' });
export const staffPost = <Answer>(path: string, body: object) => sitePost<Answer>(PATH + path, body);

/** "$0.0042": below a cent, two digits would say nothing. */
export const money = (usd = 0) => `$${usd.toFixed(usd > 0 && usd < 0.01 ? 4 : 2)}`;

/** Questions that a person of the team answers. */
export const handedOver = ({ handed, person }: Pick<Counts, 'handed' | 'person'>) => handed + person;

/** The dashboard's page about a customer. */
export const personPage = (id: number) => `/dashboard/people?id=${id}`;
