/*
 * Carries bug reports from the website's pages to its server. Pictures go up as raw bytes and come
 * back as a file with an id, and the report itself goes as JSON. Both pass through `post`, which
 * adds this browser's key and turns each failed request into an `ApiError`.
 */
import { toText } from '#shared/settings/rules.ts';
import type { BugTransport } from '../../features/bugReport/transport.ts';
import { ApiError, appAnsweredText, appNotRunningText } from '../../services/api.ts';
import { siteErrorWording } from '../../services/siteApi.ts';
import { keep, recall } from '../../services/stored.ts';

const KEY = 'sd-bug-key';

/** Tells this browser's reports from others. */
function bugInstallKey(): string {
  const kept = recall(KEY) ?? '';
  // A stored value of any other shape is replaced by a new key.
  if (/^[\w-]{24,128}$/.test(kept)) return kept;
  // 24 bytes make exactly 32 base64 characters without "=" padding. With "+" and "/" swapped, the
  // key passes the pattern above at the next visit.
  const bytes = crypto.getRandomValues(new Uint8Array(24));
  const made = btoa(String.fromCharCode(...bytes))
    .replaceAll('+', '-')
    .replaceAll('/', '_');
  keep(KEY, made);
  return made;
}

async function post<Answer>(path: string, type: string, body: BodyInit): Promise<Answer> {
  const headers = { 'content-type': type, 'x-bug-key': bugInstallKey() };
  const response = await fetch(path, { method: 'POST', headers, body }).catch(() => null);
  // Status 0 means that no response came at all.
  if (!response) throw new ApiError(appNotRunningText(), 0);
  // A body that isn't JSON becomes null and counts as a failure below, even with a good status.
  const answer = await response.json().catch(() => null);
  const { ok, status } = response;
  if (ok && answer && !answer.error) return answer;
  throw new ApiError(
    siteErrorWording(toText(answer?.error), status) || appAnsweredText(status),
    status,
    answer,
  );
}

/** From a page of the service's website, which reports for itself. */
export const webBugTransport = (page = location.pathname): BugTransport => ({
  async upload(picture) {
    const name = encodeURIComponent(picture.name || 'picture.png');
    const path = `/api/bugs/files?name=${name}`;
    return (await post<{ file: { id: string } }>(path, 'application/octet-stream', picture)).file;
  },
  // These fields stand behind the spread, so they win over fields of the same name in `report`.
  send: report =>
    post(
      '/api/bugs',
      'application/json',
      JSON.stringify({
        ...report,
        source: 'web',
        page,
        app: { browser: navigator.userAgent.slice(0, 200) },
      }),
    ),
});
