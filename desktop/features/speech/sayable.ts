/**
 * A name as a voice can say it. TikTok calls viewers "user8273648273648", which takes seven seconds, YouTube "@ann", and
 * some voices say "underscore".
 */
export function sayable(name: string) {
  const words = name.replace(/^\s*@/, '').replace(/_/g, ' ');
  // Of a number alone, the beginning has to do.
  return (words.replace(/\d{5,}/g, '').trim() || words.slice(0, 4)).replace(/\s+/g, ' ').trim();
}

/** A text that names a viewer, as a template has it. */
export const withSayable = (text: string, name: string) =>
  name ? text.replaceAll(name, sayable(name)) : text;
