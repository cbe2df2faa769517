import type { PlatformId } from '#shared/platforms/ids.ts';
import type { ConnectorCallbacks } from '#shared/records.ts';

/** The platform's entry of the saved connections; what else it holds is the platform's own. */
export interface ConnectionSettings {
  enabled?: boolean;
  /** It is switched on again at once. */
  isRestart?: true;
  [field: string]: unknown;
}

export interface Sender {
  /** The platform's other account that the message answers; empty for the first one. */
  channelId?: string;
  /** Who posts this one message. */
  account?: 'bot' | 'broadcaster';
}

/** What a text for chat may repeat that neither the streamer nor a moderator wrote. */
export interface OthersWords {
  /** The line or event that it answers or is about, with the name of who wrote it. */
  viewer?: Readonly<Record<string, unknown>>;
  /** What else, such as further names and song titles. */
  others?: readonly string[];
}

export interface SendMeta extends Sender {
  /** Whose words it holds: the streamer's filters keep those of others out of the chat. */
  words: 'ours' | OthersWords;
  kind?: string;
  user?: string | null;
  /** All chats that the streamer sends it to. */
  chats?: readonly string[];
  /** It is no matter of the bot, and goes out while that is off. */
  withoutBot?: true;
  /** The streamer has just started it by hand: it goes ahead of all that the bot says. */
  isAhead?: true;
  /** Nobody waits for it: it leaves its turn, and its place, to everything else. */
  yields?: boolean;
  /** While it waits for its turn: nobody wants it any more. */
  isPast?(): boolean;
}

export interface ModArgs {
  userId?: string;
  messageId?: string;
  durationSec?: number;
  reason?: string;
}
type ModStep = (args: ModArgs, prepared: unknown) => Promise<unknown>;

/** The streamer there: signed in, or as they typed the name of their channel. */
export interface OwnAccount {
  /** As chat names who writes. */
  id?: string;
  /** Tells who writes where chat brings no id that the app could know. */
  handle?: string;
  /** As pages show it. */
  name: string | undefined;
  /** What else the streamer may be called there, and their bot. */
  otherNames?: readonly (string | undefined)[];
  /** In lower case, of the accounts that post for the bot where nobody else can have their names. */
  botLogins?: readonly (string | undefined)[];
  /** Of a platform that may have further accounts: the connection that lends this one, if any does. */
  channelId?: string;
}

/** One platform's own code. The hub passes over what an adapter lacks. */
export interface PlatformAdapter {
  id: PlatformId;
  /** Connects or disconnects to match `conn`, and reports the outcome through `onStatus`. */
  apply?(options: { conn: ConnectionSettings } & ConnectorCallbacks): void;
  account?(): OwnAccount;
  /** A usable sign-in or link is held. */
  signedIn?(): boolean;
  /** Where the saved connection has no switch of its own. */
  isOn?(): boolean;
  /** Asks at once how its stream stands, and tells the hub. */
  askStream?(): unknown;
  /** Its chat is read together with how the stream stands. Without either, an open chat means a stream. */
  tellsStream?: true;
  /** Where each stream has a chat of its own: the one that is open now, empty while none is. */
  openChat?(sender: Sender): string | undefined;
  /** Empty when a message may go out now, else the sentence to show. */
  sendBlocked?(sender: Sender): string;
  /** Fails when it can't post: it never ends quietly without having posted. */
  sendChat?(text: string, sender: Sender): Promise<unknown>;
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
