import { apiRequest } from '../services/api.ts';
import { isPreview } from './useOverlay.ts';

const FRESH_MS = 2000;

let askedAt = Number.NEGATIVE_INFINITY;
let answer: Promise<ReadonlySet<string>>;

/** The overlays that are open anywhere else than in a preview. */
function openOverlays() {
  if (performance.now() - askedAt < FRESH_MS) return answer;
  askedAt = performance.now();
  answer = apiRequest('GET /api/preflight/overlays').then(
    ({ clients }) => new Set(clients.filter(client => !client.isPreview).map(({ kind }) => kind)),
    () => new Set<string>(),
  );
  return answer;
}

/**
 * Whether this page sounds for what has happened. OBS takes the app's sounds along: the streamer's preview leaves them to
 * a source that has one of these `kinds` open, but for tests that nobody else draws.
 */
export async function isHeardHere(kinds: readonly string[], { previewOnly = false } = {}) {
  if (!isPreview || previewOnly) return true;
  const open = await openOverlays();
  return !kinds.some(kind => open.has(kind));
}
