import type { ShownMessage } from '#shared/contract/hub.ts';
import { meetsPermission, rankOf } from '../../platforms/botRules/index.ts';
import type { Store } from '../../store/index.ts';

/** Who may do what, as the streamer set it. */
export function createRoles(store: Pick<Store, 'settings'>) {
  const options = () => ({ assumeTwitchFollows: !store.settings.sendaroBot.strictFollowerCheck });
  return {
    /** For rules that rank chatters by themselves. */
    options,
    rankOf: (message: ShownMessage) => rankOf(message, options()),
    meetsPermission: (message: ShownMessage, permission: string) =>
      meetsPermission(message, permission, options()),
  };
}
export type Roles = ReturnType<typeof createRoles>;
