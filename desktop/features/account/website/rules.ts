import type { Translate } from '#shared/platforms/capabilities.ts';
import { readEdits } from '#shared/settings/edits.ts';
import { cut, isObject, isText, own, toText } from '#shared/settings/rules.ts';
import { plainPath } from '../../../lib/plainPath.ts';
import { savedEdits, savedSections } from './settings.ts';
import { CLOUD_POSTS, READS, WRITES } from './whatWebsiteMay.ts';

export interface WebsiteRequest {
  method: string;
  path: string;
  body: unknown;
}
type Judged =
  | { ok: true; method: string; path: string; body?: unknown; refused?: Refused }
  | { ok: false; status: number; error: string };

/** Of the edits of one save, those that may not be made from there. */
interface Refused {
  refused: number[];
  why: string;
}

interface Deps {
  /** Whether the streamer lets the website change anything. */
  allowEdits: () => boolean;
  /** As pages on this PC see them. */
  settings: () => object;
  t: Translate;
}

const TEST_FIELDS = ['type', 'platform', 'user', 'value', 'giftName', 'text'];

/** The Alerts page's test, made anew of the few fields that it may have. Null for anything else. */
function testAlert(body: unknown) {
  const sent = own(body, 'message');
  const { type, platform } = isObject(sent) ? sent : {};
  if (!isText(type) || !isText(platform)) return null;
  if (!/^[a-z_]{1,24}$/.test(type) || !/^[a-z]{1,24}$/.test(platform)) return null;
  const now = Date.now();
  const fields = TEST_FIELDS.map(name => [name, own(sent, name)] as const).filter(([, value]) =>
    isText(value),
  );
  return {
    message: {
      kind: 'event',
      timestamp: now,
      id: `alertbox-test-${now}`,
      ...Object.fromEntries(fields.map(([name, value]) => [name, cut(toText(value), 100)])),
    },
  };
}

const sendsInCloud = (settings: object) => own(own(settings, 'relay'), 'where') === 'cloud';

/** The only gate between a browser that is signed in to the streamer's account and this PC. */
export function createWebsiteRules({ allowEdits, settings, t }: Deps) {
  const refuse = (status: number, error: string): Judged => ({ ok: false, status, error });
  const onPc = () => t("Change this in the Sendaro app on your PC: it can't be changed from the website.");
  const notFromThere = () => refuse(403, onPc());

  function mayWrite(method: string, path: string) {
    const isIt = (pattern: RegExp) => pattern.test(path);
    if (Object.hasOwn(WRITES, method) && WRITES[method]!.some(isIt)) return true;
    return method === 'POST' && CLOUD_POSTS.some(isIt) && sendsInCloud(settings());
  }

  return (request: WebsiteRequest): Judged => {
    const method = request.method.toUpperCase();
    const plain = plainPath(request.path);
    if (!plain || /\.\.|\/\/|%2e/i.test(plain.path)) return refuse(400, t("That isn't a page of the app."));
    const { path, search } = plain;
    const allowed = { ok: true, method, path: path + search } as const;

    if (method === 'GET' || method === 'HEAD') {
      if (READS.some(pattern => pattern.test(path))) return allowed;
      return refuse(403, t("The website can't read that from your PC. Open it in the app."));
    }
    if (!mayWrite(method, path)) return notFromThere();
    if (!allowEdits()) {
      return refuse(403, t('Changes from the website are turned off in the app (Data page).'));
    }
    if (path === '/api/settings' && method === 'PATCH') {
      const { edits, refused } = savedEdits(readEdits(request.body), settings());
      if (refused.length === 0) return { ...allowed, body: { edits } };
      return edits.length === 0
        ? notFromThere()
        : { ...allowed, body: { edits }, refused: { refused, why: onPc() } };
    }
    if (path === '/api/settings') {
      const body = savedSections(request.body, settings());
      // "Saved" would be a lie.
      return Object.keys(body).length > 0 ? { ...allowed, body } : notFromThere();
    }
    if (path !== '/api/chat/inject') return { ...allowed, body: request.body };
    const body = testAlert(request.body);
    // While tests are locked, only the editor's preview draws it.
    return body ? { ...allowed, path: `${path}?asTest=1`, body } : refuse(400, t("That isn't a test alert."));
  };
}
export type WebsiteRules = ReturnType<typeof createWebsiteRules>;
