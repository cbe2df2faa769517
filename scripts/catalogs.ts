import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';

const ID = 'virtual:catalogs';

/** What the service says on its website, in its dock, its e-mails and its terms: nothing in the app asks for it. */
const NOT_HERE = ['dashboard', 'dock', 'email', 'legal', 'site'];

const partOf = (name: string) => name.split('.', 1)[0]!;
const list = (folder: string) => (existsSync(folder) ? readdirSync(folder).sort() : []);

/** Each page begins with the part `common`: a language without it is still being written. */
const languages = (folder: string) =>
  list(folder).filter(language => list(join(folder, language)).some(name => /^common\..*json$/.test(name)));

/**
 * Translations for both halves of the app, from `folder/<language>/<part>[.<slice>].json`. Pages get one
 * chunk for each language and part, whatever the number of its files: a start would ask for hundreds
 * otherwise. The main process gets the files themselves.
 */
export function catalogs(folder: string): Plugin {
  const files = (language: string) =>
    list(join(folder, language)).filter(name => name.endsWith('.json') && !NOT_HERE.includes(partOf(name)));
  const read = (language: string, name: string) => readFileSync(join(folder, language, name), 'utf8');

  function names() {
    const parts = languages(folder).flatMap(language =>
      files(language).map(name => `${language}/${partOf(name)}`),
    );
    return [...new Set(parts)];
  }

  function merged(key: string) {
    const [, language = '', part] = /^(.+)-(\w+)$/.exec(key) ?? [];
    const own = files(language).filter(name => partOf(name) === part);
    return Object.assign({}, ...own.map(name => JSON.parse(read(language, name))));
  }

  return {
    name: 'catalogs',
    resolveId(id) {
      return id === ID || id.startsWith(`${ID}/`) ? `\0${id}` : undefined;
    },
    load(id) {
      if (id === `\0${ID}`) {
        // The chunk is called by the end of this path, and "app" alone would be the main window's too.
        const rows = names().map(
          name =>
            `${JSON.stringify(name)}: () => import(${JSON.stringify(`${ID}/${name.replace('/', '-')}`)})`,
        );
        return `export default { ${rows.join(', ')} };`;
      }
      if (!id.startsWith(`\0${ID}/`)) return undefined;
      // Browsers read a long text with JSON.parse faster than an object of the same size.
      const text = JSON.stringify(merged(id.slice(ID.length + 2)));
      return `export default JSON.parse(${JSON.stringify(text)});`;
    },
    generateBundle() {
      if (this.environment.name !== 'desktop') return;
      for (const language of languages(folder)) {
        for (const name of files(language)) {
          this.emitFile({
            type: 'asset',
            fileName: `locales/${language}/${name}`,
            source: read(language, name),
          });
        }
      }
    },
  };
}
