/*
 * Answers with the names of the enabled commands, the built-in ones before the streamer's own,
 * shortened to what fits into one message or worded with the address of the commands page.
 */
import { worthListing } from '#shared/offInLoyalty.ts';
import { fitNames, fitReply } from '../../../../platforms/botRules/index.ts';
import type { Store } from '../../../../store/index.ts';
import type { Roles } from '../../roles.ts';
import type { Handler } from '../call.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  roles: Roles;
}

/** "!commands" */
export const createListCommand =
  ({ store, roles }: Deps): Handler =>
  ({ message, command }) => {
    const bot = store.settings.sendaroBot;
    const { customCommands, commandsListMode, commandsPage } = bot;
    const builtIns = worthListing(bot).map(([, builtIn]) => builtIn);
    // In "role" mode the list depends on who asks; otherwise it holds only what everyone may use,
    // even for a moderator.
    const isListed = (permission: string) =>
      commandsListMode === 'role' ? roles.meetsPermission(message, permission) : permission === 'everyone';
    const names = [...builtIns, ...customCommands]
      .filter(({ enabled, name, permission }) => enabled && name && isListed(permission))
      .map(({ name }) => name);
    const { enabled, url, reply: mode } = commandsPage;
    // Counts the characters that the template puts around the list: "Commands: {args}" takes 10,
    // an empty template none.
    const room = (command.response || '{args}').replace(/\{args\}|%arg%|\$\(args\)/g, '').length;
    const place = { platform: message.platform, room };
    const hasPage = enabled && url;
    // A list that is too long would not be posted at all.
    return { value: hasPage ? fitReply({ names, url, mode, ...place }) : fitNames(names, place) };
  };
