import type { Failure } from './types.ts';

/** The app's sign-in to the streamer's Sendaro account. */
export interface CloudStatus {
  /** Where the account is. It and the e-mail stay when the streamer signs out. */
  url: string;
  email: string;
  signedIn: boolean;
  /** The address to suggest. */
  defaultUrl: string;
}

/** Which relay sends the stream. */
type Where = 'cloud' | 'pc';
type Outcome<More> = ({ ok: true } & More) | Failure;

/** The settings of one PC on one day. */
export interface AccountBackup {
  id: string;
  createdAt: string;
  /** Empty where it isn't known. */
  pcName: string;
}

/** The public page that lists the bot's commands. */
export interface CommandsPageStatus {
  enabled: boolean;
  signedIn: boolean;
  /** Empty until the account has answered. */
  url: string;
  /** The page's name in the account. */
  name: string;
  emailVerified: boolean;
  /** The account has told what it has. */
  known: boolean;
  /** Of the last send; 0 for none since the start. */
  lastAt: number;
  /** Why the last send failed, as the account words it; else empty. */
  error: string;
  /** A send waits, or is tried again. */
  pending: boolean;
}

export interface CloudFrames {
  /** The app was signed in to the account or out of it, on this PC or on the website. */
  accountSignIn: { signedIn: boolean };
  commandsPage: { status: CommandsPageStatus };
}

export interface CloudRoutes {
  /** `ask` asks the account first. */
  'GET /api/commands-page/status': { query: { ask?: string }; answer: { ok: true } & CommandsPageStatus };
  'POST /api/commands-page/send': { answer: { ok: true } & CommandsPageStatus };
  'GET /api/relay/cloud': { answer: { ok: true; cloud: CloudStatus } };
  'POST /api/relay/cloud/signin': {
    body: { url: string; email: string; password: string };
    answer: Outcome<{ cloud: CloudStatus; where: Where }>;
  };
  /** Opens the page on which the streamer allows the app. It shows the same code. */
  'POST /api/relay/cloud/link/start': {
    body: { url: string };
    answer: Outcome<{
      code: string;
      url: string;
      /** The browser comes back to this PC by itself. */
      oneClick: boolean;
    }>;
  };
  'POST /api/relay/cloud/link/poll': {
    answer: Outcome<
      { where: Where } & (
        | { done: true; cloud: CloudStatus }
        /** `retrying`: the service didn't answer just now. */
        | { done?: false; pending: true; code: string; retrying?: true }
      )
    >;
  };
  'POST /api/relay/cloud/link/cancel': { answer: { ok: true } };
  /** Where the service sends the browser back: a page. */
  'GET /api/relay/cloud/link/done': { query: { grant?: string } };
  /** `same`: the account had these settings already. */
  'POST /api/relay/cloud/backup': { answer: Outcome<{ id: string; same: boolean }> };
  'GET /api/relay/cloud/backups': { answer: Outcome<{ signedIn: boolean; backups: AccountBackup[] }> };
  'GET /api/relay/cloud/backups/:id': { answer: Outcome<{ backup: object }> };
  'POST /api/relay/cloud/signout': { answer: { ok: true; cloud: CloudStatus } };
}
