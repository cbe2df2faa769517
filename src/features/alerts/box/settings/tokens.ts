import { msg } from '#shared/msg.ts';

/** What the texts of an alert can be filled in with. */
export const ALERT_TOKENS = [
  { tok: 'user', desc: msg('Who it is about') },
  { tok: 'platform', desc: msg('Twitch, Kick, TikTok …') },
  { tok: 'type', desc: msg('The kind of event') },
  { tok: 'event', desc: msg('What happened, in words') },
  { tok: 'value', desc: msg('How much. Bits and viewers are a bare number.') },
  { tok: 'giftName', desc: msg('The gift') },
  { tok: 'message', desc: msg('What the viewer wrote') },
] as const;
