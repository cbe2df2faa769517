import type { PlatformId } from '#shared/platforms/ids.ts';
import { useLive } from './index.tsx';

const isConnected = ({ connected }: { connected: boolean }) => connected;

/** The platforms whose chat comes in once the streamer is live. */
export function useConnected(): readonly PlatformId[] {
  const connections = useLive('connections');
  const signedIn: Partial<Record<PlatformId, boolean>> = {
    twitch: useLive('twitchAuth', isConnected),
    youtube: useLive('youtubeAuth', isConnected),
    instagram: useLive('instagramAuth', isConnected),
  };
  return (Object.keys(connections) as (keyof typeof connections)[]).filter(
    // Twitch has no switch of its own: being signed in turns it on.
    id => signedIn[id] !== false && (id === 'twitch' || connections[id].enabled),
  );
}
