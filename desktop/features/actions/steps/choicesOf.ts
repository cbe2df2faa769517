/** "Yes | No" */
export const choicesOf = (text: string): string[] =>
  text
    .split('|')
    .map(choice => choice.trim())
    .filter(Boolean);
