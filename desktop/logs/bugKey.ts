import { randomBytes } from 'node:crypto';
import { isText, own } from '#shared/settings/rules.ts';
import type { Secrets } from '../shell/index.ts';

const isKey = (text: string) => /^[\w-]{24,128}$/.test(text);

/**
 * This PC's key for the bug intake, and the form in which it is stored: whoever holds it can read the
 * conversations about this PC's reports.
 */
export function openBugKey(saved: unknown, secrets: Secrets): { key: string; stored: unknown } {
  const sealed = own(saved, 'data');
  const fresh = () => randomBytes(24).toString('base64url');

  if (!secrets.available()) {
    console.warn(
      "[bugs] this PC's protected storage can't be used: reports sent now can't be followed later",
    );
    // A storage that is only locked right now opens the old key again at the next start.
    return { key: isText(saved) && isKey(saved) ? saved : fresh(), stored: isText(sealed) ? saved : null };
  }
  if (isText(sealed)) {
    try {
      const key = secrets.open(sealed);
      if (isKey(key)) return { key, stored: saved };
    } catch (error) {
      console.warn("[bugs] this PC's key can't be opened, so it gets a new one:", (error as Error).message);
    }
  }
  const key = isText(saved) && isKey(saved) ? saved : fresh();
  return { key, stored: { _enc: 'v1', data: secrets.seal(key) } };
}
