// Who may know whom. Reads every import of the app's own code and names the right door for a wrong one.
import { globSync, readFileSync } from 'node:fs';
import { dirname, join, normalize } from 'node:path';

const IMPORT =
  /(?:^|\n)\s*(import|export)\s+(type\s+)?(?:[^'"`;]*?\sfrom\s+)?['"]([^'"]+)['"]|\bimport\(\s*['"]([^'"]+)['"]\s*\)/g;

/** From the ground up. What stands higher is handed down as an argument, never imported. */
const FLOORS = {
  desktop: [
    ...['switches.ts', 'lib', 'shell', 'config.ts', 'buildInfo.ts', 'media', 'notices', 'store', 'platforms'],
    ...['connectors', 'logs', 'hub', 'signIns', 'adapters', 'app', 'features'],
    ...['server', 'main.ts', 'start.ts', 'unstarted'],
  ],
  src: [
    ...['shared', 'experimental.ts', 'i18n', 'theme', 'styles', 'services', 'live', 'overlay', 'components'],
    ...['boot', 'features', 'app', 'website', 'main.tsx'],
  ],
};
/** Null for what has none, such as a test's own code. */
function floorOf(path) {
  const [half, room] = path.split('/');
  const floor = FLOORS[half]?.indexOf(room) ?? -1;
  return floor < 0 ? null : floor;
}

/** Where features are made and introduced to each other. */
const MAKERS = new Set(['server', 'main.ts', 'start.ts', 'unstarted']);

/** On the second floor, each feature is a house of its own. */
const area = path => /^\w+\/(features\/[^/]+|[^/]+)/.exec(path)?.[1];
const inFeature = path => area(path)?.startsWith('features/') ?? false;
const isDoor = path => /\/index\.tsx?$/.test(path);

/** The parts of the pages that put features together. */
const PAGE_MAKERS = new Set(['app', 'boot', 'website', 'main.tsx']);
/** These load a page only when it is asked for, whatever floor it is on. */
const LOADERS = new Set(['boot', 'start.ts']);

/** What a feature tells of its pages and overlays. It is read before any of them is loaded. */
const isRecord = path => /^src\/features\/.+\/(pages|view)\.ts$/.test(path);
const RECORD_TYPES = 'src/components/nav/record.ts';

/** Packages of plain data, which both sides may read. */
const DATA = new Set(['simple-icons']);

/** Each rule answers the right door when an import breaks it. */
const RULES = [
  ({ from, to }) =>
    from.startsWith('src/shared/') &&
    !to.startsWith('src/shared/') &&
    !DATA.has(to) &&
    'src/shared runs on both sides and knows nobody: hand it what it needs as an argument.',

  ({ from, to }) =>
    from.startsWith('src/') &&
    to.startsWith('desktop/') &&
    'Pages reach the main process over HTTP and frames only: declare a route in src/shared/contract.',

  ({ from, to }) =>
    from.startsWith('desktop/') &&
    to.startsWith('src/') &&
    !to.startsWith('src/shared/') &&
    to !== 'src/i18n/node.ts' &&
    'The main process knows src/shared (and src/i18n/node.ts), never the pages: move what both need there.',

  ({ from, to }) =>
    /^electron(-updater)?(\/|$)/.test(to) &&
    !from.startsWith('desktop/shell/electron/') &&
    'Only desktop/shell/electron knows Electron: ask for it in the Shell interface.',

  ({ from, to }) =>
    to.startsWith('playwright') &&
    !/^(desktop\/shell\/chromium|test|bench)\//.test(from) &&
    'Only desktop/shell/chromium drives a browser: ask for it in the Shell interface.',

  ({ from, to }) =>
    from.startsWith('src/') &&
    (to.startsWith('node:') || to === 'express' || to === 'ws') &&
    from !== 'src/i18n/node.ts' &&
    'Pages run in a browser: this belongs in desktop.',

  ({ from, to, onDemand }) =>
    from.split('/')[0] === to.split('/')[0] &&
    floorOf(from) !== null &&
    floorOf(to) > floorOf(from) &&
    !(onDemand && LOADERS.has(area(from))) &&
    'Imports run down the floors, never up: take what you need as an argument, or move it down.',

  ({ from, to, typeOnly }) =>
    from.startsWith('desktop/') &&
    to.startsWith('desktop/') &&
    !typeOnly &&
    !MAKERS.has(area(from)) &&
    area(from) !== area(to) &&
    inFeature(to) &&
    'Features meet in desktop/server only: take what you need as a dependency, and let it hand that over.',

  ({ from, to, typeOnly }) =>
    from.startsWith('desktop/') &&
    to.startsWith('desktop/') &&
    !typeOnly &&
    !MAKERS.has(area(from)) &&
    area(from) !== area(to) &&
    to.split('/').length > 2 &&
    area(to) !== 'lib' &&
    !isDoor(to) &&
    "This is another part's inside: use its index.ts, or take what you need as a dependency.",

  ({ from, to, typeOnly, onDemand }) =>
    isRecord(from) &&
    !typeOnly &&
    !onDemand &&
    !isRecord(to) &&
    to !== RECORD_TYPES &&
    !(floorOf(to) <= floorOf('src/services')) &&
    'Every window reads this before it draws anything: load the page with import() instead.',

  ({ from, to, onDemand }) =>
    from.startsWith('src/') &&
    inFeature(to) &&
    area(from) !== area(to) &&
    !PAGE_MAKERS.has(area(from)) &&
    !(isRecord(from) && (onDemand || isRecord(to))) &&
    !isDoor(to) &&
    "This is another feature's inside: use its index.ts, or move what both need to src/components or src/overlay.",
];

function resolve(from, specifier) {
  if (specifier.startsWith('#shared/')) return `src/shared/${specifier.slice(8)}`;
  if (specifier.startsWith('.')) return normalize(join(dirname(from), specifier)).replaceAll('\\', '/');
  return specifier;
}

const problems = [];
const files = globSync('{desktop,src,test,bench}/**/*.{ts,tsx}').map(path => path.replaceAll('\\', '/'));
for (const from of files) {
  // Tests may look behind any door.
  if (/\.test\.tsx?$/.test(from)) continue;
  const text = readFileSync(from, 'utf8');
  for (const [, , type, plain, dynamic] of text.matchAll(IMPORT)) {
    const specifier = plain ?? dynamic;
    const to = resolve(from, specifier);
    for (const rule of RULES) {
      const door = rule({ from, to, typeOnly: Boolean(type), onDemand: Boolean(dynamic) });
      if (door) problems.push(`${from}: "${specifier}"\n    ${door}`);
    }
  }
}

if (files.length === 0) problems.push('No source files were found: run this from the project folder.');
console.log(problems.join('\n'));
process.exit(problems.length ? 1 : 0);
