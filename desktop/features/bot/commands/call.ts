import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Settings } from '#shared/settings/index.ts';
import { viewerOf } from '../../../platforms/index.ts';

type BuiltInCommands = Settings['sendaroBot']['commands'];
export type BuiltInName = keyof BuiltInCommands;

export interface Viewer {
  /** As `viewerOf` names them. */
  id: string;
  /** As the bot says it. */
  name: string;
}

/** One use of a built-in command, which is allowed and not on cooldown. */
export interface Call {
  message: ShownMessage;
  /** What stands behind the command, and its words. */
  argument: string;
  words: readonly string[];
  /** The caller's display name. */
  user: string;
  /** The command as viewers type it: the streamer may have renamed it. */
  called: string;
  /** Its settings. */
  command: Omit<BuiltInCommands['uptime'], 'platforms'>;
  /** What the points are called, and so many of them. */
  currency: string;
  sum(amount: number): string;
  isMod: boolean;
  /** Whose points it may spend. */
  spender: Viewer | null;
  /** What a caller without a `spender` is told. */
  cantSpend: string;
  /**
   * The viewer of this platform whom words name, without their "@"; null without words. Fails for those that are nobody's
   * name: the bot would say them for its caller.
   */
  viewer(words: string): Viewer | null;
}

/** What a viewer gave for a reply. */
export interface Price {
  /** As `viewerOf` names them. */
  viewer: string;
  amount: number;
}

export interface Answer {
  text: string;
  price?: Price;
  /** Names in it that the caller didn't type: the bot would say them for their viewers. */
  others?: readonly string[];
  /** Nothing was done, since it was asked for wrongly: the right try may follow at once. */
  isRefusal?: boolean;
  /** It holds for whoever asks next, too. */
  isForAll?: boolean;
}
export const refusal = (text: string): Answer => ({ text, isRefusal: true });
export const switchedOff = (text: string): Answer => ({ text, isForAll: true });

/** Fails for whoever asks next, too. */
export class FailsForAll extends Error {}

/**
 * A text is posted as it stands; a `value` is worded by the command's own template, whose viewer is the one whom it is
 * `about`, or else the caller. What fails is told in chat.
 */
type Said = string | { value: string; about?: Viewer | null } | Answer;
export type Handler = (call: Call) => Said | Promise<Said>;

/** The viewer whom the command names, else its caller. */
export const targetOf = ({ argument, message, user, viewer }: Call): Viewer =>
  viewer(argument) ?? { id: viewerOf(message), name: String(message.userName || user) };
