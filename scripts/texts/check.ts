// What must hold before a change lands: every text in every language, each as good as a program can tell.
import { faultsOf, type Value } from './faults.ts';
import type { Texts } from './texts.ts';
import { isOurs, LANGUAGES, partOf, readKept, readTranslations } from './translations.ts';

/** Enough to see what is wrong; a new language would print thousands. */
const SHOWN = 40;

function faultsIn(language: string, { texts, placeOf }: Texts) {
  const files = readTranslations(language);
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
      if (twin && JSON.stringify(twin.value) !== JSON.stringify(value))
        say(file, key, `differs from ${twin.file}`);
      if (isOurs(file) && !text) say(file, key, 'is asked for by no code');
      else if (isOurs(file) && partOf(file) !== placeOf(key))
        say(file, key, `belongs into the part "${placeOf(key)}"`);
      const use = text ?? { key, ...(typeof value === 'object' && { one: key }) };
      for (const fault of faultsOf(language, use, value, kept.has(key))) say(file, key, fault);
      if (!twin || isOurs(file)) known.set(key, { value, file });
    }
  }
  for (const [key, text] of texts) {
    if (!known.has(key)) faults.push(`${language}: ${JSON.stringify(key)} of ${text.file} is missing`);
  }
  return faults;
}

export function translationFaults(texts: Texts) {
  const doubles = [...texts.doubles].map(
    key =>
      `${JSON.stringify(key)} is counted with two English wordings for one: give one of them a note, "… [short]"`,
  );
  const faults = [...doubles, ...LANGUAGES.flatMap(language => faultsIn(language, texts))];
  return faults.length > SHOWN ? [...faults.slice(0, SHOWN), `… and ${faults.length - SHOWN} more`] : faults;
}
