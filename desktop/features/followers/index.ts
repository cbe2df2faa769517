import type { ShownMessage } from '#shared/contract/hub.ts';
import { tellsFollowers } from '#shared/roles.ts';
import { toText } from '#shared/settings/rules.ts';
import { isReal } from '../../hub/index.ts';
import type { Keeper } from '../../lib/keeper.ts';
import { createSavedSeen } from '../../lib/savedSeen.ts';

const KNOWN_MAX = 20_000;

/** Names are unique where follows come with one. */
const keyOf = ({ platform, channelName, user }: ShownMessage) =>
  [platform, channelName, user].map(part => toText(part).toLowerCase()).join(' ');

/**
 * Some platforms tell who follows now, and of no chatter whether they do. Whoever followed while the app ran is known
 * from then on.
 */
export function createFollowers({ keeper }: { keeper: Keeper }) {
  const known = createSavedSeen({
    keeper,
    name: 'followers.json',
    area: 'followers',
    max: KNOWN_MAX,
  });

  return {
    note(message: ShownMessage) {
      if (tellsFollowers(message.platform) || !message.user) return;
      if (message.kind !== 'event') message.isFollower ||= known.has(keyOf(message));
      else if (message.type === 'follow' && isReal(message)) known.add(keyOf(message));
    },
  };
}
