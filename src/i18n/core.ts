/**
 * Every text is looked up by its exact English wording. What a language lacks shows in English, so no text is
 * ever empty.
 */
import { fill } from '#shared/fill.ts';
import { createListeners } from '#shared/listeners.ts';
import { commaOf } from '#shared/written.ts';
import { DEFAULT_LANGUAGE, matchLanguage } from './languages.ts';

export { msg } from '#shared/msg.ts';
export * from './languages.ts';

export type Text = string | number | null | undefined;
export type Values = Readonly<Record<string, unknown>>;
type When = Date | number | string | null | undefined;

/** A second translation of the same English word: "Tips [carousel]" reads "Tips" in English. */
export const CONTEXT_NOTE = / \[[a-z-]+\]$/;

const asText = (value: unknown) => (value === null || value === undefined ? '' : String(value));

export const englishOf = (text: Text) => asText(text).replace(CONTEXT_NOTE, '');

/** Making a formatter costs far more than using it, and chat lists format on every line. */
function keep<Options, Formatter>(make: (language: string, options?: Options) => Formatter) {
  const kept = new Map<string, Formatter>();
  return (language: string, options?: Options) => {
    const key = language + (options ? JSON.stringify(options) : '');
    const formatter = kept.get(key) ?? make(language, options);
    kept.set(key, formatter);
    return formatter;
  };
}

/** Where "$" alone may be reais, pesos or Taiwan's own dollars. */
const WITH_OWN_DOLLARS = ['pt-BR', 'es', 'zh-TW'];

const numberFormat = keep((language, options?: Intl.NumberFormatOptions) => {
  const isUnclear = WITH_OWN_DOLLARS.includes(language) && options?.currencyDisplay === 'narrowSymbol';
  return new Intl.NumberFormat(language, isUnclear ? { ...options, currencyDisplay: 'symbol' } : options);
});
const dateFormat = keep(
  (language, options?: Intl.DateTimeFormatOptions) => new Intl.DateTimeFormat(language, options),
);
const relativeFormat = keep(language => new Intl.RelativeTimeFormat(language, { numeric: 'auto' }));
const pluralRules = keep(language => new Intl.PluralRules(language));

/** The time in milliseconds, or NaN. Nothing is no date, although JavaScript reads it as 1970. */
const timeOf = (value: When) =>
  value === null || value === undefined || value === '' ? Number.NaN : new Date(value).getTime();

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const STEPS: readonly [below: number, unit: Intl.RelativeTimeFormatUnit, seconds: number][] = [
  [MINUTE, 'second', 1],
  [HOUR, 'minute', MINUTE],
  [DAY, 'hour', HOUR],
  [30 * DAY, 'day', DAY],
  [365 * DAY, 'month', 30 * DAY],
  [Number.POSITIVE_INFINITY, 'year', 365 * DAY],
];

/** One reader: a page in its current language, or the main process, which names the language in each call. */
export function createTranslator() {
  const catalogs = new Map<string, Map<string, unknown>>();
  const listeners = createListeners<[language: string]>();
  let current: string = DEFAULT_LANGUAGE;

  function find(text: Text, language: string) {
    return language === DEFAULT_LANGUAGE ? undefined : catalogs.get(language)?.get(asText(text));
  }

  function t(text: Text, values?: Values | null, language = current): string {
    const found = find(text, language);
    return fill(typeof found === 'string' && found ? found : englishOf(text), values, language);
  }

  /** A counted sentence. Its catalog key is `other`, the English wording for many. */
  function tp(count: number, one: string, other: string, values?: Values | null, language = current): string {
    const found = find(other, language);
    let text: unknown = found;
    if (typeof found === 'object' && found !== null) {
      const forms = found as Partial<Record<string, unknown>>;
      text = forms[pluralRules(language).select(Number(count))] || forms.other;
    }
    if (typeof text !== 'string' || !text) text = englishOf(count === 1 ? one : other);
    return fill(text as string, { count: formatNumber(count, undefined, language), ...values }, language);
  }

  /** Later entries win. */
  function addMessages(language: string, entries: unknown) {
    if (typeof entries !== 'object' || entries === null) return;
    const catalog = catalogs.get(language) ?? new Map<string, unknown>();
    catalogs.set(language, catalog);
    for (const [key, value] of Object.entries(entries)) catalog.set(key, value);
    listeners.tell(current);
  }

  function setLanguage(wanted: string | null | undefined) {
    const next = matchLanguage(wanted) ?? DEFAULT_LANGUAGE;
    if (next === current) return;
    current = next;
    listeners.tell(current);
  }

  function formatNumber(value: unknown, options?: Intl.NumberFormatOptions, language = current): string {
    return typeof value === 'number' && Number.isFinite(value)
      ? numberFormat(language, options).format(value)
      : asText(value);
  }

  const comma = (language = current) => commaOf(language);

  const dateWriter =
    (usual: Intl.DateTimeFormatOptions) =>
    (value: When, options: Intl.DateTimeFormatOptions = usual, language = current): string => {
      const time = timeOf(value);
      return Number.isNaN(time) ? '' : dateFormat(language, options).format(time);
    };

  /** "3 minutes ago", "tomorrow". */
  function formatRelative(value: When, now: When = Date.now(), language = current): string {
    const seconds = Math.round((timeOf(value) - timeOf(now)) / 1000);
    if (Number.isNaN(seconds)) return '';
    const distance = Math.abs(seconds);
    const [, unit, length] = STEPS.find(([below]) => distance < below)!;
    // Rounded without the sign: 90 seconds are 2 minutes, ago or ahead.
    return relativeFormat(language).format(Math.sign(seconds) * Math.round(distance / length), unit);
  }

  return {
    t,
    tp,
    addMessages,
    getLanguage: () => current,
    /** What texts really come out in: English, as long as a language has none. Screen readers choose their voice by it. */
    spoken: (language = current) => (catalogs.has(language) ? language : DEFAULT_LANGUAGE),
    setLanguage,
    onLanguageChange: listeners.subscribe,
    formatNumber,
    comma,
    formatDate: dateWriter({}),
    formatTime: dateWriter({ hour: 'numeric', minute: '2-digit' }),
    formatDateTime: dateWriter({ dateStyle: 'medium', timeStyle: 'short' }),
    formatRelative,
  };
}
export type Translator = ReturnType<typeof createTranslator>;
