/**
 * Marks a sentence that a table holds before any language is set. The table keeps the English text, and whoever
 * shows it passes it through `t`, so that it follows the reader's language.
 */
export const msg = <Text extends string>(text: Text): Text => text;

/** Marks a sentence that stays as it is in every language: a sample, or the words of a viewer. */
export const verbatim = (text: string) => text;
