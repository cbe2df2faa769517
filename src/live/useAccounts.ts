/*
 * Joins the saved connections with the signed-in accounts into one name per platform, read from
 * the live values.
 */
import { useLive } from './index.tsx';

/** Whose chat is read on each platform; empty where nobody has said. */
export function useAccounts(): Readonly<Record<string, string>> {
  const { tiktok, kick, twitch, facebook } = useLive('connections');
  const twitchUser = useLive('twitchAuth', ({ user }) => user?.login);
  const youtubeUser = useLive('youtubeAuth', ({ user }) => user?.title);
  const kickUser = useLive('kickAuth', ({ user }) => user?.name);
  const instagramUser = useLive('instagramAuth', ({ user }) => user?.username);
  // For Kick and Twitch a saved channel wins over the signed-in account; || also passes over an
  // empty string, which ?? would keep.
  return {
    tiktok: tiktok.username,
    kick: kick.channel || kickUser || '',
    twitch: twitch.channel || twitchUser || '',
    facebook: facebook.target,
    youtube: youtubeUser || '',
    instagram: instagramUser || '',
  };
}
