import { createHmac, randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { holdsKeyId, KEY_ID } from '#shared/keyId.ts';
import { type Members, toText } from '#shared/settings/rules.ts';
import { writeWholeSync } from '../lib/files.ts';
import { changeKeys, changeRequest, changeTexts, userOf, withoutKeys } from './requestKeys.ts';
import { replaceMembers } from './secrets.ts';

const SECRET_BYTES = 32;
/** Then they are forgotten. Those of the settings are found again. */
const MOST = 100_000;
/** No key has this letter, which no font has either. */
const EDGE = '\uE000';

/** A reply of the bot without the web pages that it can't ask for want of their key. */
export const withoutLostPages = (reply: string): string =>
  toText(changeRequest(reply, 'response', '', page => (holdsKeyId(toText(page.url)) ? { url: '' } : page)));

/** Made once and kept, since pages outlive a restart of the app. Nobody can guess a key by its id without it. */
function readSecret(path: string) {
  try {
    const kept = readFileSync(path);
    if (kept.length === SECRET_BYTES) return kept;
  } catch {
    // The first start, or an unreadable file.
  }
  const made = randomBytes(SECRET_BYTES);
  try {
    writeWholeSync(path, made, { mode: 0o600 });
  } catch (error) {
    console.warn('[store] the names of keys last until the app closes:', (error as Error).message);
  }
  return made;
}

interface Deps {
  settings: () => object;
  /** Where its secret is kept. */
  path: () => string;
}

/**
 * Pages see a key of a web request as `{key.ID}`, and may put that wherever they like. It stands for this key and the
 * website that it was saved for: no other one is ever sent it.
 */
export function createKeyIds({ settings, path }: Deps) {
  const known = new Map<string, { key: string; site: string }>();
  /** The other way round, which spares most of the work. */
  const ids = new Map<string, string>();
  let secret: Buffer | null = null;

  function idOf(key: string, site: string) {
    const text = `${site}\n${key}`;
    const old = ids.get(text);
    if (old) return old;
    secret ??= readSecret(path());
    const id = createHmac('sha256', secret).update(text).digest('hex').slice(0, 12);
    if (ids.size >= MOST) {
      ids.clear();
      known.clear();
    }
    ids.set(text, id);
    known.set(id, { key, site });
    return id;
  }

  function hideKeys(request: Members) {
    const site = userOf(request);
    return changeKeys(request, key => key && `{key.${idOf(key, site)}}`);
  }

  const inRequests = <T>(tree: T, change: (request: Members) => Members): T =>
    replaceMembers(tree, '', '', (value, name, parent) => changeRequest(value, name, parent, change));
  const hide = <T>(tree: T) => inRequests(tree, hideKeys);

  function giveBack() {
    let isLearnt = false;
    function find(id: string) {
      // Since this start no page was shown it.
      if (!known.has(id) && !isLearnt) hide(settings());
      isLearnt = true;
      return known.get(id);
    }
    return (request: Members) => {
      const site = userOf(request);
      return changeTexts(request, (text, member) => {
        const filled = (edge: string) =>
          text.replace(KEY_ID, (whole, id: string) => {
            const found = find(id);
            return found?.site === site ? edge + found.key + edge : whole;
          });
        // Where no key would be looked for, pages could read it.
        return withoutKeys(filled(EDGE), member).includes(EDGE) ? text : filled('');
      });
    };
  }

  return {
    /** A member with an id for each key. Undefined where it is no web request, and quotes none. */
    hide: (value: unknown, name: string, parent: string) => changeRequest(value, name, parent, hideKeys),
    /** Puts the keys in where their ids stand, for the website that each was saved for. */
    restore: <T>(tree: T) => inRequests(tree, giveBack()),
    restoreOne: (request: Members) => giveBack()(request),
  };
}
