// Which catalog part a text belongs to: overlays load far less than the app's windows.
import { globSync, readFileSync } from 'node:fs';
import { join, posix } from 'node:path';
import { languageKind, readAddress } from '../../src/services/pageAddress.ts';
import { ROOT, type Source } from './sources.ts';

export type Place = 'app' | 'common' | 'overlay';

const VIEW = /names:\s*\[\s*'([^']+)'[\s\S]*?import\('([^']+)'\)/g;

/** What both kinds of page begin with. It loads the main window too, which no overlay ever does. */
const ENTRY = 'src/main.tsx';
const MAIN_WINDOW = 'src/app/index.tsx';
const CHAT_OVERLAY = 'src/features/chat/overlays/ChatOverlay.tsx';

/** The first modules of the pages that speak the streamer's language, or the viewers'. */
function rootsOf(kind: 'app' | 'overlay') {
  const named = globSync('src/features/**/view.ts', { cwd: ROOT }).flatMap(path => {
    const file = path.replaceAll('\\', '/');
    return [...readFileSync(join(ROOT, file), 'utf8').matchAll(VIEW)]
      .filter(([, name]) => languageKind(readAddress(`?view=${name}`)) === kind)
      .map(([, , page]) => posix.join(posix.dirname(file), page!));
  });
  const pages = kind === 'app' ? globSync('src/features/**/pages.ts', { cwd: ROOT }) : [];
  return [ENTRY, kind === 'app' ? MAIN_WINDOW : CHAT_OVERLAY, ...named, ...pages];
}

function textsBehind(sources: Map<string, Source>, kind: 'app' | 'overlay') {
  const seen = new Set(kind === 'overlay' ? [MAIN_WINDOW] : []);
  const keys = new Set<string>();
  const waiting = rootsOf(kind).map(path => path.replaceAll('\\', '/'));
  for (let file = waiting.pop(); file !== undefined; file = waiting.pop()) {
    if (seen.has(file)) continue;
    seen.add(file);
    const { uses = [], imports = [] } = sources.get(file) ?? {};
    for (const { key } of uses) keys.add(key);
    waiting.push(...imports);
  }
  return keys;
}

/** Answers the part that a text belongs to. */
export function readPlaces(sources: Map<string, Source>) {
  const overlay = textsBehind(sources, 'overlay');
  const app = textsBehind(sources, 'app');
  for (const [file, { uses }] of sources) {
    if (file.startsWith('desktop/')) for (const { key } of uses) app.add(key);
  }
  return (key: string): Place => (!overlay.has(key) ? 'app' : app.has(key) ? 'common' : 'overlay');
}
