// What must hold before a change lands: every text in every language, each as good as a program can tell.
import { faultsOf, type Value } from './faults.ts';
import type { Text, Texts } from './texts.ts';
import { isOurs, LANGUAGES, partOf, readKept, readTranslations } from './translations.ts';

/** Enough to see what is wrong; a new language would print thousands. */
const SHOWN = 40;

type Files = ReturnType<typeof readTranslations>;
/**
 * Part first, then key, so the same key may stand in two parts with a record for each.
 */
type Website = Map<string, Map<string, Text>>;

/** The website's texts, by part. No code here asks for them: what one language has, the others need too. */
function readWebsite(languages: ReadonlyMap<string, Files>) {
  const website: Website = new Map();
  for (const [language, files] of languages) {
    for (const [name, entries] of files) {
      if (isOurs(name)) continue;
      const part = website.get(partOf(name)) ?? new Map<string, Text>();
      website.set(partOf(name), part);
      const file = `${language}/${name}`;
      for (const [key, value] of Object.entries(entries)) {
        // Forms win in whatever order the languages come: a later plain string can't replace them.
        // `faultsOf` only looks whether `one` is there, so the key can stand in for it. With plain
        // text in German and forms in French, German gets the fault.
        if (typeof value === 'object') part.set(key, { key, file, one: key });
        else if (!part.has(key)) part.set(key, { key, file });
      }
    }
  }
  return website;
}

function faultsIn(language: string, files: Files, website: Website, { texts, placeOf }: Texts) {
  // A language isn't offered before every page can begin with it.
  if (![...files.keys()].some(file => partOf(file) === 'common')) return [];
  const kept = readKept(language);
  const faults: string[] = [];
  const say = (file: string, key: string, fault: string) =>
    faults.push(`${language}/${file} ${JSON.stringify(key)} ${fault}`);

  const known = new Map<string, { value: Value; file: string }>();
  for (const [file, entries] of files) {
    for (const [key, value] of Object.entries(entries)) {
      const text = texts.get(key);
      const twin = known.get(key);
      // Compared as JSON, so the same forms in another order count as a difference too.
      if (twin && JSON.stringify(twin.value) !== JSON.stringify(value))
        say(file, key, `differs from ${twin.file}`);
      if (isOurs(file) && !text) say(file, key, 'is asked for by no code');
      else if (isOurs(file) && partOf(file) !== placeOf(key))
        say(file, key, `belongs into the part "${placeOf(key)}"`);
      // What the code asks for goes before the website's record. The bare key is left for an
      // unasked text in a file that `isOurs` accepts; it passes as uncounted, so forms there bring
      // a second fault.
      const use = text ?? website.get(partOf(file))?.get(key) ?? { key };
      const how = { isKept: kept.has(key), mayHaveMillions: !isOurs(file) };
      for (const fault of faultsOf(language, use, value, how)) say(file, key, fault);
      // A file that `isOurs` accepts replaces a website's entry, never the reverse, so the search
      // for missing texts below finds it in whatever order the files come.
      if (!twin || isOurs(file)) known.set(key, { value, file });
    }
  }
  for (const [key, text] of texts) {
    if (!isOurs(known.get(key)?.file ?? ''))
      faults.push(`${language}: ${JSON.stringify(key)} of ${text.file} is missing`);
  }
  for (const [part, wanted] of website) {
    const own = [...files].filter(([file]) => partOf(file) === part).map(([, entries]) => entries);
    for (const { key, file } of wanted.values()) {
      if (!own.some(entries => Object.hasOwn(entries, key)))
        faults.push(`${language}: ${JSON.stringify(key)} of ${file} is missing`);
    }
  }
  return faults;
}

export function translationFaults(texts: Texts) {
  const doubles = [...texts.doubles].map(
    key =>
      `${JSON.stringify(key)} is counted with two English wordings for one: give one of them a note, "… [short]"`,
  );
  const languages = new Map(LANGUAGES.map(language => [language, readTranslations(language)]));
  // Gathered from all languages before the first is checked, since each is measured against what
  // the others have.
  const website = readWebsite(languages);
  const faults = [
    ...doubles,
    ...[...languages].flatMap(([language, files]) => faultsIn(language, files, website, texts)),
  ];
  // 45 faults become 41 lines, the last being "… and 5 more", so the caller can tell from the
  // length whether there are faults, not how many.
  return faults.length > SHOWN ? [...faults.slice(0, SHOWN), `… and ${faults.length - SHOWN} more`] : faults;
}
