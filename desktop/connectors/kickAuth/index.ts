/*
 * Makes one request function bound to the API address, hands it to each group of calls and spreads
 * the groups into one flat object. Should two groups share a method name, the later spread would
 * win.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import { createCategorySearch } from './categories.ts';
import { createChannelCalls } from './channel.ts';
import { createChatCalls } from './chat.ts';
import { createFollowCalls } from './follows.ts';
import { createRequest } from './request.ts';
import { createSignIn } from './signIn.ts';

export { type KickScope, SCOPES } from './signIn.ts';

interface Deps {
  addresses: Pick<ServiceAddresses, 'kickSignIn' | 'kickApi'>;
  port: number;
  t: Translate;
}

/** Kick's sign-in service and public API. Keeps nothing: whoever asks brings the token. */
export function createKickAuth({ addresses, port, t }: Deps) {
  const ask = createRequest(addresses);
  return {
    ...createSignIn({ ask, addresses, port }),
    ...createChatCalls(ask),
    ...createChannelCalls(ask, t),
    ...createCategorySearch(ask),
    ...createFollowCalls(ask),
  };
}
/**
 * Follows from the factory, so a call added to a group is typed here too.
 */
export type KickAuth = ReturnType<typeof createKickAuth>;
