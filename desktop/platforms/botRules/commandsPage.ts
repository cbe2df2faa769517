import { triggerOf, worksOn } from '#shared/commandWords.ts';
import { worthListing } from '#shared/offInLoyalty.ts';
import type { Settings } from '#shared/settings/index.ts';
import { cut, type Switches } from '#shared/settings/rules.ts';

const COMMANDS_MAX = 260;
const CHARS_MAX = 90 * 1024;
const DESCRIPTION_MAX = 160;
const ALIASES_MAX = 5;
const PLATFORMS = ['twitch', 'kick', 'youtube', 'tiktok', 'instagram'];
const NAME = /^![^\s{}()$<>&"'`\\/]{1,30}$/;

/** What must not stand on a public page: markup, the bot's own tokens, and every address. */
const NO_WORDS = [
  /<[^>]*>/g,
  /[<>]/g,
  // Commands of other bots hold one token in another, and what follows the inner one may be a key.
  /\$\((?:[^()]|\((?:[^()]|\([^()]*\))*\))*\)/g,
  /\$\(.*/gs,
  /\{[^}]*\}/g,
  /%[a-z]+%/gi,
  /\b[a-z][a-z\d+.-]*:\/\/\S*/gi,
  /\bwww\.\S*/gi,
  /(?:[\p{L}\p{N}_-]+\.)+[a-z]{2,24}\b(?:\/\S*)?/giu,
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what goes.
  /[\x00-\x1f\x7f]/g,
  /\s+/g,
];
const plainText = (text: string) =>
  cut(NO_WORDS.reduce((left, pattern) => left.replace(pattern, ' '), text).trim(), DESCRIPTION_MAX).trim();

/** As it is typed in chat; empty where no page could show it. */
function nameOf(typed: string) {
  const called = triggerOf(typed.replace(/\s+/g, ''));
  return NAME.test(called) ? called : '';
}

interface Command {
  name: string;
  aliases: readonly string[];
  permission: string;
  cooldownSec: number;
  enabled: boolean;
  platforms?: Switches;
}
interface Told {
  /** Of a built-in command, which the page words itself. */
  key?: string;
  description?: string;
  cost?: number;
}

function entryOf(command: Command, { key = '', description = '', cost = 0 }: Told) {
  const name = nameOf(command.name);
  const { permission, cooldownSec, enabled } = command;
  return {
    key,
    name,
    aliases: [...new Set(command.aliases.map(nameOf))]
      .filter(alias => alias !== '' && alias !== name)
      .slice(0, ALIASES_MAX),
    description: plainText(description),
    permission,
    cost,
    cooldownSec,
    enabled,
    platforms: PLATFORMS.filter(id => worksOn(command, id)),
  };
}

/** What the public page shows of the bot's commands: text only, and no way to any other site. */
export function commandsPage(bot: Settings['sendaroBot']) {
  const { customCommands, commandsListMode } = bot;
  const entries = [
    ...worthListing(bot).map(([key, command]) => entryOf(command, { key })),
    ...customCommands.map(command =>
      entryOf(command, { description: command.description || command.response, cost: command.cost }),
    ),
  ].filter(({ name }) => name !== '');
  const first = new Map(entries.toReversed().map(entry => [entry.name, entry]));
  const shown = entries.filter(entry => first.get(entry.name) === entry).slice(0, COMMANDS_MAX);
  while (JSON.stringify(shown).length > CHARS_MAX) shown.pop();
  return { commands: shown, listMode: commandsListMode === 'role' ? 'role' : 'public' };
}
