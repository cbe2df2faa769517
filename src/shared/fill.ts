const asText = (value: unknown) => (value === null || value === undefined ? '' : String(value));

/**
 * Puts values into a sentence. Viewers choose some of the values and streamers some of the texts: only own members
 * count, and "$&" is text.
 */
export function fill(text: unknown, values?: Readonly<Record<string, unknown>> | null): string {
  if (!values) return asText(text);
  return asText(text).replace(/\{(\w+)\}/g, (typed, name: string) =>
    Object.hasOwn(values, name) ? asText(values[name] ?? typed) : typed,
  );
}
