/** How the report counts and lists in its English sentences. */

const some = (count: number, unit: string) => `${count} ${unit}${count === 1 ? '' : 's'}`;

export function duration(ms: number) {
  const seconds = Math.round(ms / 1000);
  if (seconds < 60) return some(seconds, 'second');
  const minutes = Math.round(seconds / 60);
  return minutes < 60 ? some(minutes, 'minute') : some(Math.round(minutes / 6) / 10, 'hour');
}

export const times = (count: number) => ['', 'once', 'twice'][count] || `${count} times`;

export const listed = (words: readonly string[]) =>
  words.length > 1 ? `${words.slice(0, -1).join(', ')} and ${words.at(-1)}` : (words[0] ?? '');
