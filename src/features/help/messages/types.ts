export interface HelpFile {
  id: string;
  name: string;
  /** As computers name it: "image/png". */
  type: string;
  bytes: number;
  /** A path of the service's API. */
  url: string;
}

export interface HelpMessage {
  id: string | number;
  /** In light markup; empty where only files were sent. */
  body: string;
  createdAt: string | number;
  /** Written by the Sendaro team, or by its automatic helper. */
  fromOwner: boolean;
  /** Nobody typed it. */
  auto?: boolean;
  /** The kind of an automatic answer. */
  helper?: string | null;
  files?: readonly HelpFile[];
  /** When the other side saw it. */
  readAt?: string | number | null;
  /** What was written in another language, in English; only both together count. */
  bodyEn?: string | null;
  lang?: string | null;
  /** What only the team sees of an automatic answer. */
  helperLog?: unknown;
}

const ANSWERS = new Set(['ready', 'sort', 'full']);

export const isHelperAnswer = ({ fromOwner, helper }: HelpMessage) => fromOwner && ANSWERS.has(helper ?? '');
