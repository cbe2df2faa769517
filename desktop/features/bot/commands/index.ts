import type { Words } from '#shared/amountWords.ts';
import { namedViewer } from '#shared/channelName.ts';
import { ownCommandId } from '#shared/chatCommands/allCommands.ts';
import type { Call as ChatCall } from '#shared/chatCommands/calls.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { toText } from '#shared/settings/rules.ts';
import type { CustomCommand } from '#shared/settings/sendaroBot/commands.ts';
import type { Hub, Stream } from '../../../hub/index.ts';
import { inAnswer } from '../../../lib/viewersWords.ts';
import {
  canBeLogin,
  loginKey,
  type ModState,
  makeCooldowns,
  triggerOf,
} from '../../../platforms/botRules/index.ts';
import { viewerOf } from '../../../platforms/index.ts';
import type { Store } from '../../../store/index.ts';
import type { AskTwitch } from '../askTwitch.ts';
import type { Currency } from '../currency.ts';
import type { BotData } from '../data/index.ts';
import type { Roles } from '../roles.ts';
import type { Render } from '../templates.ts';
import type { CrossPlatform } from '../timeoutChatter.ts';
import { createBuiltIns } from './builtIns/index.ts';
import { type Call, FailsForAll, type Handler, type Price, type Viewer } from './call.ts';
import type { CustomCommands } from './customCommands.ts';
import { cantSpendReply, spenderOf } from './spending.ts';

export interface CommandDeps {
  store: Pick<Store, 'settings'>;
  data: BotData;
  custom: CustomCommands;
  roles: Roles;
  modState: Pick<ModState, 'grantPermit' | 'clearOffenses'>;
  render: Render;
  askTwitch: AskTwitch;
  /** What differs by platform. */
  cross: CrossPlatform;
  /** The one that viewers have; null while none runs. */
  stream: () => Readonly<Stream> | null;
  maySay: Hub['maySay'];
  /** Its chat can be read right now. */
  isConnected: (chat: string) => boolean;
  viewerWords: Pick<Words, 't' | 'tp'>;
  currency: Currency;
}

/** A line that is handled has no reply where its caller may not use the command, or has to wait. */
export interface CommandAnswer {
  handled: boolean;
  reply?: string;
  /** Paid for the reply, which may still not reach chat. */
  price?: Price;
  others?: readonly string[];
  isRefusal?: boolean;
  isForAll?: boolean;
}
/** What holds for all was heard by all: after a raid, or once a bet has closed, the bot would say nothing else. */
const FOR_ALL_EVERY_SEC = 30;
const SILENT: CommandAnswer = { handled: true };
const say = (reply: string): CommandAnswer => (reply ? { handled: true, reply } : SILENT);

type AnyCommand = Pick<CustomCommand, 'name' | 'permission' | 'cooldownSec' | 'userCooldownSec'>;

/** For a template: its viewer is another one than the caller. */
const writtenBy = ({ name }: Viewer) => ({
  user: name,
  userName: name,
  userLogin: loginKey(name),
  platformUserId: undefined,
});

/** Answers the bot's commands. */
export function createCommands(deps: CommandDeps) {
  const { store, data, custom, roles, render, currency } = deps;
  const { t } = deps.viewerWords;
  const cooldowns = makeCooldowns();
  const builtIns = createBuiltIns(deps);
  const bot = () => store.settings.sendaroBot;

  const userOf = ({ user }: ShownMessage) => toText(user).trim();
  const callerOf = (message: ShownMessage) => data.personOf(viewerOf(message));
  /** Nobody sees what another chat was answered. */
  const inItsChat = ({ name }: AnyCommand, { platform }: ShownMessage) => `${platform} ${name}`;
  function mayUse(command: AnyCommand, message: ShownMessage) {
    const { name, permission, cooldownSec, userCooldownSec } = command;
    return (
      roles.meetsPermission(message, permission) &&
      !cooldowns.onCooldown(inItsChat(command, message), '', cooldownSec, 0) &&
      !cooldowns.onCooldown(name, callerOf(message), 0, userCooldownSec)
    );
  }
  function markUsed(command: AnyCommand, message: ShownMessage) {
    cooldowns.markFired(inItsChat(command, message), '');
    cooldowns.markFired(command.name, callerOf(message));
  }

  function callOf(message: ShownMessage, command: Call['command'], argument: string): Call {
    const { platforms } = bot().points;
    const user = userOf(message);
    const isMod = roles.meetsPermission(message, 'mod');
    return {
      message,
      argument,
      words: argument.split(/\s+/).filter(Boolean),
      user,
      called: triggerOf(command.name),
      command,
      currency: currency.name(),
      sum: currency.sum,
      isMod,
      spender: spenderOf(message, platforms),
      cantSpend: cantSpendReply(user, deps),
      viewer(words) {
        const all = namedViewer(words);
        // Names have no blanks there: "!so @bob thanks!" is about bob.
        const isOneWord = ['twitch', 'kick'].includes(message.platform);
        const typed = isOneWord ? all.replace(/[,.!?:;]*(?:\s.*)?$/s, '') : all;
        if (!typed) return null;
        const id = data.called(message.platform, typed);
        const name = canBeLogin(typed) ? typed : data.nameOf(id);
        if (isMod || canBeLogin(name) || data.knows(id)) return { id, name };
        throw new Error(t("I don't know anyone by that name."));
      },
    };
  }

  async function runBuiltin(call: Call, handler: Handler): Promise<CommandAnswer> {
    const { message, command } = call;
    let said: Awaited<ReturnType<Handler>>;
    try {
      said = await handler(call);
    } catch (error) {
      // Twitch's own reasons are English.
      const isForAll = error instanceof FailsForAll;
      return { ...say(`⚠ ${t((error as Error).message)}`), isRefusal: true, isForAll };
    }
    if (typeof said === 'string') return say(inAnswer(said, call.user));
    if ('text' in said) return { ...said, ...say(said.text) };
    const { value, about } = said;
    const { name: commandName, response } = command;
    // As it is: a list of commands begins with one.
    if (['', '{args}'].includes(response.trim())) return say(value);
    const asked = about ? { ...message, ...writtenBy(about) } : message;
    return say(await render(response, asked, { argStr: value, commandName }));
  }

  /** Whoever got it wrong may try again at once, but hears the same of it no sooner than the command itself. */
  function refused(command: AnyCommand, message: ShownMessage, answer: CommandAnswer) {
    const { name, cooldownSec, userCooldownSec } = command;
    const caller = callerOf(message);
    cooldowns.forgive(name, caller);
    // Some say the number that was typed: each would be another answer.
    const told = `${caller} ${answer.reply?.replace(/\d+/g, '')}`;
    if (cooldowns.onCooldown(name, told, 0, Math.max(cooldownSec, userCooldownSec))) return SILENT;
    cooldowns.markFor(name, told);
    return answer;
  }

  function isKnown({ platform }: ShownMessage, { reply }: CommandAnswer) {
    const said = `${platform} ${reply}`;
    if (cooldowns.onCooldown(said, '', FOR_ALL_EVERY_SEC, 0)) return true;
    cooldowns.markFired(said, '');
    return false;
  }

  /** What the caller has paid, if it costs anything; a text says why they can't. */
  function charge(message: ShownMessage, cost: number): Price | string | undefined {
    if (cost <= 0 || roles.meetsPermission(message, 'broadcaster')) return undefined;
    const user = userOf(message);
    const spender = spenderOf(message, bot().points.platforms);
    if (!spender) return cantSpendReply(user, deps);
    if (data.getPoints(spender.id) < cost)
      return t('@{user} you need {sum}.', { user, sum: currency.sum(cost) });
    data.addPoints(spender.id, -cost);
    return { viewer: spender.id, amount: cost };
  }

  /** The first of the `calls` is answered: the built-in commands have an order of their own. */
  async function processCommand(message: ShownMessage, calls: readonly ChatCall[]): Promise<CommandAnswer> {
    const argumentOf = (id: string) => calls.find(({ command }) => command.id === id)?.argument;

    for (const [key, handler] of builtIns) {
      const command = bot().commands[key];
      const argument = argumentOf(key);
      if (argument === undefined) continue;
      if (!mayUse(command, message)) return SILENT;
      // Before anything waits, or a second line would slip through.
      markUsed(command, message);
      const call = callOf(message, command, argument);
      const said = await runBuiltin(call, handler);
      const answer = said.isRefusal ? refused(command, message, said) : said;
      return answer.isForAll && !call.isMod && isKnown(message, answer) ? SILENT : answer;
    }

    for (const command of custom.list()) {
      const argStr = argumentOf(ownCommandId(command.id));
      if (argStr === undefined) continue;
      if (!mayUse(command, message)) return SILENT;
      const price = charge(message, command.cost);
      if (typeof price === 'string') return refused(command, message, say(price));
      markUsed(command, message);
      const reply = await render(command.response, message, { argStr, commandName: command.name });
      return { ...say(reply), price };
    }
    return { handled: false };
  }

  return processCommand;
}
