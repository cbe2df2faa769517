const JOINER = '\u200d';
const PLAIN_LOOK = /\ufe0f/g;

/** A picture of one emoji, the way platforms send their emotes. Its parts, such as a skin tone, belong to its name. */
export function emojiPicture(emoji: string) {
  const parts = emoji.includes(JOINER) ? emoji : emoji.replace(PLAIN_LOOK, '');
  const name = Array.from(parts, part => part.codePointAt(0)!.toString(16)).join('-');
  return `https://cdn.jsdelivr.net/gh/jdecked/twemoji@17.0.3/assets/72x72/${name}.png`;
}
