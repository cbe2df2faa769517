/** One message of the conversation about a report. */
interface BugMessage {
  id: number;
  /** Written by Sendaro's maker. */
  fromOwner: boolean;
  body: string;
  at: string | number;
}

/** One report sent from this PC. */
export interface BugReportView {
  id: number;
  at: number;
  tried: string;
  message: string;
  /** "open" when sent; then what the service says: "fixed", "closed" … */
  status: string;
  /** Where the fix arrives: "app" with the next update, "site" already. */
  fixIn: string;
  note: string;
  /** 0 until it is fixed. */
  fixedAt: number;
  messages: BugMessage[];
  /** "them" while the maker waits for the streamer's answer. */
  waiting: string;
}

/** How the service calls a picture that it has stored: a report names it by its id. */
export type BugPicture = string | { id: string | number };

export interface BugReportRoutes {
  'GET /api/bug-report': {
    answer: { ok: true; signedIn: boolean; email: string; reports: BugReportView[] };
  };
  /** The body is the raw picture. */
  'POST /api/bug-report/files': { query: { name?: string }; answer: { ok: true; file: BugPicture } };
  /** Answers a PNG picture of the app's window. */
  'GET /api/bug-report/screenshot': { answer: never };
  'POST /api/bug-report': {
    body: {
      tried?: string;
      message: string;
      email?: string;
      /** As the uploads answered them. */
      files?: string[];
      includeLog?: boolean;
      /** The page where the report was started. */
      where?: string;
    };
    answer: { ok: true; id: number; signedIn: boolean };
  };
  'POST /api/bug-report/reply': {
    body: { id: number; body: string };
    answer: { ok: true; reports: BugReportView[] };
  };
}
