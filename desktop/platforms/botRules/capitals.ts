/** Of every script that has them. */
export const capitalsIn = (text: string) => ({
  capitals: text.match(/\p{Uppercase}/gu)?.length ?? 0,
  letters: text.match(/[\p{Uppercase}\p{Lowercase}]/gu)?.length ?? 0,
});
