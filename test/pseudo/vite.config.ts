import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { readTexts } from '../../scripts/texts/texts.ts';
import { englishOf } from '../../src/i18n/core.ts';
import { buildApp } from '../../vite.config.ts';

const root = join(import.meta.dirname, '..', '..');
const out = join('out', 'pseudo');

/** Dates and numbers of this language have no Latin letters, so that whatever has some is a text. */
const folder = join(root, out, 'locales', 'ru');

mkdirSync(folder, { recursive: true });
const { texts, placeOf } = readTexts();
// Each text in the part where a translation of it would stand, so that an overlay lacks what it couldn't load.
for (const [part, keys] of Map.groupBy(texts.keys(), placeOf)) {
  const catalog = Object.fromEntries(keys.map(text => [text, `⟦${englishOf(text)}⟧`]));
  writeFileSync(join(folder, `${part}.json`), JSON.stringify(catalog));
}

/** The whole app in a language that is made of its own texts, each in brackets. */
export default buildApp(join(out, 'locales'), out);
