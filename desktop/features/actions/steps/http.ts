import { holdsKeyId } from '#shared/keyId.ts';
import { isText, membersOf, toText } from '#shared/settings/rules.ts';
import { ACTION_CALLER, CALLER_HEADER } from '../../../lib/caller.ts';
import { orElse } from '../../../lib/guard.ts';
import { knockOutside } from '../../../lib/outside.ts';
import { inAddress } from '../../../lib/viewersWords.ts';
import { hostVariables, type Store, withoutKeys } from '../../../store/index.ts';
import { type Insert, type Place, TOKEN } from '../expand.ts';
import { viewersNameHost } from './othersWords.ts';
import type { Steps } from './step.ts';

const TIMEOUT_MS = 15_000;
const FOR_VIEWERS = 'http: viewers can choose who gets the key';
const LACKS_KEY = 'http: no key is known for this website';

/** What the streamer has stored may be a whole address, or name its host. */
const addressPart: Insert = (value, name, before) => {
  const isStored = name.startsWith('var.');
  if (isStored && !before.trim()) return value;
  return inAddress(value, before) || (isStored ? encodeURIComponent(value.toWellFormed()) : '');
};

const JSON_START = /^\s*[[{]\s*["\]}]/;
/** A token alone would be read as a number, and is no JSON yet. */
const isJson = (template: string) =>
  JSON_START.test(template) ||
  orElse(false, () => typeof JSON.parse(template.replace(TOKEN, '0')) !== 'number');

function bodyPlace(template: string, type: string): Place {
  if (type.includes('x-www-form-urlencoded')) return 'url';
  return isJson(template) ? 'json' : 'raw';
}

function headersOf(given: unknown): Headers {
  const headers = new Headers({ 'content-type': 'application/json' });
  const read: unknown = isText(given) ? orElse({}, () => JSON.parse(given)) : given;
  for (const [name, value] of Object.entries(membersOf(read))) {
    try {
      headers.set(name, toText(value));
    } catch {
      // The reason would quote the value, which may be a key.
      throw new Error(`the header "${name}" can't be sent`);
    }
  }
  headers.set(CALLER_HEADER, ACTION_CALLER);
  return headers;
}

export const createHttpSteps = ({ store }: { store: Pick<Store, 'settings'> }): Steps => ({
  async http({ step, stored, fill, log, failed }) {
    // An id that the store puts no key in for.
    if (holdsKeyId(JSON.stringify([step.url, step.headers, step.body]))) return failed(LACKS_KEY);
    const { items } = store.settings.actions;
    if (hostVariables(step).some(name => viewersNameHost(name, items))) return failed(FOR_VIEWERS);
    const method = stored('method').toUpperCase() || 'GET';
    const address = fill('url', addressPart).trim();
    // A failure becomes a notice, which may pop up in the middle of the stream.
    const shown = withoutKeys(address);
    try {
      const headers = headersOf(step.headers);
      const place = bodyPlace(stored('body'), headers.get('content-type') ?? '');
      const body = method === 'GET' || method === 'HEAD' ? undefined : fill('body', place);
      const init = { method, headers: Object.fromEntries(headers), body, timeoutMs: TIMEOUT_MS };
      log(`http ${method} ${shown} -> ${await knockOutside(address, init)}`);
    } catch (error) {
      const { message, cause } = error as Error;
      if ((cause as Error | undefined)?.name === 'TimeoutError') {
        failed(`http timeout (>${TIMEOUT_MS / 1000}s): ${method} ${shown}`);
      } else failed(`http error: ${message}`);
    }
  },
});
