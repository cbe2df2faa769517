import type { Answer } from '#shared/contract/index.ts';
import { type Part, startLanguage } from '../i18n/index.ts';
import { languageKind, readAddress } from './address.ts';

const PARTS = { app: ['app', 'overlay'], overlay: ['overlay'] } satisfies Record<string, Part[]>;

let newest = 0;

/**
 * Brings the page into the language that the streamer chose. Every save of the settings runs it again, once
 * for each socket of the page, and their answers may cross: only the newest run switches. A failure leaves
 * the language as it is.
 */
export async function languageBootstrap() {
  const run = ++newest;
  const kind = languageKind(readAddress());
  try {
    const response = await fetch('/api/language', { cache: 'no-store', signal: AbortSignal.timeout(2000) });
    if (!response.ok) return;
    const languages: Answer<'GET /api/language'> = await response.json();
    await startLanguage(languages[kind], PARTS[kind], () => run === newest);
  } catch {
    // The next settings frame tries again.
  }
}
