// For translators: what a language lacks, in numbered batches, and their translations back into its files. Nobody
// retypes a key.
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { faultsOf, formsOf, type Value } from './faults.ts';
import type { Place } from './places.ts';
import { ROOT } from './sources.ts';
import type { Text, Texts } from './texts.ts';
import {
  isOurs,
  LANGUAGES,
  readKept,
  readTranslations,
  writeKept,
  writeTranslations,
} from './translations.ts';

/**
 * A soft limit. A batch closes at the first change of screen once it holds 350 texts, and in the
 * middle of a screen at 420 (350 * 1.2), so a long screen is split only when it must be.
 */
const BATCH = 350;
/** With `common` the language is offered, so that comes last. */
const ORDER: readonly Place[] = ['app', 'overlay', 'common'];

/**
 * The leading # matters: readAnswers passes over such lines, so these may come back along with the
 * answers.
 */
const HOW = (language: string) =>
  `# Answer with lines "number<tab>translation", and hand them in: npm run texts take ${language} FILE
# A counted text needs a line for each form: "12 one<tab>…"${formsOf(language).length > 1 ? ` and so on (${formsOf(language).join(', ')})` : ''}.
# "12<tab>=" keeps the English wording on purpose. Lines without a number are there already, as neighbours.`;

const folderOf = (language: string) => join(ROOT, 'out', 'texts', language);
/**
 * The keys in the order of their numbers: number 12 is the entry at index 11. It is the only link
 * between a number and its text, so answers must be taken against the listing they were made from.
 */
const listOf = (language: string) => join(folderOf(language), 'numbers.json');

/**
 * Throws for an unknown language. Both callers ask this first, so a wrong name never reaches the
 * recursive delete or the writing. A key that stands in several files gets the value of the last
 * one.
 */
function known(language: string) {
  if (!LANGUAGES.includes(language)) throw new Error(`Which language? One of ${LANGUAGES.join(', ')}.`);
  const files = [...readTranslations(language)].filter(([file]) => isOurs(file));
  return new Map<string, Value>(files.flatMap(([, entries]) => Object.entries(entries)));
}

const shown = (value: Value) => (typeof value === 'string' ? value : Object.values(value).join(' / '));

/** Screen by screen, as many screens in a batch as go in. */
function batchesOf(texts: readonly Text[]) {
  const batches: Text[][] = [];
  for (const text of texts) {
    const last = batches.at(-1);
    // With 360 texts in the last batch, a text of the same screen still joins it, while one of
    // another screen opens a new batch.
    const isFull = !last || (last.length >= BATCH && last.at(-1)!.file !== text.file);
    if (isFull || last.length >= BATCH * 1.2) batches.push([text]);
    else last.push(text);
  }
  return batches;
}

export function listMissing({ texts, placeOf }: Texts, language: string) {
  const values = known(language);
  // Texts that have a translation are grouped under null, which ORDER does not name, so they never
  // get a number.
  const byPlace = Map.groupBy(texts.values(), ({ key }) => (values.has(key) ? null : placeOf(key)));
  const batches = ORDER.flatMap(place => batchesOf(byPlace.get(place) ?? []));
  const missing = batches.flat();
  // Numbers start at 1 and run on through the batches: after a first batch of 360 the second
  // begins with 361.
  const numbers = new Map(missing.map(({ key }, at) => [key, at + 1]));
  const folder = folderOf(language);
  // Batches of an earlier listing carry other numbers and must not stay beside the new ones.
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
  writeFileSync(listOf(language), JSON.stringify(missing.map(({ key }) => key)));

  const byFile = Map.groupBy(texts.values(), ({ file }) => file);
  const line = ({ key, one }: Text) => {
    const value = values.get(key);
    // The tab at the start, with no number before it, marks a neighbour that is already
    // translated.
    if (value !== undefined) return `\t${key} = ${shown(value)}`;
    return `${numbers.get(key)}\t${key}${one === undefined ? '' : `   (counted; for one: ${one})`}`;
  };
  for (const [at, batch] of batches.entries()) {
    const own = new Set(batch);
    const screens = [...new Set(batch.map(({ file }) => file))].map(file => {
      // A missing text of this screen that fell into another batch is left out here, so a number
      // stands in one batch only.
      const there = byFile.get(file)!.filter(text => own.has(text) || values.has(text.key));
      return `\n# ${file}\n${there.map(line).join('\n')}`;
    });
    const path = join(folder, `${String(at + 1).padStart(2, '0')}.txt`);
    writeFileSync(path, `${HOW(language)}\n${screens.join('\n')}\n`);
    console.log(`${batch.length} texts: ${path}`);
  }
  console.log(`${language} lacks ${missing.length} of ${texts.size} texts.`);
}

/** What a file of translations says, by key. "=" stands for the English wording. */
function readAnswers(path: string, keys: readonly string[]) {
  const answers = new Map<string, Value>();
  const strange: string[] = [];
  for (const line of readFileSync(path, 'utf8').split(/\r?\n/)) {
    // "12 one<tab>word" gives number 12, form "one" and value "word". A line that does not match
    // leaves all three undefined; the index is then NaN and finds no key, just as a number outside
    // the list finds none.
    const [, number, form, value] = /^(\d+)(?: (\w+))?\t(.*)$/.exec(line) ?? [];
    const key = keys[Number(number) - 1];
    if (key === undefined || value === undefined) {
      if (line.trim() && !line.startsWith('#')) strange.push(line);
    } else if (form) {
      // The forms of a counted text gather in one object: lines for "one" and "other" become {
      // one, other }. A plain answer given earlier under the same number is dropped, as only an
      // object is spread.
      const forms = answers.get(key);
      answers.set(key, { ...(typeof forms === 'object' && forms), [form]: value });
    } else answers.set(key, value);
  }
  return { answers, strange };
}

export function take({ texts, placeOf }: Texts, language: string, path: string) {
  const values = known(language);
  const kept = readKept(language);
  // Without a path nothing is taken, yet the files are still written anew from what they hold.
  // With one, the listing must exist, or the read throws.
  const keys: string[] = path ? JSON.parse(readFileSync(listOf(language), 'utf8')) : [];
  const { answers, strange } = path ? readAnswers(path, keys) : { answers: new Map(), strange: [] };
  const refused = strange.map(line => `not a translation: ${line}`);
  for (const [key, answer] of answers) {
    const text = texts.get(key);
    if (!text) continue;
    // A key may end in a mark that is no part of the wording: "=" for "Home [rail]" gives "Home".
    const value = answer === '=' ? key.replace(/ \[[a-z-]+\]$/, '') : answer;
    const faults = faultsOf(language, text, value, { isKept: answer === '=' || kept.has(key) });
    for (const fault of faults) refused.push(`${keys.indexOf(key) + 1}\t${JSON.stringify(key)} ${fault}`);
    // A refused answer leaves the earlier translation and its kept mark as they were.
    if (faults.length > 0) continue;
    values.set(key, value);
    if (answer === '=') kept.add(key);
    else kept.delete(key);
  }
  // Going through the texts rather than the values puts the entries in screen order and drops
  // those the app no longer shows.
  const asked = new Map([...texts.keys()].flatMap(key => (values.has(key) ? [[key, values.get(key)!]] : [])));
  writeTranslations(language, asked, placeOf);
  // Read back from disk, with the website's files too: a kept mark lasts as long as some file
  // still holds its key.
  const written = new Set([...readTranslations(language).values()].flatMap(Object.keys));
  writeKept(
    language,
    [...kept].filter(key => written.has(key)),
  );
  if (refused.length > 0) console.log(`${refused.join('\n')}\n`);
  console.log(
    `${answers.size} taken but ${refused.length}; ${language} has ${asked.size} of ${texts.size} texts.`,
  );
  // By now the accepted answers are written; the code 1 only tells that some lines were refused.
  process.exitCode = refused.length > 0 ? 1 : 0;
}
