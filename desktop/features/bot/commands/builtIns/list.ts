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
    const { commands, customCommands, commandsListMode, commandsPage } = store.settings.sendaroBot;
    const isListed = (permission: string) =>
      commandsListMode === 'role' ? roles.meetsPermission(message, permission) : permission === 'everyone';
    const names = [...Object.values(commands), ...customCommands]
      .filter(({ enabled, name, permission }) => enabled && name && isListed(permission))
      .map(({ name }) => name);
    const { enabled, url, reply: mode } = commandsPage;
    const room = (command.response || '{args}').replace(/\{args\}|%arg%|\$\(args\)/g, '').length;
    const place = { platform: message.platform, room };
    const hasPage = enabled && url;
    // A list that is too long would not be posted at all.
    return { value: hasPage ? fitReply({ names, url, mode, ...place }) : fitNames(names, place) };
  };
