/** What every page tells and asks the server, whatever it shows. */

/** The build that runs, in `GET /api/config` and in the `hello` frame. */
export interface AppInfo {
  version: string;
  packaged: boolean;
  /** The practice copy. */
  sandbox: boolean;
}

export interface CrashReport {
  kind: 'reactErrorBoundary' | 'areaCrash' | 'windowError' | 'unhandledRejection';
  message: string;
  stack?: string | null;
  componentStack?: string | null;
  source?: string;
  extra?: object;
  url?: string | null;
  userAgent?: string | null;
}

export interface UsageEvent {
  at: number;
  kind: 'view' | 'click' | 'setup' | 'setting';
  /** The key of the page that it happened on. */
  path: string;
  label: string;
  /** How long a viewed page was really seen. */
  ms?: number;
  detail?: string;
}

export interface PageRoutes {
  'GET /api/language': { answer: { app: string; overlay: string } };
  /** Sent by beacon while a page may be closing; answers 204. */
  'POST /api/log/crash': { body: CrashReport };
  'POST /api/usage/events': { body: { events: UsageEvent[] } };
}
