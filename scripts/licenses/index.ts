// Writes the notices that the licenses of all fonts, libraries and programs in a release ask for.
import { existsSync, globSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** As Vite lists what it has bundled. */
export interface Bundled {
  name: string;
  version: string;
  identifier?: string;
  text?: string;
}

/** Somebody has to read what another one asks of Sendaro before it gets in here. */
const KNOWN = new Set([
  ...['Apache-2.0', 'BlueOak-1.0.0', 'BSD-3-Clause', 'CC0-1.0', 'ISC', 'MIT', 'MPL-2.0', 'OFL-1.1'],
]);

const root = join(import.meta.dirname, '..', '..');
const packageAt = (name: string) => join(root, 'node_modules', name);
const factsOf = (name: string) => JSON.parse(readFileSync(join(packageAt(name), 'package.json'), 'utf8'));

/** Vite drops what holds nothing but styles before it looks: fonts that are loaded on demand. */
function installed(name: string): Bundled {
  const { version, license } = factsOf(name);
  const file = readdirSync(packageAt(name)).find(one => /^licen[cs]e/i.test(one));
  return {
    name,
    version,
    identifier: license,
    ...(file && { text: readFileSync(join(packageAt(name), file), 'utf8').trim() }),
  };
}

/** Of a package that comes without one. */
function ownText(name: string) {
  const file = join(import.meta.dirname, 'texts', `${name}.txt`);
  return existsSync(file) ? readFileSync(file, 'utf8').trim() : '';
}

/** The MPL wants everybody to be told where the source lies. */
function sourceOf({ name, identifier }: Bundled) {
  if (identifier !== 'MPL-2.0') return '';
  return `Source: ${factsOf(name).repository.url.replace(/^git\+|\.git$/g, '')}\n\n`;
}

function problemOf({ name, version, identifier = '', text }: Bundled) {
  const unknown = identifier
    .replace(/[()]/g, '')
    .split(' AND ')
    .filter(one => !KNOWN.has(one));
  if (unknown.length > 0)
    return `${name} ${version} is under a license that nobody has looked at: ${unknown}`;
  return text ? [] : `${name} ${version} has no license text: put it into scripts/licenses/texts`;
}

/** `programs`: the notices of those that travel along. Throws where a license can't be kept. */
export function noticesOf(bundled: readonly Bundled[], programs: readonly string[] = []) {
  const all = bundled.map(one => ({ ...one, text: one.text || ownText(one.name) }));
  const problems = all.flatMap(problemOf);
  if (problems.length > 0) throw new Error([...new Set(problems)].join('\n'));

  const named = new Map(all.map(one => [`${one.name} ${one.version}: ${one.identifier}`, one]));
  const texts = Map.groupBy([...named].sort(), ([, one]) => sourceOf(one) + one.text);
  return [
    'Sendaro is made with fonts, libraries and programs of others. These are their licenses.',
    ...[...texts].map(([text, those]) => `${those.map(([name]) => name).join('\n')}\n\n${text}`),
    ...new Set(programs),
  ].join(`\n\n${'-'.repeat(80)}\n\n`);
}

/** Of all that a release holds. Without a build (`bundled`) only what the project itself asks for is known. */
export function licensesWith(bundled: readonly Bundled[] = []) {
  const { dependencies } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
  const left = Object.keys(dependencies).filter(name => !bundled.some(one => one.name === name));
  const tools = process.platform === 'darwin' ? 'tools/mac/**/licenses.txt' : 'tools/other/licenses.txt';
  const programs = globSync(tools, { cwd: root }).map(file => readFileSync(join(root, file), 'utf8').trim());
  return noticesOf([...bundled, ...left.map(installed)], programs);
}

/** After a build: its pages' server and the installers take the text from there. */
export function writeLicenses(out: string) {
  const lists = ['dist', 'desktop'].map(half => join(out, half, 'licenses.json'));
  const bundled: Bundled[] = lists.flatMap(list => JSON.parse(readFileSync(list, 'utf8')));
  for (const list of lists) rmSync(list);
  writeFileSync(join(out, 'dist', 'licenses.txt'), licensesWith(bundled));
}
