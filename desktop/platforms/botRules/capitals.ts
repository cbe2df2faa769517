import type { Settings } from '#shared/settings/index.ts';

/** Of every script that has them. */
export const capitalsIn = (text: string) => ({
  capitals: text.match(/\p{Uppercase}/gu)?.length ?? 0,
  letters: text.match(/[\p{Uppercase}\p{Lowercase}]/gu)?.length ?? 0,
});

/** Lines with fewer letters than `minLength` may be all in capitals. */
export function isShouting(
  text: string,
  { minLength, percent }: Settings['sendaroBot']['autoMod']['blockCaps'],
) {
  const { capitals, letters } = capitalsIn(text);
  return letters >= minLength && capitals * 100 >= letters * percent;
}
