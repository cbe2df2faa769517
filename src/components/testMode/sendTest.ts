import { t } from '../../i18n/index.ts';
import { APP_BASE } from '../../services/address.ts';
import { toast } from '../../services/toast.ts';
import { testLockState, testsLockedText } from './lock.ts';

export interface TestCall {
  /** An address of the app with its query, such as "/api/simulate/like?count=12". */
  path: string;
  /** What the address takes beside its query. */
  body?: object;
  /** Draws the same in editors only, and works while tests are locked. */
  previewPath?: string;
  /** Tests are locked, as far as the page knows. */
  live: boolean | null;
  hasPreview?: boolean;
  /** What is sent, for the words of a failure. */
  what?: string;
}

async function post(path: string, body?: object) {
  const json = body && { headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) };
  const answer = await fetch(APP_BASE + path, { method: 'POST', ...json });
  const result: unknown = await answer.json().catch(() => null);
  const error = (result as { error?: unknown } | null)?.error;
  return { ok: answer.ok, status: answer.status, error: typeof error === 'string' ? error : '' };
}

function fail(text: string) {
  toast.error(text);
  return false;
}

/** Sends a made-up event down the road of real ones. Tells the streamer when it can't, and never throws. */
export async function sendTest({
  path,
  body,
  previewPath,
  live,
  hasPreview = false,
  what = t('the test'),
}: TestCall): Promise<boolean> {
  const preview = hasPreview ? previewPath : undefined;
  const state = testLockState(live, Boolean(preview));
  if (state === 'blocked') return fail(testsLockedText());
  try {
    let answer = await post(state === 'preview' && preview ? preview : path, body);
    if (answer.status === 403 && /production/i.test(answer.error)) {
      // Another window has locked the tests meanwhile.
      if (!preview || state === 'preview') return fail(testsLockedText());
      answer = await post(preview);
    }
    const { ok, status, error } = answer;
    if (ok) return true;
    if (status === 404) return fail(t('This test needs Sendaro restarted once to finish updating.'));
    return fail(
      error
        ? t('Could not send {what}: {error}', { what, error })
        : t('Could not send {what}: the app answered {status}', { what, status }),
    );
  } catch {
    return fail(t('Could not send {what}. Check that Sendaro is still running.', { what }));
  }
}
