import type { PlatformId } from '#shared/platforms/ids.ts';
import type { ConnectorCallbacks } from '#shared/records.ts';

/** The platform's entry of the saved connections; what else it holds is the platform's own. */
export interface ConnectionSettings {
  enabled?: boolean;
  /** It is switched on again at once. */
  isRestart?: true;
  [field: string]: unknown;
}

export interface SendMeta {
  /** The platform's other account that the message answers; empty for the first one. */
  channelId?: string;
  /** Who posts this one message. */
  account?: 'bot' | 'broadcaster';
  kind?: string;
  user?: string | null;
  /** The viewer's line or event that it answers, and may repeat words of. */
  answers?: Readonly<Record<string, unknown>>;
  /** What else in it neither the streamer nor a moderator wrote, such as names and song titles. */
  others?: readonly string[];
  /** It is no matter of the bot, and goes out while that is off. */
  withoutBot?: true;
}

export interface ModArgs {
  userId?: string;
  messageId?: string;
  durationSec?: number;
  reason?: string;
}
type ModStep = (args: ModArgs, prepared: unknown) => Promise<unknown>;

/** One platform's own code. The hub passes over what an adapter lacks. */
export interface PlatformAdapter {
  id: PlatformId;
  /** Connects or disconnects to match `conn`, and reports the outcome through `onStatus`. */
  apply?(options: { conn: ConnectionSettings } & ConnectorCallbacks): void;
  /** Where the settings hold no sign-in of it. */
  signedIn?(): boolean;
  /** Empty when a message may go out now, else the sentence to show. */
  sendBlocked?(meta: SendMeta): string;
  /** Fails when it can't post: it never ends quietly without having posted. */
  sendChat?(text: string, meta: SendMeta): Promise<unknown>;
  /** A missing step means that the platform gives apps no way to do it. */
  mod?: {
    /** Signed in, with a live chat to act in? Answers what the steps need. */
    prepare(
      action: 'delete' | 'timeout' | 'ban' | 'unban',
      options: { channelId?: string },
    ): Promise<unknown>;
    deleteMessage?: ModStep;
    timeout?: ModStep;
    ban?: ModStep;
    unban?: ModStep;
  };
}
