// Keeps the translations whole. Without a word it checks them; "missing" and "take" are for whoever translates.

import { translationFaults } from './check.ts';
import { strayTexts } from './sources.ts';
import { readTexts } from './texts.ts';
import { listMissing, take } from './translating.ts';

const [command, language = '', file = ''] = process.argv.slice(2);

// Any other word, a misspelt one too, ends in the check below, and that is the one branch that
// sets the exit code here.
if (command === 'missing') listMissing(readTexts(), language);
else if (command === 'take') take(readTexts(), language, file);
else {
  // Read once, so that strays and faults are judged from the same state of the code.
  const texts = readTexts();
  const strays = strayTexts(texts.sources);
  const faults = translationFaults(texts);
  if (strays.length > 0) {
    console.log(strays.join('\n'));
    console.log(
      `
Nobody can translate these.
  For people: t('…') in whole sentences, with {places} for values, or msg('…') in a table. The main process is handed "t"
    as an argument, and viewers' words go through "viewerWords". It keeps the name "t", by which its texts are found.
  English on purpose (names, samples, viewers' words, errors for developers): verbatim('…'), or translate="no" on its
    element. A whole file of it is named in ENGLISH, in scripts/texts/sources.ts.`,
    );
  }
  if (faults.length > 0) {
    console.log(faults.join('\n'));
    console.log(
      '\nEach text needs its translations: "npm run texts missing de" lists what German lacks and says how to hand it in. What the website says (site, dock, email, legal) is written into the files themselves.',
    );
  }
  // Comes after both lists, so strays don't hide the faults; either kind alone is enough for a 1.
  // Setting the code instead of calling `process.exit` lets Node finish writing a long output
  // first.
  process.exitCode = strays.length + faults.length > 0 ? 1 : 0;
}
