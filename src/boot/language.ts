import type { Answer } from '#shared/contract/index.ts';
import { type Part, startLanguage, startViewersLanguage } from '../i18n/index.ts';
import { languageKind, readAddress } from '../services/pageAddress.ts';

const PARTS = { app: ['app', 'overlay'], overlay: ['overlay'] } satisfies Record<string, Part[]>;

/** A PC that has just started OBS and the app may be too busy for the first answer. */
const RETRY_MS = 3000;

let newest = 0;

/**
 * Brings the page into the language that the streamer chose. Every save of the settings runs it again, once
 * for each socket of the page, and their answers may cross: only the newest run switches. Without an answer the
 * language stays as it is for now. Ends once the page has its language.
 */
export async function languageBootstrap() {
  const run = ++newest;
  const kind = languageKind(readAddress());
  try {
    const response = await fetch('/api/language', { cache: 'no-store', signal: AbortSignal.timeout(2000) });
    if (!response.ok) return;
    const languages: Answer<'GET /api/language'> = await response.json();
    const isNewest = () => run === newest;
    await startLanguage(languages[kind], PARTS[kind], isNewest);
    if (kind === 'app') void startViewersLanguage(languages.overlay, isNewest);
  } catch {
    // Viewers would read English until somebody saves a setting.
    await new Promise(resolve => setTimeout(resolve, RETRY_MS));
    if (run === newest) await languageBootstrap();
  }
}
