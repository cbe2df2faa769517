import type { Answer } from '#shared/contract/index.ts';
import { apiRequest } from '../../services/api.ts';
import { createAnswer, type KeptAnswer, useKeptAnswer } from '../../services/useAnswer.ts';
import { takeCloudLink } from './cloudLink.ts';

const POLL_MS = 2000;

/** A sign-in that the streamer finishes in the browser. */
export interface BrowserSignIn
  extends Pick<
    Extract<Answer<'POST /api/relay/cloud/link/start'>, { ok: true }>,
    'code' | 'url' | 'oneClick'
  > {
  isReconnecting?: boolean;
}

/** One for the whole window: it goes on while the streamer looks at other pages. False once it is done. */
const begun: KeptAnswer<BrowserSignIn | false> = createAnswer<BrowserSignIn | false>(async () => {
  const answer = await apiRequest('POST /api/relay/cloud/link/poll');
  if (!answer.done)
    return { ...(begun.now().value as BrowserSignIn), isReconnecting: answer.retrying === true };
  takeCloudLink(answer.cloud);
  return false;
});

let timer: ReturnType<typeof setTimeout>;
function askSoon() {
  clearTimeout(timer);
  timer = setTimeout(async () => {
    await begun.ask();
    const { value, error } = begun.now();
    if (value && !error) askSoon();
  }, POLL_MS);
}

export async function startBrowserSignIn(url: string) {
  begun.set(await apiRequest('POST /api/relay/cloud/link/start', { body: { url } }));
  askSoon();
}

export function cancelBrowserSignIn() {
  clearTimeout(timer);
  begun.set(null);
  // Its code runs out by itself.
  apiRequest('POST /api/relay/cloud/link/cancel').catch(() => {});
}

/** Null while none is under way; then `error` says how the last one ended. */
export function useBrowserSignIn() {
  const { value, error, set } = useKeptAnswer(begun);
  return { waiting: error ? null : value || null, error: error?.message ?? '', forgetError: () => set(null) };
}
