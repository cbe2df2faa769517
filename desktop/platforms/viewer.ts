import type { ShownMessage } from '#shared/contract/hub.ts';

type Sender = Pick<ShownMessage, 'platform' | 'platformUserId' | 'userLogin'>;

/**
 * Who wrote this, as "twitch:12345". Names are anybody's words, so "rumble:@ann" stands only where the platform tells no
 * id. Empty for nobody.
 */
export const viewerOf = ({ platform, platformUserId, userLogin }: Sender): string =>
  platformUserId ? `${platform}:${platformUserId}` : userLogin ? `${platform}:@${userLogin}` : '';
