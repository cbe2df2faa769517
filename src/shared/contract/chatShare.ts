/** Why guests see nothing new. Only a new link helps against the first one. */
export type ChatShareReason = 'key_rejected' | 'refused' | 'no_answer' | 'offline';

export interface ChatShareStatus {
  enabled: boolean;
  /** Where guests read along; null before the first link. */
  url: string | null;
  connected: boolean;
  /** In English, for the log. */
  error: string;
  reason: ChatShareReason | null;
  /** Since the connection went down; 0 while there is one. */
  downMs: number;
}

export interface ChatShareRoutes {
  'GET /api/chatshare/info': { answer: ChatShareStatus };
  /** Every earlier link stops working. */
  'POST /api/chatshare/regenerate': { answer: { ok: true; url: string | null } };
}
