// The translations on disk: `src/i18n/locales/<language>/<part>[.<slice>].json`.
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DEFAULT_LANGUAGE, LANGUAGE_CODES } from '../../src/i18n/languages.ts';
import type { Value } from './faults.ts';
import type { Place } from './places.ts';

const LOCALES = join(import.meta.dirname, '..', '..', 'src', 'i18n', 'locales');
/** Texts whose English wording is right in a language too, one a line. */
const KEPT = join(import.meta.dirname, 'kept');

/** The parts that the app itself asks for; the others hold the website's. */
const PLACES: readonly string[] = ['app', 'common', 'overlay'] satisfies Place[];

export const LANGUAGES: readonly string[] = LANGUAGE_CODES.filter(code => code !== DEFAULT_LANGUAGE);

export const partOf = (file: string) => file.split('.', 1)[0]!;
export const isOurs = (file: string) => PLACES.includes(partOf(file));

/** Where new texts of a part go. */
const sliceOf = (language: string, place: Place, key: string) => {
  if (key.endsWith(' [rail]')) return `${place}.rail.json`;
  return `${place}.${language === 'pl' || language === 'ru' ? 'auto' : 'app'}.json`;
};

/** File by file. */
export function readTranslations(language: string): Map<string, Record<string, Value>> {
  const folder = join(LOCALES, language);
  const files = existsSync(folder)
    ? readdirSync(folder)
        .filter(name => name.endsWith('.json'))
        .sort()
    : [];
  return new Map(files.map(file => [file, JSON.parse(readFileSync(join(folder, file), 'utf8'))]));
}

/**
 * Writes what the app asks for, in the order of its screens. A text stays in the slice where it stands, unless another
 * part needs it now.
 */
export function writeTranslations(
  language: string,
  values: ReadonlyMap<string, Value>,
  placeOf: (key: string) => Place,
) {
  const before = readTranslations(language);
  const files = new Map<string, Record<string, Value>>();
  for (const [key, value] of values) {
    const place = placeOf(key);
    const home = [...before].find(
      ([file, entries]) => partOf(file) === place && Object.hasOwn(entries, key),
    )?.[0];
    const file = home ?? sliceOf(language, place, key);
    if (!files.has(file)) files.set(file, {});
    files.get(file)![key] = value;
  }
  // The website's parts repeat some of the app's texts, and say them alike.
  for (const [file, entries] of before) {
    if (isOurs(file)) continue;
    const same = Object.entries(entries).map(([key, value]) => [key, values.get(key) ?? value]);
    files.set(file, Object.fromEntries(same));
  }
  const folder = join(LOCALES, language);
  mkdirSync(folder, { recursive: true });
  for (const file of before.keys()) if (isOurs(file) && !files.has(file)) rmSync(join(folder, file));
  for (const [file, entries] of files) {
    writeFileSync(join(folder, file), `${JSON.stringify(entries, null, 2)}\n`);
  }
}

export function readKept(language: string) {
  const file = join(KEPT, `${language}.txt`);
  return new Set(existsSync(file) ? readFileSync(file, 'utf8').split('\n').filter(Boolean) : []);
}

export function writeKept(language: string, kept: Iterable<string>) {
  mkdirSync(KEPT, { recursive: true });
  writeFileSync(
    join(KEPT, `${language}.txt`),
    [...kept]
      .sort()
      .map(text => `${text}\n`)
      .join(''),
  );
}
