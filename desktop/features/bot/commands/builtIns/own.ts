/*
 * Adds, changes and deletes custom commands from a chat line. Each handler reads the name,
 * compares it without regard to case with the current list, and hands the change to `custom`,
 * whose result decides between a confirmation and `NOT_SAVED`.
 */
import type { Handler } from '../call.ts';
import type { CustomCommands } from '../customCommands.ts';

const NOT_SAVED = "That couldn't be saved. Try again.";

/** A name and the rest, which may run over several lines. */
function read(argument: string) {
  // Without a response the whole pattern fails and both parts stay empty, so the callers need to
  // test only the response. "hi Hello there" gives "hi" and "Hello there".
  const [, word = '', response = ''] = /^(\S+)\s+(\S.*)$/s.exec(argument) ?? [];
  return { name: named(word), response };
}
/**
 * An empty word stays empty, so that `delcom` can tell that no name was given.
 */
const named = (word: string) => (!word || word.startsWith('!') ? word : `!${word}`);
const same = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

/** How moderators change the streamer's own commands from chat. */
export const createOwnCommands = (custom: CustomCommands) =>
  ({
    addcom({ argument }) {
      const { name, response } = read(argument);
      if (!response) return 'Usage: !addcom !name <response>';
      if (custom.list().some(command => same(command.name, name))) {
        return `${name} already exists: use !editcom.`;
      }
      if (custom.room() <= 0) return `${name} wasn't added: there is no room for more commands.`;
      return custom.add([{ name, response }]) > 0 ? `Added ${name}.` : NOT_SAVED;
    },
    editcom({ argument }) {
      const { name, response } = read(argument);
      if (!response) return 'Usage: !editcom !name <response>';
      const commands = custom.list();
      const index = commands.findIndex(command => same(command.name, name));
      if (index < 0) return `${name} doesn't exist: use !addcom.`;
      // `with` copies the list, and the spread keeps the command's other fields and the stored
      // spelling of its name.
      const saved = custom.persistCustom(commands.with(index, { ...commands[index]!, response }));
      return saved ? `Updated ${name}.` : NOT_SAVED;
    },
    delcom({ words }) {
      const name = named(words[0] ?? '');
      if (!name) return 'Usage: !delcom !name';
      const commands = custom.list();
      const left = commands.filter(command => !same(command.name, name));
      // Nothing was filtered out, so there is nothing to save.
      if (left.length === commands.length) return `${name} doesn't exist.`;
      return custom.persistCustom(left) ? `Deleted ${name}.` : NOT_SAVED;
    },
  }) satisfies Record<string, Handler>;
