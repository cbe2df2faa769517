// Overlays run in the browser of OBS 28 to 30 too, which drops a whole rule for a selector that it doesn't know, and a
// whole declaration for a value. Colours and moves the build writes anew for it (`scripts/olderObs.ts`); what is listed
// here needs a plain form that only a person can write.
import { globSync, readFileSync } from 'node:fs';
import { dirname, join, normalize } from 'node:path';

const TOO_NEW: readonly [what: RegExp, instead: string][] = [
  [/:has\(/, 'Let the component say it with a class or a data attribute.'],
  [/\d(r?lh|[dsl]v[hw])\b/, 'Take "em", or "vh" and "vw".'],
  [
    /(?<!@supports[^{]*)\dcq(w|h|i|b|min|max)\b(?![^{}]*@supports not \(width: 1cq)/,
    'Say right below it, in "@supports not (width: 1cqw)", what holds without it.',
  ],
  [
    /(?<!timing-function:\s*)(?<![-\w])linear\(/,
    'Name a plain curve there, and this one in an "animation-timing-function" below it.',
  ],
];

const IMPORT = /\bfrom\s*'([^']+)'|\bimport\s*\(?\s*'([^']+)'/g;
/** What the streamer alone sees may look plainer in an old browser, and mostly opens in the app's own. */
const WINDOWS = /^src\/features\/(chatWindows|docks|alerts\/moveWindow)\//;

const slashes = (path: string) => path.replaceAll('\\', '/');

const files = new Set(
  globSync('src/features/**/view.ts')
    .map(slashes)
    .filter(path => !WINDOWS.test(path)),
);
const problems: string[] = [];
// What a file imports joins them, and has its turn.
for (const file of files) {
  const text = readFileSync(file, 'utf8');
  if (file.endsWith('.css')) {
    const rules = text.replace(/\/\*.*?\*\//gs, '');
    for (const [what, instead] of TOO_NEW) {
      const found = rules.match(what)?.[0];
      if (found) problems.push(`${file}: "${found}" is lost in OBS 28 to 30\n    ${instead}`);
    }
    continue;
  }
  for (const [, plain, other] of text.matchAll(IMPORT)) {
    const specifier = (plain ?? other)!;
    const path = slashes(normalize(join(dirname(file), specifier)));
    if (/^\..+\.(tsx?|css)$/.test(specifier)) files.add(path);
  }
}

if (files.size === 0) problems.push('No overlays were found: run this from the project folder.');
console.log(problems.join('\n'));
process.exit(problems.length ? 1 : 0);
