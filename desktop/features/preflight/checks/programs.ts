/*
 * Compares the enabled entries of the streamer's program list with the names of running programs
 * and adds one result per entry. An empty list or an unreadable set of names ends it early with a
 * single result.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { sentences } from '#shared/sentences.ts';
import type { Add } from '../check.ts';
import type { Facts } from '../facts/index.ts';

/** Whether the programs that the streamer listed are open. */
export function checkPrograms({ t }: { t: Translate }, { settings, programs }: Facts, add: Add) {
  const wanted = settings.preflight.requiredApps.filter(({ enabled }) => enabled);
  if (wanted.length === 0) {
    const detail = t(
      'Add games or tools your stream needs open (e.g. LurkBait for !fish) with "Programs to check".',
    );
    return add('info', t('No required programs listed'), { detail });
  }
  // Tested after the empty list, so a failed read is mentioned only when there was something to
  // look for.
  if (!programs) {
    const detail = t("Required programs weren't checked.");
    return add('warn', t("Couldn't read the list of running programs"), { detail });
  }
  for (const { id, name, exe, path, reason } of wanted) {
    const words = { name };
    // "LurkBait.EXE" becomes "lurkbait", which is then looked up both bare and with ".exe". The
    // lookup matches only if the set holds lower-case names.
    const program = exe.toLowerCase().replace(/\.exe$/, '');
    const neededFor = reason && t('Needed for: {value}.', { value: reason });
    if (!program) {
      const detail = t('Pick its program under "Programs to check" so the check can find it.');
      add('warn', t('{name} has no program picked', words), { detail });
    } else if (programs.has(program) || programs.has(`${program}.exe`)) {
      add('pass', t('{name} is open', words), { detail: neededFor });
    } else {
      const detail = sentences([neededFor, t('Open it before you go live.')]);
      // The button needs a saved path, but it carries the entry's id, not the path itself.
      const fix = path ? ({ action: 'launchApp', id, label: t('Open it') } as const) : null;
      add('fail', t("{name} isn't open", words), { detail, fix });
    }
  }
}
