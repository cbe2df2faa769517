/*
 * Reads the keys and dials of a render request whose fields are all taken as unknown. Each value
 * is checked or converted, and texts and lists are cut to a limit, so what comes out has the types
 * that the deck works with.
 */
import type { DeckFlash, DeckKeySettings, DeckRenderRequest } from '#shared/contract/deck.ts';
import { cut, isObject, isText, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';

const MOST_KEYS = 200;
const MOST_DIALS = 16;
/** Pictures are kept by what stands on them. */
const LONGEST = 500;

export type SentRequest = { [Name in keyof DeckRenderRequest]?: unknown };

/** Only what a key can have, each of its own kind. */
export function readKeySettings(sent: unknown): DeckKeySettings {
  const read: DeckKeySettings = {};
  for (const name of ['scene', 'action', 'platform', 'source', 'mic'] as const) {
    const value = own(sent, name);
    if (isText(value) && value) read[name] = cut(value, LONGEST);
  }
  // Slots are whole numbers from 1: 2.7 becomes 2, while 0.5 becomes 0 and is left out, as is NaN.
  const slot = Math.floor(toNumber(own(sent, 'slot')));
  return slot > 0 ? { ...read, slot } : read;
}

const readFlash = (sent: unknown): DeckFlash | null =>
  isObject(sent) ? { ok: sent.ok === true, text: cut(toText(sent.text), LONGEST) } : null;

function readPlace(sent: unknown) {
  // A key without a context of its own goes by its id.
  const id = toText(own(sent, 'id'));
  return { id, context: toText(own(sent, 'context')) || id, flash: readFlash(own(sent, 'flash')) };
}

export const readKeys = ({ keys }: SentRequest) =>
  itemsOf(keys)
    .slice(0, MOST_KEYS)
    .map(key => ({
      ...readPlace(key),
      settings: readKeySettings(own(key, 'settings')),
      confirm: toNumber(own(key, 'confirm')) || 0,
    }));

export const readDials = ({ dials }: SentRequest) => itemsOf(dials).slice(0, MOST_DIALS).map(readPlace);
