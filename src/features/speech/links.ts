import { msg } from '#shared/msg.ts';

/** What switches read-aloud when it is opened: for the keys of a Stream Deck, and whatever else can open an address. */
export const READ_ALOUD_LINKS: readonly (readonly [label: string, path: string])[] = [
  [msg('Twitch: Toggle TTS'), '/api/tts/twitch/toggle'],
  [msg('Twitch: Cycle audience'), '/api/tts/twitch/cycle'],
  [msg('Twitch: Audience is Everyone'), '/api/tts/twitch/audience/everyone'],
  [msg('Twitch: Audience is Followers+'), '/api/tts/twitch/audience/followers'],
  [msg('Twitch: Audience is Subscribers'), '/api/tts/twitch/audience/subscribers'],
  [msg('Twitch: Audience is VIP'), '/api/tts/twitch/audience/vip'],
  [msg('TikTok: Toggle TTS'), '/api/tts/tiktok/toggle'],
  [msg('TikTok: Cycle audience'), '/api/tts/tiktok/cycle'],
  [msg('TikTok: Audience is Everyone'), '/api/tts/tiktok/audience/everyone'],
  [msg('TikTok: Audience is Followers+'), '/api/tts/tiktok/audience/followers'],
  [msg('TikTok: Audience is Subscribers'), '/api/tts/tiktok/audience/subscribers'],
  [msg('TikTok: Audience is Fans Club'), '/api/tts/tiktok/audience/fansClub'],
  [msg('TikTok: Audience is Top Gifter'), '/api/tts/tiktok/audience/topGifter'],
];
