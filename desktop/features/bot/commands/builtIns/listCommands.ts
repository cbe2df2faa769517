/*
 * Answers with the names of the commands that the caller could use in this chat, fitted into one
 * message. Built-in and custom commands are first brought into one shape with an `isPaid` mark,
 * then filtered by switch, permission, platform and whether the caller can spend points here.
 */
import type { Words } from '#shared/amountWords.ts';
import { worksOn } from '#shared/commandWords.ts';
import { worthListing } from '#shared/offInLoyalty.ts';
import { usualReply } from '#shared/settings/usualWords.ts';
import { fitNames, fitReply } from '../../../../platforms/botRules/index.ts';
import type { Store } from '../../../../store/index.ts';
import type { Roles } from '../../roles.ts';
import type { Handler } from '../call.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  roles: Roles;
  viewerWords: Pick<Words, 't'>;
}

/** Where a chat can't spend points, they only say so. */
const SPENDING = ['gamble', 'slots', 'roulette', 'bet', 'duel', 'redeem'];

/** "!commands": those that work in that chat. */
export const createListCommand =
  ({ store, roles, viewerWords }: Deps): Handler =>
  ({ message, command, spender }) => {
    const bot = store.settings.sendaroBot;
    const { customCommands, commandsListMode, commandsPage } = bot;
    // The mark goes by the fixed id, since the streamer may have renamed the command.
    const builtIns = worthListing(bot).map(([id, builtIn]) => ({
      ...builtIn,
      isPaid: SPENDING.includes(id),
    }));
    // A custom command counts as paid only above a cost of 0, so free ones stay listed for callers
    // without a `spender`.
    const own = customCommands.map(one => ({ ...one, isPaid: one.cost > 0 }));
    const isListed = (permission: string) =>
      commandsListMode === 'role' ? roles.meetsPermission(message, permission) : permission === 'everyone';
    const names = [...builtIns, ...own]
      .filter(one => one.enabled && one.name && isListed(one.permission))
      .filter(one => worksOn(one, message.platform) && (spender || !one.isPaid))
      .map(({ name }) => name);
    const { enabled, url, reply: mode } = commandsPage;
    const around = usualReply(command.response, viewerWords) || '{args}';
    // What the reply says around the list takes room from the names: "Commands: {args}" leaves 10
    // characters fewer for them.
    const room = around.replace(/\{args\}|%arg%|\$\(args\)/g, '').length;
    const place = { platform: message.platform, room };
    const hasPage = enabled && url;
    // A list that is too long would not be posted at all.
    return {
      value: hasPage ? fitReply({ names, url, mode, t: viewerWords.t, ...place }) : fitNames(names, place),
    };
  };
