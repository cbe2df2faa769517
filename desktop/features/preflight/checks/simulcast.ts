/*
 * Turns the relay's readiness items into preflight results. It adds nothing when no simulcast is
 * in use, one warning when the items can't be had, one pass when they are all mere 'info', and
 * otherwise a result for each trouble.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { RelayCheckItem } from '#shared/relay/rules/index.ts';
import { inTime } from '../../../lib/inTime.ts';
import type { Add } from '../check.ts';
import type { Facts } from '../facts/index.ts';

const ANSWER_MS = 8000;

export interface SimulcastDeps {
  /** What the simulcast itself would have put right; null while nothing is sent through it. */
  readiness: () => Promise<readonly RelayCheckItem[] | null>;
  t: Translate;
}

/** Whether the stream reaches every platform that it is sent on to. */
export async function checkSimulcast({ readiness, t }: SimulcastDeps, { settings, obs }: Facts, add: Add) {
  const fix = { label: t('Open Platforms'), action: 'openSending' } as const;
  // A failure or timeout becomes undefined, which must stay apart from null: null ends the check
  // silently, undefined ends it with a warning.
  const items = await inTime(ANSWER_MS, readiness(), 'late').catch(() => undefined);
  if (items === null) return;
  if (!items) {
    const detail = t("Open Platforms to see whether they're ready.");
    return add('warn', t("Couldn't check the platforms that get your stream"), { detail, fix });
  }
  const troubles = items.filter(({ level }) => level !== 'info');
  if (troubles.length === 0) return add('pass', t('Your platforms are ready for your stream'));
  // An isOpen of null means unknown, so only a definite false blames 'obs'; otherwise the setting
  // picks between 'obsws' and 'obslink'.
  const noLink = obs.isOpen === false ? 'obs' : settings.actions.obs.enabled ? 'obsws' : 'obslink';
  for (const { id, level, title, detail, hideable } of troubles) {
    const causedBy = id === 'obs' ? noLink : undefined;
    const hide = { label: t("Don't show again"), action: 'hideReminder', id } as const;
    add(level === 'fix' ? 'fail' : 'warn', title, {
      detail,
      fix: hideable ? hide : fix,
      ...(causedBy && { causedBy }),
    });
  }
}
