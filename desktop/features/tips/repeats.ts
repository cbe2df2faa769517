import { toText } from '#shared/settings/rules.ts';
import { createSeen } from '../../lib/seen.ts';

const SEEN_MAX = 200;

/**
 * Tells what a service sends once more because our answer came late. Only what carries an id can be a repeat: two
 * viewers may well give the same with the same words.
 */
export function createRepeats() {
  const seen = createSeen(SEEN_MAX);
  return (id: unknown, sent: string) => toText(id) !== '' && !seen.add(sent);
}
