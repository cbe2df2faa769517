import type { DeckKeySettings, DeckPressAnswer } from '#shared/contract/deck.ts';
import type { DeckState } from '../../catalog/index.ts';

export interface Pressed {
  /** What the key had on it: a press does what that promised, whatever has changed since. */
  shown: DeckState;
  now: DeckState;
  settings: DeckKeySettings;
  /** The second press of a key that asks for two. */
  confirmed: boolean;
}

export type Press = (pressed: Pressed) => DeckPressAnswer | Promise<DeckPressAnswer>;

/** Without a text, the key's next picture says it all. */
export const done = (text?: string): DeckPressAnswer => ({ ok: true, ...(text && { text }) });
export const refused = (text: string): DeckPressAnswer => ({ ok: false, text });
export const ASK_AGAIN: DeckPressAnswer = { confirm: true };
