/*
 * Keeps a bounded map from user id to name and unique id, filled from payloads that carry a `user`
 * and read back by id alone.
 */
import { own } from '#shared/settings/rules.ts';
import { keepNewest } from '../../lib/maps.ts';
import { resolveUniqueId, resolveUserName, userIdOf } from './payload.ts';

const USER_NAME_CACHE_MAX = 2000;

/** Who spoke or came in lately. A deletion names numbers only. */
export function createUserNames() {
  const names = new Map<string, { name: string; uniqueId: string }>();

  return {
    rememberUserName(data: unknown) {
      const user = own(data, 'user');
      const id = userIdOf(user);
      if (!id) return;
      // `set` alone would leave a known id at its old place in the map's order.
      names.delete(id);
      names.set(id, { name: resolveUserName(user), uniqueId: resolveUniqueId(user) });
      keepNewest(names, USER_NAME_CACHE_MAX);
    },
    find: (id: string) => names.get(id),
  };
}
export type UserNames = ReturnType<typeof createUserNames>;
