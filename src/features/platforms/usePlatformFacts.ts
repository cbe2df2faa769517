import { useLive } from '../../live/index.tsx';
import { useKnownReaders } from './readers.ts';
import type { Facts } from './standing.ts';

/** What the window itself knows of the platforms. */
export const useSignInFacts = () => ({
  twitchAuth: useLive('twitchAuth'),
  youtubeAuth: useLive('youtubeAuth'),
  kickAuth: useLive('kickAuth'),
  instagramAuth: useLive('instagramAuth'),
  connections: useLive('connections'),
  statuses: useLive('statuses'),
  kofi: useLive('kofi'),
});

const NO_TROUBLES = {};

/** How the platforms stand, for pages that tell it without setting anything up. */
export const usePlatformFacts = (): Facts => ({
  ...useSignInFacts(),
  ...useKnownReaders(),
  troubles: NO_TROUBLES,
  isAccountSignedIn: null,
});
