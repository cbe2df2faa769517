/** A picture of one emoji, the way platforms send their emotes. */
export const emojiPicture = (emoji: string) =>
  `https://cdn.jsdelivr.net/gh/jdecked/twemoji@15.1.0/assets/72x72/${emoji.codePointAt(0)?.toString(16)}.png`;
