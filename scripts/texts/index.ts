// Keeps the translations whole. Without a word it checks them; "missing" and "take" are for whoever translates.

import { translationFaults } from './check.ts';
import { strayTexts } from './sources.ts';
import { readTexts } from './texts.ts';
import { listMissing, take } from './translating.ts';

const [command, language = '', file = ''] = process.argv.slice(2);

if (command === 'missing') listMissing(readTexts(), language);
else if (command === 'take') take(readTexts(), language, file);
else {
  const texts = readTexts();
  const strays = strayTexts(texts.sources);
  const faults = translationFaults(texts);
  if (strays.length > 0) {
    console.log(strays.join('\n'));
    console.log(
      '\nNobody can translate these: pass them through t(), or mark them with msg() in a table. What stays as it is (names, samples, viewers’ words) is marked with verbatim(), or translate="no" on its element.',
    );
  }
  if (faults.length > 0) {
    console.log(faults.join('\n'));
    console.log(
      '\nEach text needs its translations: "npm run texts missing de" lists what German lacks and says how to hand it in. What the website says (site, dock, email, legal) is written into the files themselves.',
    );
  }
  process.exitCode = strays.length + faults.length > 0 ? 1 : 0;
}
