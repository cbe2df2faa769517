import type { PlatformId } from '../platforms/ids.ts';

/** Platforms whose sign-in can come from the streamer's Sendaro account. */
export type AccountPlatform = 'twitch' | 'kick' | 'youtube';

/** One channel that the streamer signed in to through the account. */
export interface AccountConnectionRow {
  id: string;
  /** The service may know platforms that this version doesn't. */
  platform: PlatformId | (string & {});
  label: string;
  name: string;
  login: string;
  /** The platform ended the sign-in: it needs to be made anew. */
  lost: boolean;
  /** The streamer lets the app use it. */
  appAllowed: boolean;
  /** It is the platform's first account on this PC. */
  usedHere: boolean;
  on: boolean;
  /** Its chat and alerts are read here right now. */
  running: boolean;
  /** Why it can't be used, in plain words; else empty. */
  error: string;
}

/** A platform's sign-in on this PC. */
export interface SignInHere {
  from: 'account' | 'pc' | '';
  connId: string;
  name: string;
  /** The account holds this channel. */
  inAccount: boolean;
  /** The account's channel that takes over once the stream ends; else empty. */
  afterStream: string;
  /** The streamer disconnected it: none of the account's connections is taken by itself. */
  off: boolean;
  error: string;
}

export interface AccountConnectionsView {
  /** To the account. */
  signedIn: boolean;
  /** The account's list is in force. */
  active: boolean;
  read: boolean;
  /** The service keeps no such list yet. */
  older: boolean;
  /** Why the list couldn't be read last time; else empty. */
  problem: string;
  connections: AccountConnectionRow[];
  here: Record<AccountPlatform, SignInHere>;
  live: boolean;
  /** A sign-in in the streamer's browser, and the code that its page shows. */
  signingIn: { platform: AccountPlatform; code: string } | null;
  lastSignIn: {
    platform: AccountPlatform;
    state: 'done' | 'failed';
    name: string;
    error: string;
    at: number;
  } | null;
}

export interface SignInProgress {
  /** "waiting" and "pending" go on, "done" went well, and anything else failed. */
  state: string;
  name: string;
  connected: boolean;
  error: string;
}

type WholeView = { ok: true } & AccountConnectionsView;
interface WithView {
  ok: true;
  view: AccountConnectionsView;
}

export interface AccountConnectionRoutes {
  /** `fresh` asks the service first. */
  'GET /api/account-connections': { query: { fresh?: string }; answer: WholeView };
  /** Opens the service's sign-in in the streamer's browser. */
  'POST /api/account-connections/:platform/start': { answer: WithView & { id: string; code: string } };
  'POST /api/account-connections/cancel': { answer: WithView };
  'GET /api/account-connections/:platform/progress/:id': { answer: WithView & { progress: SignInProgress } };
  'POST /api/account-connections/:platform/cancel/:id': { answer: { ok: true } };
  /** The platform's sign-in, where the account lends it: it goes from the account too. */
  'POST /api/account-connections/disconnect/:platform': { answer: WithView };
  'POST /api/account-connections/use/:id': { answer: WholeView };
  'POST /api/account-connections/enabled/:id': { body: { on?: boolean }; answer: WholeView };
  /** From the account, and so from every PC. */
  'POST /api/account-connections/remove/:id': { answer: WholeView };
}

export interface AccountConnectionFrames {
  accountConnections: { accountConnections: AccountConnectionsView };
}
