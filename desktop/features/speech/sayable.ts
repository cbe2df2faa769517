/** What YouTube puts behind a name that others have: "@ann-kd3pw", "@user-lk4ts8uv2x". */
const HANDLE_END = /-(?:[a-z]{2}\d)+[a-z]{1,2}$/i;

/**
 * A name as a voice can say it. TikTok calls viewers "user8273648273648", which takes seven seconds, YouTube "@ann", and
 * some voices say "underscore".
 */
export function sayable(name: string) {
  const words = name.replace(/^\s*@/, '').replace(HANDLE_END, '').replace(/_/g, ' ');
  // Of a number alone, the beginning has to do.
  return (words.replace(/\d{5,}/g, '').trim() || words.slice(0, 4)).replace(/\s+/g, ' ').trim();
}

/** A text that names a viewer, as a template has it. */
export const withSayable = (text: string, name: string) =>
  name ? text.replaceAll(name, () => sayable(name)) : text;
