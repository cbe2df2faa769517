export const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;
const ALONE = /^\s*\{\w+\}\s*$/;

/** With its own direction, whatever stands around it. */
export const isolated = (value: string) => value && `\u2068${value}\u2069`;

/** Nobody sees them, and a browser takes them for the first letter. */
const [FROM_LEFT, FROM_RIGHT] = ['\u200e', '\u200f'];

/**
 * A template as viewers read it: the words around names and messages give the line its direction. Browsers go by the first
 * letter, and an Arabic name would turn "{user} raids!" around.
 */
export function inOneDirection(template: string, fill: (asShown: (value: string) => string) => string) {
  const text = fill(value => value);
  if (ALONE.test(template) || !RIGHT_TO_LEFT.test(text)) return text;
  const [letter = ''] = template.replace(/\{\w+\}/g, '').match(/\p{L}/u) ?? [];
  return (RIGHT_TO_LEFT.test(letter) ? FROM_RIGHT : FROM_LEFT) + fill(isolated);
}
