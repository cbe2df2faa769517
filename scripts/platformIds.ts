// Who may ask "is it Twitch?". A comparison with a platform's id is a fact of that platform in the wrong place: the next
// platform misses it there. What stood before this was checked is counted, and becomes fewer.
import { globSync, readFileSync } from 'node:fs';
import { PLATFORM_IDS } from '../src/shared/platforms/ids.ts';

const STANDING = 'scripts/platformIds.json';
const KNOWS_PLATFORMS = /^(desktop\/(connectors|adapters|signIns|platforms)|src\/shared\/platforms)\//;

const ID = `'(?:${PLATFORM_IDS.join('|')})'`;
const COMPARISON = new RegExp(
  [
    `(?:[!=]==\\s*|\\bcase\\s+)${ID}`,
    `${ID}\\s*[!=]==`,
    `\\[\\s*${ID}(?:,\\s*${ID})*,?\\s*\\]\\.includes\\(`,
  ].join('|'),
  'g',
);

/** A file that bears a platform's name is about that one alone. */
function comparisonsIn(path: string) {
  const named = PLATFORM_IDS.filter(id => path.toLowerCase().includes(id));
  const found = readFileSync(path, 'utf8').match(COMPARISON) ?? [];
  return found.filter(one => !named.some(id => one.includes(`'${id}'`))).length;
}

const standing: Record<string, number> = JSON.parse(readFileSync(STANDING, 'utf8'));
const files = globSync('{desktop,src}/**/*.{ts,tsx}').map(path => path.replaceAll('\\', '/'));
const found = new Map(
  files
    .filter(path => !KNOWS_PLATFORMS.test(path) && !/\.test\.tsx?$/.test(path))
    .map(path => [path, comparisonsIn(path)] as const)
    .filter(([, count]) => count > 0),
);

const problems: string[] = [];
for (const [path, count] of found) {
  if (count <= (standing[path] ?? 0)) continue;
  problems.push(`${path}: a new comparison with a platform's id
    Ask what the platform can do: capabilities and kinds stand in src/shared/platforms/registry.ts, and what its own code
    knows is answered by its adapter (desktop/platforms/adapter.ts). What only one platform has bears its name in the path.`);
}
for (const [path, count] of Object.entries(standing)) {
  const now = found.get(path) ?? 0;
  if (now < count)
    problems.push(`${path}: fewer comparisons than before, well done\n    Say ${now} in ${STANDING}.`);
}

if (process.argv.includes('--count'))
  console.log(JSON.stringify(Object.fromEntries([...found].sort()), null, 2));
else console.log(problems.join('\n'));
process.exit(problems.length ? 1 : 0);
