/** One after the other, without those that aren't said. Behind "。" stands no blank: the sign has its own. */
export const sentences = (said: readonly unknown[]): string =>
  said
    .filter(Boolean)
    .join(' ')
    .replace(/(?<=[。！？]) /g, '');
