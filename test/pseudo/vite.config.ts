import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { allKeys } from '../../scripts/texts.ts';
import { englishOf } from '../../src/i18n/core.ts';
import { buildApp } from '../../vite.config.ts';

const root = join(import.meta.dirname, '..', '..');
const out = join('out', 'pseudo');

/** Dates and numbers of this language have no Latin letters, so that whatever has some is a text. */
const folder = join(root, out, 'locales', 'ru');

mkdirSync(folder, { recursive: true });
const catalog = Object.fromEntries(allKeys().map(text => [text, `⟦${englishOf(text)}⟧`]));
writeFileSync(join(folder, 'common.json'), JSON.stringify(catalog));

/** The whole app in a language that is made of its own texts, each in brackets. */
export default buildApp(join(out, 'locales'), out);
