import { englishOf, type Translator } from './core.ts';

const VALUE = /\{\w+\}/;

/** Whether a text is this sentence, whatever values it was filled with. One that is nothing but values fits nothing. */
function fits(sentence: string, shown: string) {
  if (!VALUE.test(sentence)) return sentence.toLowerCase() === shown.toLowerCase();
  const parts = sentence.split(VALUE).map(part => part.replace(/[^\p{L}\p{N}\s]/gu, '\\$&'));
  return /\p{L}/u.test(parts.join('')) && new RegExp(`^${parts.join('.+')}$`, 'i').test(shown);
}

/**
 * Tells what the app says from what somebody typed: buttons and lists show both. All that passes `t` counts as the
 * app's own, so what was typed may stand among its values only.
 */
export function createOwnWords({ t }: Pick<Translator, 't'>) {
  const plain = new Set<string>();
  const filled = new Set<string>();

  const say: Translator['t'] = (text, ...how) => {
    const sentence = String(text);
    (sentence.includes('{') ? filled : plain).add(sentence);
    return t(text, ...how);
  };

  return {
    t: say,
    /** The English wording of a text on this page, without the values in it; nothing for what isn't the app's own. */
    ownWords(shown: string): string | undefined {
      const found = [...plain, ...filled].find(sentence => fits(t(sentence), shown));
      return found && englishOf(found);
    },
  };
}
