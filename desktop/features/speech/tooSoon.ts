import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { toNumber } from '#shared/settings/rules.ts';
import { limitOf } from './typedValues.ts';

/** No cooldown lasts longer. */
const HOUR_SEC = 60 * 60;
const PRUNE_MS = 10 * 60_000;

interface Line {
  platform: string;
  /** Whoever wrote it, as one person. */
  person: string;
  text: string;
}

const cooldownOf = ({ userCooldownSec }: ReadAloudRules) => Math.min(limitOf(userCooldownSec), HOUR_SEC);

/** There is one voice for all chats. */
const EVERYWHERE = '';
/** "GG!" is heard as "gg". */
const heard = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim() || text;

/** What was read last, of each platform and of all, and when each viewer was read. */
export function createReadMemory() {
  const lastLines = new Map<string, { text: string; at: number }>();
  const readAt = new Map<string, number>();
  let prunedAt = performance.now();

  return {
    /** Why this line isn't read so soon after another; null when it may be. */
    tooSoon(line: Line, rules: ReadAloudRules): string | null {
      const now = performance.now();
      const windowSec = Math.max(1, toNumber(rules.duplicateWindowSec ?? 60) || 0);
      const isSame = [line.platform, EVERYWHERE].some(place => {
        const last = lastLines.get(place);
        return last?.text === heard(line.text) && now - last.at < windowSec * 1000;
      });
      if (rules.skipDuplicate && isSame) return 'duplicate';
      const cooldownSec = cooldownOf(rules);
      const at = readAt.get(line.person);
      return at !== undefined && now - at < cooldownSec * 1000 ? `cooldown ${cooldownSec}s` : null;
    },

    note(line: Line, rules: ReadAloudRules) {
      const now = performance.now();
      for (const place of [line.platform, EVERYWHERE])
        lastLines.set(place, { text: heard(line.text), at: now });
      if (line.person && cooldownOf(rules) > 0) readAt.set(line.person, now);
      if (now - prunedAt < PRUNE_MS) return;
      prunedAt = now;
      for (const [person, at] of readAt) if (now - at > HOUR_SEC * 1000) readAt.delete(person);
    },
  };
}
