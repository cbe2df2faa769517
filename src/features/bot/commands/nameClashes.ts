/*
 * Works out in one pass, for a whole list of commands, which of them can't answer and why. The
 * words of read-aloud and of the enabled built-in commands are collected up front; those of the
 * streamer's own gather in taken as the pass goes on, so the order of the list matters. The result
 * has one text per command, at the same index.
 */
import type { ChatCommand } from '#shared/chatCommands/calls.ts';
import { triggersFor } from '#shared/commandWords.ts';
import type { CustomCommand } from '#shared/settings/sendaroBot/commands.ts';
import { t } from '../../../i18n/index.ts';

type Named = Pick<CustomCommand, 'name' | 'enabled'> & { aliases?: readonly string[] };

/**
 * Why each of the streamer's commands never answers; empty where it does. Read-aloud gets each line first, then the
 * built-in commands, then the streamer's own in their order.
 */
export function nameClashes(
  own: readonly Named[],
  builtIns: readonly Named[],
  spoken: readonly Pick<ChatCommand, 'words'>[],
): string[] {
  const spokenWords = new Set(spoken.flatMap(({ words }) => words));
  const builtInWords = new Set(builtIns.filter(({ enabled }) => enabled).flatMap(triggersFor));
  const taken = new Set<string>();

  return own.map(command => {
    // Returns before its words are added to taken, so a command that is off blocks no later one.
    if (!command.enabled) return '';
    const words = triggersFor(command);
    const readAloud = words.find(word => spokenWords.has(word));
    const builtIn = words.find(word => builtInWords.has(word));
    // Has to be looked up before the loop below adds this command's own words; otherwise every
    // command would clash with itself.
    const earlier = words.find(word => taken.has(word));
    for (const word of words) taken.add(word);
    if (!command.name.trim()) {
      return t("Type a name, like !discord. Until then this command doesn't answer.");
    }
    if (readAloud) {
      return t(
        '{word} is a read-aloud command, and it answers first. Pick another name, or change it under TTS.',
        {
          word: readAloud,
        },
      );
    }
    if (builtIn) {
      return t(
        '{word} is a built-in command, and it answers first. Pick another name, or turn the built-in off below.',
        { word: builtIn },
      );
    }
    return earlier
      ? t('{word} is already one of your commands above, so this one never answers. Pick another name.', {
          word: earlier,
        })
      : '';
  });
}
