/*
 * Joins sign-in, channel and live chat calls into one object. The channel and chat calls share a
 * single api function, so their requests are counted in one place, while sign-in gets ask directly
 * and passes by that count.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { type AskOutside, askOutside } from '../../lib/outside.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import type { YoutubeUsage } from '../youtubeUsage/index.ts';
import { createYoutubeApi } from './api.ts';
import { createChannelCalls } from './channel.ts';
import { createLiveChatCalls } from './liveChat.ts';
import { createGoogleSignIn } from './signIn.ts';

export { channelOf } from './channel.ts';
export type { ActiveLiveChat } from './liveChat.ts';
export { loginProblem } from './loginProblem.ts';
export { GoogleRefusal, isLoginRejected, readRefusal } from './refusal.ts';
export { titleForYoutube } from './title.ts';

interface Deps {
  addresses: Pick<ServiceAddresses, 'youtubeApi' | 'googleConsent' | 'googleToken'>;
  usage: Pick<YoutubeUsage, 'spend' | 'hit'>;
  ask?: AskOutside;
  t: Translate;
}

/** All that the app asks of Google for the streamer. Keeps nothing: each call is handed its token. */
export function createYoutubeAuth({ addresses, usage, ask = askOutside, t }: Deps) {
  const api = createYoutubeApi({ addresses, usage, ask });
  // The groups are spread into one flat object, so a method name used in two of them would
  // silently be taken from the later one.
  return {
    api,
    ...createGoogleSignIn({ addresses, ask }),
    ...createChannelCalls(api, t),
    ...createLiveChatCalls(api),
  };
}
/**
 * Follows the return value, so a method added to a group shows up here by itself.
 */
export type YoutubeAuth = ReturnType<typeof createYoutubeAuth>;
