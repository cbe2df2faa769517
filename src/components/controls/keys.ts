/** Ctrl and a letter, or Cmd on a Mac. A Russian or Greek keyboard writes a letter of its own with the same key. */
export const isCommandKey = (
  {
    key,
    code,
    ctrlKey,
    metaKey,
    altKey,
  }: Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey'>,
  letter: string,
) =>
  (key.toLowerCase() === letter || (code === `Key${letter.toUpperCase()}` && !/^[a-z]$/i.test(key))) &&
  (ctrlKey || metaKey) &&
  !altKey;
