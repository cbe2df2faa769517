/*
 * Tells why a single command gets no answer, as a text for the streamer. The checks run from the
 * command itself outwards: switched off, no name, a word shared with a built-in command, a word
 * shared with an earlier one. The first that fits decides.
 */
import { triggersFor } from '#shared/commandWords.ts';
import type { CustomCommand } from '#shared/settings/sendaroBot/commands.ts';
import { t } from '../../../i18n/index.ts';

type Named = Pick<CustomCommand, 'name' | 'aliases' | 'enabled'>;

/** Why one of the streamer's commands never answers; empty when it does. Built-in commands get each line first. */
export function nameClash<Own extends Named>(
  command: Own,
  all: readonly Own[],
  builtIns: readonly Named[],
): string {
  if (!command.enabled) return '';
  if (!command.name.trim()) {
    return t("Type a name, like !discord. Until then this command doesn't answer.");
  }
  const words = new Set(triggersFor(command));
  const sharedWith = (others: readonly Named[]) =>
    others
      .filter(({ enabled }) => enabled)
      .flatMap(triggersFor)
      .find(word => words.has(word));

  const builtIn = sharedWith(builtIns);
  if (builtIn) {
    return t(
      '{word} is a built-in command, and it answers first. Pick another name, or turn the built-in off below.',
      { word: builtIn },
    );
  }
  // Only commands before this one can take its words. indexOf compares by reference, so command
  // has to be the very object that is in all, not a copy.
  const earlier = sharedWith(all.slice(0, all.indexOf(command)));
  return earlier
    ? t('{word} is already one of your commands above, so this one never answers. Pick another name.', {
        word: earlier,
      })
    : '';
}
