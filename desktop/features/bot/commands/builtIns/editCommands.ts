/*
 * Lets chat add, change and delete the streamer's custom commands. The typed line is split into a
 * name and a reply, and the name is compared with every word that already sets something off. A
 * reply must come through the settings' own rules uncut and must not trigger anything reserved for
 * the broadcaster. Only then is the list saved, and each refusal is returned as a sentence that
 * says why.
 */
import type { Words } from '#shared/amountWords.ts';
import { actionCommand, speechCommands } from '#shared/chatCommands/allCommands.ts';
import { calls, readLine } from '#shared/chatCommands/calls.ts';
import { cmdAllowsPlatform, triggerOf, triggersFor } from '#shared/commandWords.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { msg } from '#shared/msg.ts';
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
  viewerWords: Pick<Words, 't'>;
}

type Command = Pick<CustomCommand, 'enabled' | 'name'> &
  Partial<Pick<CustomCommand, 'aliases' | 'platforms'>>;

const NOT_SAVED = msg("That couldn't be saved. Try again.");

/** A name and the rest, which may run over several lines. */
function read(argument: string) {
  // The s flag lets the reply span lines. Without a reply nothing matches and both parts are
  // empty, which the callers answer with the usage.
  const [, word = '', response = ''] = /^(\S+)\s+(\S.*)$/s.exec(argument) ?? [];
  return { name: named(word), response: ownWords(response) };
}
/**
 * Gives a name exactly one leading "!": "hi" and "！hi" both become "!hi". The lookahead leaves an
 * empty name empty, so that delcom can still tell that none was given.
 */
const named = (word: string) => word.replace(/^[!！]?(?=.)/s, '!');
const same = (a: string, b: string) => triggerOf(a) === triggerOf(b);

/** Why it wouldn't be kept as it was typed; empty when it would. */
function whyCut(name: string, response: string) {
  // Runs the command through the rules that settings are kept by and compares: whatever comes back
  // changed would have been stored differently from what was typed.
  const kept = customCommand({ name, response });
  if (kept?.name !== name) return msg('That name is too long.');
  return kept.response === response ? '' : msg('That reply is too long.');
}

const KEPT = msg('That reply would set off what is kept for the streamer.');

/** How moderators change the streamer's own commands from chat. */
export function createEditCommands({ store, custom, viewerWords: { t } }: Deps) {
  /** Of two commands with one word, only the first ever answers. */
  function whoAnswers(name: string, platform: string) {
    // A command that is disabled or doesn't run on this platform leaves its words free.
    const answers = (command: Command) =>
      command.enabled && cmdAllowsPlatform(command, platform) && triggersFor(command).includes(name);
    if (speechCommands(store.settings).some(({ words }) => words.includes(name)))
      return t('a read-aloud command');
    if (Object.values(store.settings.sendaroBot.commands).some(answers)) return t('a built-in command');
    // The callers have already ruled out a command of this very name, so a match here comes from
    // another of its words.
    const other = custom.list().find(answers);
    return other && t('another word for {command}', { command: other.name });
  }

  /** Why none of the streamer's own commands is changed. */
  function whyNone(name: string, platform: string, command = '') {
    // The name may still do something, as an alias or a built-in, and then saying that it doesn't
    // exist would be wrong.
    const taken = whoAnswers(triggerOf(name), platform);
    if (taken) return t('{name} is {taken}.', { name, taken });
    return command
      ? t("{name} doesn't exist: use {command}.", { name, command })
      : t("{name} doesn't exist.", { name });
  }

  /** The bot may post as the streamer, and whoever reads it on another PC obeys. */
  function isKept(response: string, message: ShownMessage) {
    // The broadcaster may set off everything anyway, so any reply is fine.
    if (rolesOf(message).broadcaster) return false;
    const { actions, sendaroBot } = store.settings;
    const triggers = actions.items.flatMap(action => itemsOf(action.triggers));
    const commands = [...Object.values(sendaroBot.commands), ...custom.list()];
    const isOpen = (one: unknown) => own(one, 'permission') !== 'broadcaster';
    // Action triggers and commands are brought to one shape with their words. Disabled commands
    // are included, so switching one on later can't make a stored reply set it off.
    const kept = [
      ...triggers.filter(one => !isOpen(one)).map(one => actionCommand('', own(one, 'params'))),
      ...commands.filter(one => !isOpen(one)).map(one => ({ words: triggersFor(one) })),
    ];
    const line = readLine(withoutAction(response));
    // Whoever calls it says how the command goes on.
    const [start = ''] = line.joined.split(/[{$]/, 1);
    // A reply such as "!ti{user}" is only complete once it is called. Its fixed start "!ti" could
    // grow into a reserved "!title", so every word that begins with it counts as a hit. Without a
    // "!" at the front this isn't looked at.
    const isOpenEnded = start.startsWith('!') && start !== line.joined;
    return kept.some(
      command =>
        calls(line, command) !== undefined ||
        (isOpenEnded && command.words.some(word => word.replace(/\s+/g, ' ').startsWith(start))),
    );
  }

  // The streamer can rename the built-in commands, so hints show the name that works now.
  const typed = (command: BuiltInName) => triggerOf(store.settings.sendaroBot.commands[command].name);

  return {
    addcom({ called: command, argument, message }) {
      const { name, response } = read(argument);
      if (!response) return t('Usage: {command} !name <response>', { command });
      // Looks at disabled commands too: the name is taken even if nothing answers to it at the
      // moment.
      if (custom.list().some(one => same(one.name, name))) {
        return t('{name} already exists: use {command}.', { name, command: typed('editcom') });
      }
      // Must follow the check above, or an existing command would be reported as another word for
      // itself.
      const taken = whoAnswers(triggerOf(name), message.platform);
      if (taken) return t('{name} is {taken}: pick another name.', { name, taken });
      const tooLong = whyCut(name, response);
      if (tooLong) return t(tooLong);
      if (isKept(response, message)) return t(KEPT);
      if (custom.room() <= 0) return t("{name} wasn't added: there is no room for more commands.", { name });
      return custom.add([{ name, response }]) > 0 ? t('Added {name}.', { name }) : t(NOT_SAVED);
    },
    editcom({ called: command, argument, message }) {
      const { name, response } = read(argument);
      if (!response) return t('Usage: {command} !name <response>', { command });
      const commands = custom.list();
      const index = commands.findIndex(one => same(one.name, name));
      if (index < 0) return whyNone(name, message.platform, typed('addcom'));
      // Checked with the stored name, not the typed one, so that a different spelling isn't
      // reported as a name that is too long.
      const tooLong = whyCut(commands[index]!.name, response);
      if (tooLong) return t(tooLong);
      if (isKept(response, message)) return t(KEPT);
      // Works on a copy of the list and replaces the reply alone: aliases, platforms and
      // permission stay as they were.
      const saved = custom.persistCustom(commands.with(index, { ...commands[index]!, response }));
      return saved ? t('Updated {name}.', { name }) : t(NOT_SAVED);
    },
    delcom({ called: command, words, message }) {
      const name = named(words[0] ?? '');
      if (!name) return t('Usage: {command} !name', { command });
      const commands = custom.list();
      // Removes every command of that name, should there be more than one.
      const left = commands.filter(one => !same(one.name, name));
      // Nothing was filtered out, so there is nothing to save; an alias ends up here as well, and
      // the answer names the command it belongs to.
      if (left.length === commands.length) return whyNone(name, message.platform);
      return custom.persistCustom(left) ? t('Deleted {name}.', { name }) : t(NOT_SAVED);
    },
  } satisfies Record<string, Handler>;
}
