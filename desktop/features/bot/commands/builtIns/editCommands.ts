import { actionCommand, speechCommands } from '#shared/chatCommands/allCommands.ts';
import { calls, readLine } from '#shared/chatCommands/calls.ts';
import { cmdAllowsPlatform, triggerOf, triggersFor } from '#shared/commandWords.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { rolesOf } from '#shared/roles.ts';
import { itemsOf, own } from '#shared/settings/rules.ts';
import { type CustomCommand, customCommand } from '#shared/settings/sendaroBot/commands.ts';
import { withoutAction } from '../../../../lib/viewersWords.ts';
import type { Store } from '../../../../store/index.ts';
import { ownWords } from '../../import/ownWords.ts';
import type { BuiltInName, Handler } from '../call.ts';
import type { CustomCommands } from '../customCommands.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  custom: CustomCommands;
}

type Command = Pick<CustomCommand, 'enabled' | 'name'> &
  Partial<Pick<CustomCommand, 'aliases' | 'platforms'>>;

const NOT_SAVED = "That couldn't be saved. Try again.";

/** A name and the rest, which may run over several lines. */
function read(argument: string) {
  const [, word = '', response = ''] = /^(\S+)\s+(\S.*)$/s.exec(argument) ?? [];
  return { name: named(word), response: ownWords(response) };
}
const named = (word: string) => word.replace(/^[!！]?(?=.)/s, '!');
const same = (a: string, b: string) => triggerOf(a) === triggerOf(b);

/** Why it wouldn't be kept as it was typed; empty when it would. */
function whyCut(name: string, response: string) {
  const kept = customCommand({ name, response });
  if (kept?.name !== name) return 'That name is too long.';
  return kept.response === response ? '' : 'That reply is too long.';
}

const KEPT = 'That reply would set off what is kept for the streamer.';

/** How moderators change the streamer's own commands from chat. */
export function createEditCommands({ store, custom }: Deps) {
  /** Of two commands with one word, only the first ever answers. */
  function whoAnswers(name: string, platform: string) {
    const answers = (command: Command) =>
      command.enabled && cmdAllowsPlatform(command, platform) && triggersFor(command).includes(name);
    if (speechCommands(store.settings).some(({ words }) => words.includes(name)))
      return 'a read-aloud command';
    if (Object.values(store.settings.sendaroBot.commands).some(answers)) return 'a built-in command';
    const other = custom.list().find(answers);
    return other && `another word for ${other.name}`;
  }

  /** Why none of the streamer's own commands is changed. */
  function whyNone(name: string, platform: string, advice = '') {
    const taken = whoAnswers(triggerOf(name), platform);
    return taken ? `${name} is ${taken}.` : `${name} doesn't exist${advice}.`;
  }

  /** The bot may post as the streamer, and whoever reads it on another PC obeys. */
  function isKept(response: string, message: ShownMessage) {
    if (rolesOf(message).broadcaster) return false;
    const { actions, sendaroBot } = store.settings;
    const triggers = actions.items.flatMap(action => itemsOf(action.triggers));
    const commands = [...Object.values(sendaroBot.commands), ...custom.list()];
    const isOpen = (one: unknown) => own(one, 'permission') !== 'broadcaster';
    const kept = [
      ...triggers.filter(one => !isOpen(one)).map(one => actionCommand('', own(one, 'params'))),
      ...commands.filter(one => !isOpen(one)).map(one => ({ words: triggersFor(one) })),
    ];
    const line = readLine(withoutAction(response));
    // Whoever calls it says how the command goes on.
    const [start = ''] = line.joined.split(/[{$]/, 1);
    const isOpenEnded = start.startsWith('!') && start !== line.joined;
    return kept.some(
      command =>
        calls(line, command) !== undefined ||
        (isOpenEnded && command.words.some(word => word.replace(/\s+/g, ' ').startsWith(start))),
    );
  }

  const typed = (command: BuiltInName) => triggerOf(store.settings.sendaroBot.commands[command].name);

  return {
    addcom({ called, argument, message }) {
      const { name, response } = read(argument);
      if (!response) return `Usage: ${called} !name <response>`;
      if (custom.list().some(command => same(command.name, name))) {
        return `${name} already exists: use ${typed('editcom')}.`;
      }
      const taken = whoAnswers(triggerOf(name), message.platform);
      if (taken) return `${name} is ${taken}: pick another name.`;
      const tooLong = whyCut(name, response);
      if (tooLong) return tooLong;
      if (isKept(response, message)) return KEPT;
      if (custom.room() <= 0) return `${name} wasn't added: there is no room for more commands.`;
      return custom.add([{ name, response }]) > 0 ? `Added ${name}.` : NOT_SAVED;
    },
    editcom({ called, argument, message }) {
      const { name, response } = read(argument);
      if (!response) return `Usage: ${called} !name <response>`;
      const commands = custom.list();
      const index = commands.findIndex(command => same(command.name, name));
      if (index < 0) return whyNone(name, message.platform, `: use ${typed('addcom')}`);
      const tooLong = whyCut(commands[index]!.name, response);
      if (tooLong) return tooLong;
      if (isKept(response, message)) return KEPT;
      const saved = custom.persistCustom(commands.with(index, { ...commands[index]!, response }));
      return saved ? `Updated ${name}.` : NOT_SAVED;
    },
    delcom({ called, words, message }) {
      const name = named(words[0] ?? '');
      if (!name) return `Usage: ${called} !name`;
      const commands = custom.list();
      const left = commands.filter(command => !same(command.name, name));
      if (left.length === commands.length) return whyNone(name, message.platform);
      return custom.persistCustom(left) ? `Deleted ${name}.` : NOT_SAVED;
    },
  } satisfies Record<string, Handler>;
}
