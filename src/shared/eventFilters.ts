import { msg } from './msg.ts';

/** The classes that lists of events can be filtered by, in the order of their switches. */
export const EVENT_FILTERS = [
  { key: 'follow', label: msg('Follows') },
  { key: 'sub', label: msg('Subs and members') },
  { key: 'resub', label: msg('Resubs') },
  { key: 'gift_sub', label: msg('Gifted subs') },
  { key: 'virtual_gift', label: msg('TikTok and YouTube gifts') },
  { key: 'cheer', label: msg('Cheers') },
  { key: 'tip', label: msg('Tips') },
  { key: 'superchat', label: msg('Super Chats') },
  { key: 'raid', label: msg('Raids') },
] as const;
