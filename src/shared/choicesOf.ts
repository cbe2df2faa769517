/** "Yes | No". A Japanese keyboard types "｜". */
export const choicesOf = (text: string): string[] =>
  text
    .split(/[|｜]/)
    .map(choice => choice.trim())
    .filter(Boolean);
