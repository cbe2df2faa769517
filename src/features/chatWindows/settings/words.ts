/** What the settings of the chat windows call events, badges and looks. */
import { msg } from '#shared/msg.ts';
import type { ChatWindow } from '#shared/settings/chatWindows.ts';

/**
 * The texts are made with msg when the module loads, and translated with t only where they are
 * drawn, as StylePresets does with the preset names. A hint may be missing, so readers have to
 * allow for that.
 */
interface Words {
  label: string;
  hint?: string;
}

/**
 * Keyed by plain strings, so the compiler won't notice a kind that is missing here. Such a kind
 * still gets a label through eventKindWords: "foo" gives the label "foo" and no hint. That lookup
 * accepts own keys only, so a kind called "toString" also gets its own name and not the method
 * that every object inherits.
 */
export const CHAT_EVENT_KINDS: Readonly<Record<string, Words>> = {
  follow: {
    label: msg('Follow'),
    hint: msg('Follows on Twitch, TikTok and Kick.'),
  },
  sub: { label: msg('Sub'), hint: msg('Single subs from Twitch / Kick / YouTube memberships.') },
  gift: {
    label: msg('Gift'),
    hint: msg('Gifts on TikTok and YouTube (roses, galaxies and the rest) and gifted subs on Kick.'),
  },
  tip: {
    label: msg('Tip'),
    hint: msg('Tips from Streamlabs, StreamElements and other tip services.'),
  },
  cheer: { label: msg('Cheer'), hint: msg('Twitch bits / cheers.') },
  raid: { label: msg('Raid'), hint: msg('Raids on Twitch and hosts on Kick.') },
  join: { label: msg('Join'), hint: msg('TikTok viewer joins (powers the activity ticker).') },
  share: { label: msg('Share'), hint: msg('TikTok stream shares.') },
  member: { label: msg('Member'), hint: msg('YouTube channel-membership events.') },
  kofi_tip: { label: msg('Ko-fi tip'), hint: msg('Ko-fi donations (separate from generic Tip).') },
  superchat: { label: msg('Super Chat'), hint: msg('YouTube Super Chats.') },
  mod_delete: {
    label: msg('Deleted messages'),
    hint: msg('Shows a line when a mod deletes a chat message.'),
  },
  reward: { label: msg('Channel-point reward'), hint: msg('Twitch channel-point redemptions.') },
};

/** A kind without words of its own stands for itself. */
export const eventKindWords = (kind: string): Words =>
  Object.hasOwn(CHAT_EVENT_KINDS, kind) ? CHAT_EVENT_KINDS[kind]! : { label: kind };

/**
 * Taken from the settings themselves: when a badge is renamed there, the old key in the list below
 * no longer compiles.
 */
export type BadgeKind = keyof ChatWindow['badgeTints'];

/**
 * The type checks that each key is a real badge, but not that every badge is listed, so a badge
 * added to badgeTints needs a row here by hand. Don't read the order as the order of precedence:
 * VIP stands third here, while the hint of "Tint by badge" puts it after top gifter and
 * subscriber.
 */
export const BADGE_KINDS: readonly (Words & { key: BadgeKind })[] = [
  { key: 'broadcaster', label: msg('Broadcaster'), hint: msg('You. Tints your own messages.') },
  { key: 'moderator', label: msg('Moderator'), hint: msg('Twitch / TikTok mods.') },
  { key: 'vip', label: msg('VIP'), hint: msg('Twitch VIP badge.') },
  { key: 'fansClub', label: msg('Fans club'), hint: msg('TikTok fans-club / superfan.') },
  { key: 'topGifter', label: msg('Top gifter'), hint: msg('TikTok weekly top-gifter rank #1–#3.') },
  { key: 'userGrade', label: msg('Viewer grade (Lv.)'), hint: msg('TikTok account level.') },
  { key: 'subscriber', label: msg('Subscriber'), hint: msg('Active sub on Twitch / TikTok.') },
  { key: 'newSubscriber', label: msg('New subscriber'), hint: msg('Just-subscribed (TikTok).') },
];

/** What a message stands on. Each patch changes only what makes that look. */
export const BUBBLE_PRESETS: readonly { key: string; name: string; patch: Partial<ChatWindow> }[] = [
  {
    key: 'bare',
    name: msg('Bare'),
    patch: { bubbleOpacity: 0, borderRadius: 12, paddingX: 12, paddingY: 8 },
  },
  {
    key: 'capsule',
    name: msg('Capsule (chat overlay style)'),
    patch: {
      bubbleColor: '#141417',
      bubbleOpacity: 0.6,
      borderRadius: 999,
      paddingX: 18,
      paddingY: 10,
      bubbleBlur: 8,
    },
  },
  {
    key: 'card',
    name: msg('Card'),
    patch: {
      bubbleColor: '#141417',
      bubbleOpacity: 0.75,
      borderRadius: 14,
      paddingX: 16,
      paddingY: 12,
      bubbleBlur: 10,
    },
  },
];
