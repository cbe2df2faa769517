import type { Settings } from '#shared/settings/index.ts';

export const MENTIONS = /@[\p{L}\p{M}\p{N}_.-]+/gu;

/** Of every script that has them. Nobody chose the capitals of whoever is mentioned. */
export function capitalsIn(text: string) {
  const said = text.replace(MENTIONS, '');
  return {
    capitals: said.match(/\p{Uppercase}/gu)?.length ?? 0,
    letters: said.match(/[\p{Uppercase}\p{Lowercase}]/gu)?.length ?? 0,
  };
}

/**
 * "OMEGALUL OMEGALUL" is no longer than its word: browser extensions make pictures of names that no platform knows.
 * Letters that stand apart are no words.
 */
const eachWordOnce = (text: string) => {
  const words = text.split(/\s+/);
  const isLetter = ({ length }: string) => length === 1;
  return [...new Set(words.filter(word => !isLetter(word))), ...words.filter(isLetter)].join(' ');
};

/** Lines with fewer letters than `minLength` may be all in capitals. */
export function isShouting(
  text: string,
  { minLength, percent }: Settings['sendaroBot']['autoMod']['blockCaps'],
) {
  const { capitals, letters } = capitalsIn(eachWordOnce(text));
  return letters >= minLength && capitals * 100 >= letters * percent;
}
