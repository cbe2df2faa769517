import { isList, isObject, isText, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { Permission } from '#shared/settings/sendaroBot/commands.ts';
import { triggerOf } from '../../../platforms/botRules/index.ts';
import type { NewCommand } from '../commands/customCommands.ts';
import { ownWords } from './ownWords.ts';

const USUAL_COOLDOWN_SEC = 5;

/** What other bots call their viewers' ranks. VIPs and regulars have no rank of their own here. */
const LEVELS: Readonly<Record<string, Permission>> = {
  everyone: 'everyone',
  owner: 'broadcaster',
  broadcaster: 'broadcaster',
  moderator: 'mod',
  mod: 'mod',
  subscriber: 'sub',
  sub: 'sub',
  regular: 'sub',
  vip: 'sub',
  twitch_vip: 'sub',
};
/** StreamElements counts instead. */
const RANKS: readonly [from: number, permission: Permission][] = [
  [1000, 'broadcaster'],
  [500, 'mod'],
  [250, 'sub'],
];

function permissionOf(level: unknown): Permission {
  const word = toText(level).trim().toLowerCase();
  const rank = word ? Number(word) : Number.NaN;
  if (Number.isFinite(rank)) return RANKS.find(([from]) => rank >= from)?.[1] ?? 'everyone';
  return Object.hasOwn(LEVELS, word) ? LEVELS[word]! : 'everyone';
}

type Cells = readonly [name: unknown, response: unknown, level: unknown, cooldown: unknown];

const toCommand = ([name, response, level, cooldown]: Cells) => ({
  name: triggerOf(name),
  response: ownWords(toText(response)).trim(),
  permission: permissionOf(level),
  cooldownSec: Math.max(0, toNumber(cooldown) || USUAL_COOLDOWN_SEC),
});

/** The first of these members that holds anything. */
const either = (record: unknown, ...names: string[]) => names.map(name => own(record, name)).find(Boolean);

const SOURCES: Readonly<Record<string, (data: unknown) => Cells[]>> = {
  nightbot: data =>
    itemsOf(isList(data) ? data : own(data, 'commands')).map(command => [
      own(command, 'name'),
      own(command, 'message'),
      own(command, 'userLevel'),
      own(command, 'coolDown'),
    ]),
  streamelements: data =>
    itemsOf(isList(data) ? data : own(data, 'commands')).map(command => [
      either(command, 'command', 'name'),
      either(command, 'reply', 'response'),
      either(command, 'accessLevel', 'userLevel'),
      own(own(command, 'cooldown'), 'global') ?? own(command, 'cooldown'),
    ]),
  streamlabs(data) {
    const commands = own(data, 'commands');
    const details = (command: unknown) => [own(command, 'permission'), own(command, 'cooldown')] as const;
    if (isObject(commands)) {
      return Object.entries(commands).map(([name, command]) => [
        name,
        either(command, 'response', 'message'),
        ...details(command),
      ]);
    }
    return itemsOf(commands).map(command => [
      either(command, 'command', 'name'),
      own(command, 'response'),
      ...details(command),
    ]);
  },
};

const HEADER = /^(?:name|commands?|cmd)$/i;
const SECONDS = /^(\d+)\s*(?:s|secs?|seconds?)?$/i;

/** A row that was copied from a website's table, or "!name" and its reply. */
function readLine(line: string): Cells | null {
  if (!line.includes('\t')) {
    const [, name, response] = /^\s*(!\S*)\s+(\S.*)$/.exec(line) ?? [];
    return name ? [name, response, '', 0] : null;
  }
  const [name = '', response, ...others] = line
    .split('\t')
    .map(cell => cell.trim())
    .filter(Boolean);
  if (!response || HEADER.test(name)) return null;
  const level = others.find(cell => Object.hasOwn(LEVELS, cell.toLowerCase()));
  const seconds = others.map(cell => SECONDS.exec(cell)?.[1]).find(Boolean);
  return [name, response, level, seconds];
}

function parsed(data: unknown) {
  if (!isText(data)) return data;
  try {
    return JSON.parse(data) as unknown;
  } catch {
    return data;
  }
}

/** The commands of another bot: its export, or what was copied from its website. */
export function readCommands(source: string, given: unknown): Required<Omit<NewCommand, 'enabled'>>[] {
  const data = source === 'text' ? given : parsed(given);
  const read = Object.hasOwn(SOURCES, source) ? SOURCES[source] : undefined;
  const cells = isText(data) ? data.split(/\r?\n/).map(readLine) : (read?.(data) ?? []);
  return cells
    .filter(found => found !== null)
    .map(toCommand)
    .filter(({ name, response }) => name && response);
}
