import { Written } from './written.ts';

const asText = (value: unknown) => (value === null || value === undefined ? '' : String(value));

/**
 * Puts values into a sentence. Viewers choose some of the values and streamers some of the texts: only own members
 * count, and "$&" is text.
 */
export function fill(
  text: unknown,
  values?: Readonly<Record<string, unknown>> | null,
  language = 'en',
): string {
  if (!values) return asText(text);
  return asText(text).replace(/\{(\w+)\}/g, (typed, name: string) => {
    const value = Object.hasOwn(values, name) ? (values[name] ?? typed) : typed;
    return value instanceof Written ? value.in(language) : asText(value);
  });
}
