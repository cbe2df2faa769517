import type { SendaroService } from '../connectors/sendaroService.ts';
import type { Payload } from './crashLogger.ts';
import { scrub } from './privacy.ts';

const MAX_A_RUN = 5;

interface Deps {
  service: Pick<SendaroService, 'send'>;
  version: string;
  /** Asked before every send; practice copies and tests say no. */
  enabled: () => boolean;
}

export interface CrashEntry {
  message?: unknown;
  stack?: unknown;
  /** The page's chain of components, the innermost first. */
  componentStack?: unknown;
  url?: unknown;
  source?: string;
}

const text = (value: unknown) => String(value ?? '');
const oneLine = (value: string) => value.replace(/\s+/g, ' ').trim();

function pageOf(url: unknown) {
  const view = URL.canParse(text(url)) && new URL(text(url)).searchParams.get('view');
  return view ? `app/${view}` : 'app';
}

/** "ChatList (http://127.0.0.1…)" is only "ChatList". */
const innermost = (componentStack: unknown) =>
  text(componentStack)
    .trim()
    .split('\n', 1)[0]!
    .replace(/\s*\(https?:\/\/[^)]*\)/i, '')
    .trim();

/**
 * Tells the maker of each distinct crash once a run: the error and its place in the code, nothing of the
 * streamer's. Answers whether a summary went out; nobody waits for its way.
 */
export function createCrashToOwner({ service, version, enabled }: Deps) {
  const sent = new Set<string>();

  return (entry: CrashEntry): boolean => {
    try {
      if (!enabled()) return false;
      const message = oneLine(scrub(entry.message)).slice(0, 300);
      if (!message || sent.has(message) || sent.size >= MAX_A_RUN) return false;
      sent.add(message);

      const part = innermost(entry.componentStack);
      const source = `Sendaro app ${version}: ${entry.source || 'renderer'}${part && `, ${part}`}`;
      const body = {
        message,
        source: source.slice(0, 300),
        stack: scrub(entry.stack).slice(0, 1200),
        page: pageOf(entry.url),
      };
      service.send('POST /api/client-error', { body }).catch(() => {});
      return true;
    } catch {
      return false;
    }
  };
}
export type CrashToOwner = ReturnType<typeof createCrashToOwner>;

/**
 * The summary of a crash record of the main process, or null for any other. Pages report theirs themselves,
 * and their records, which carry the page's address, pass the same listeners.
 */
export function mainProcessCrash(crash: Payload): CrashEntry | null {
  const own = crash.kind === 'uncaughtException' || crash.kind === 'unhandledRejection';
  return own && !Object.hasOwn(crash, 'url') ? { ...crash, source: `main ${crash.kind}` } : null;
}
