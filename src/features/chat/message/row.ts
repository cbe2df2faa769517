import type { ReactNode } from 'react';
import type { ChatLine } from '#shared/records.ts';
import type { ChatLook } from '../../../overlay/look.ts';
import type { Emote } from './prepare.ts';

/** How one row stands among the others. */
export interface RowFlags {
  /** Continues the row above: same viewer, shortly after. */
  isGrouped: boolean;
  isNextGrouped: boolean;
  /** Drawn for the first time, so it makes an entrance. */
  isFresh: boolean;
}

/** What every look gets to draw one row. */
export interface RowParts extends RowFlags {
  message: ChatLine;
  settings: ChatLook;
  /** Of the text, where fonts depend on it. */
  lang: string | undefined;
  body: ReactNode;
  /** In place of the body. */
  emotes: readonly Emote[] | null;
}
