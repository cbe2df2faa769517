import { randomBytes } from 'node:crypto';
import { isText, own } from '#shared/settings/rules.ts';
import type { Secrets } from '../shell/index.ts';

const isKey = (value: unknown): value is string => isText(value) && /^[\w-]{24,128}$/.test(value);
const fresh = () => randomBytes(24).toString('base64url');

/**
 * This PC's key for the bug intake, and the form in which it is stored: whoever holds it can read the
 * conversations about this PC's reports.
 */
export function openBugKey(saved: unknown, secrets: Secrets): { key: string; stored: unknown } {
  const sealed = own(saved, 'data');
  const plain = isKey(saved) ? saved : fresh();
  if (!secrets.available()) {
    console.warn(
      "[bugs] this PC's protected storage can't be used: reports sent now can't be followed later",
    );
    // One that is only locked right now opens the old key again at the next start.
    return { key: plain, stored: isText(sealed) ? saved : null };
  }
  try {
    const key = isText(sealed) && secrets.open(sealed);
    if (isKey(key)) return { key, stored: saved };
  } catch (error) {
    console.warn("[bugs] this PC's key can't be opened, so it gets a new one:", (error as Error).message);
  }
  return { key: plain, stored: { _enc: 'v1', data: secrets.seal(plain) } };
}
