import { msg } from '../msg.ts';
import type { PlatformId } from './ids.ts';

/** What the app can do on a platform or learn from it. The order is the order of every resolved list. */
export const CAPABILITY_KEYS = [
  'canReadChat',
  'canSend',
  'canDelete',
  'canTimeout',
  'canBan',
  'canUnban',
  'canModRoles',
  'canVip',
  'canSetTitle',
  'canSetCategory',
  'canSetTags',
  'canMarker',
  'hasViewerCount',
  'hasFollowerIdentity',
  'hasUptime',
] as const;
export type CapabilityKey = (typeof CAPABILITY_KEYS)[number];

/** Which features of the app apply to a platform. */
const FEATURE_KEYS = ['events', 'bot', 'botModeration', 'ttsAudience'] as const;
export type FeatureKey = (typeof FEATURE_KEYS)[number];

/** The most that a platform ever allows; what is possible right now also depends on the sign-in. */
interface CapabilityCeiling {
  supported: boolean;
  /** A sign-in to the platform, or its chat connection being up. */
  needs?: 'auth' | 'connected';
  /** The longest timeout that the platform accepts. */
  maxSec?: number;
  /** Why not, in English; whoever shows it translates it. */
  reason?: string;
}

export interface PlatformInfo {
  id: PlatformId;
  label: string;
  kind: 'streaming' | 'donations';
  /** The platform's colour in the pages' tokens. */
  colorKey: string;
  /** Path among the pages' static files. */
  logo: string;
  connection: 'oauth' | 'channel+oauth' | 'username' | 'session' | 'link' | 'webhook';
  /** Its subscribers are called members. */
  hasMembers?: true;
  /** What comes with a tip is a line of its chat, too. */
  saysTipsInChat?: true;
  /** After a gap its chat is read from where it was: a short one loses nothing. */
  readsBack?: true;
  /** It may call a stream live until somebody ends it there, however long nobody has sent it anything. */
  staysOpen?: true;
  /** Its chat tells names alone: nobody can be known as a moderator, nor as the streamer. */
  hasOnlyNames?: true;
  /** The letters that one line of its chat has room for. Where nobody can post, nobody has to know. */
  longestLine?: number;
  /** What stands before the name in the address of a channel. */
  channelAddress?: string;
  /** What its own chat box takes for a command, after a slash. Of an app, it takes a line of chat. */
  slashCommands?: readonly string[];
  /** So many lines from one account in so many seconds. */
  fastest?: { lines: number; seconds: number };
  /** Known from the platform's own stream state, or only from the chat connection being up. */
  liveState: 'stream' | 'connector' | 'none';
  features: readonly FeatureKey[];
  /** A missing key is unsupported without a reason. */
  capabilities: Partial<Record<CapabilityKey, CapabilityCeiling>>;
}

const signedIn: CapabilityCeiling = { supported: true, needs: 'auth' };
const connected: CapabilityCeiling = { supported: true, needs: 'connected' };
const no = (reason?: string): CapabilityCeiling =>
  reason ? { supported: false, reason } : { supported: false };

/** Deleting, timing out, banning and giving roles mostly fail for one and the same reason. */
const noModeration = (reason: string) => ({
  canDelete: no(reason),
  canTimeout: no(reason),
  canBan: no(reason),
  canUnban: no(reason),
  canModRoles: no(reason),
});

const TWITCH_COMMANDS = [
  ...['announce', 'announceblue', 'announcegreen', 'announceorange', 'announcepurple', 'ban', 'block'],
  ...['clear', 'color', 'commercial', 'delete', 'deletepoll', 'disconnect', 'emoteonly', 'emoteonlyoff'],
  ...['endpoll', 'followers', 'followersoff', 'gift', 'goal', 'help', 'host', 'marker', 'mod', 'mods'],
  ...['monitor', 'pin', 'poll', 'prediction', 'raid', 'requests', 'restrict', 'shield', 'shieldoff'],
  ...['shoutout', 'slow', 'slowoff', 'subscribers', 'subscribersoff', 'timeout', 'unban', 'unblock'],
  ...['unhost', 'uniquechat', 'uniquechatoff', 'unmod', 'unmonitor', 'unraid', 'unrestrict', 'untimeout'],
  ...['unvip', 'user', 'vip', 'vips', 'vote', 'w'],
];

const twitch: PlatformInfo = {
  id: 'twitch',
  label: 'Twitch',
  kind: 'streaming',
  colorKey: 'twitch',
  logo: '/logos/twitch.png',
  channelAddress: 'twitch.tv/',
  connection: 'oauth',
  longestLine: 500,
  slashCommands: TWITCH_COMMANDS,
  // Whoever posts more is blocked.
  fastest: { lines: 100, seconds: 30 },
  liveState: 'stream',
  features: ['events', 'bot', 'botModeration', 'ttsAudience'],
  capabilities: {
    canReadChat: signedIn,
    canSend: signedIn,
    canDelete: signedIn,
    canTimeout: { ...signedIn, maxSec: 1_209_600 },
    canBan: signedIn,
    canUnban: signedIn,
    canModRoles: no(),
    canVip: no(),
    canSetTitle: signedIn,
    canSetCategory: signedIn,
    canSetTags: signedIn,
    canMarker: signedIn,
    hasViewerCount: signedIn,
    hasFollowerIdentity: signedIn,
    hasUptime: signedIn,
  },
};

const youtube: PlatformInfo = {
  id: 'youtube',
  label: 'YouTube',
  kind: 'streaming',
  colorKey: 'youtube',
  logo: '/logos/youtube.svg',
  channelAddress: 'youtube.com/@',
  connection: 'oauth',
  longestLine: 200,
  // A post costs units that every copy of the app shares, the ones that chat is read with included.
  fastest: { lines: 1, seconds: 60 },
  liveState: 'stream',
  hasMembers: true,
  readsBack: true,
  staysOpen: true,
  features: ['events', 'bot', 'ttsAudience'],
  capabilities: {
    canReadChat: signedIn,
    canSend: signedIn,
    canDelete: signedIn,
    canTimeout: { ...signedIn, maxSec: 300 },
    canBan: signedIn,
    canUnban: signedIn,
    canModRoles: no(),
    canVip: no(msg('YouTube has no VIP role.')),
    canSetTitle: signedIn,
    canSetCategory: no(msg("YouTube doesn't let other apps set the game. Choose it in YouTube Studio.")),
    canSetTags: no(msg('Stream tags on YouTube are edited in YouTube Studio.')),
    canMarker: no(msg('YouTube has no stream markers.')),
    hasViewerCount: signedIn,
    hasFollowerIdentity: no(msg('YouTube does not say who subscribed to a channel.')),
    hasUptime: signedIn,
  },
};

const kick: PlatformInfo = {
  id: 'kick',
  label: 'Kick',
  kind: 'streaming',
  colorKey: 'kick',
  logo: '/logos/kick.png',
  channelAddress: 'kick.com/',
  connection: 'channel+oauth',
  longestLine: 500,
  liveState: 'stream',
  features: ['events', 'bot', 'botModeration', 'ttsAudience'],
  capabilities: {
    canReadChat: connected,
    canSend: signedIn,
    canDelete: signedIn,
    canTimeout: signedIn,
    canBan: signedIn,
    canUnban: signedIn,
    canModRoles: no(),
    canVip: no(),
    canSetTitle: signedIn,
    canSetCategory: signedIn,
    canSetTags: signedIn,
    canMarker: no(msg('Kick has no stream markers.')),
    hasViewerCount: connected,
    hasFollowerIdentity: signedIn,
    hasUptime: connected,
  },
};

const tiktok: PlatformInfo = {
  id: 'tiktok',
  label: 'TikTok',
  kind: 'streaming',
  colorKey: 'tiktok',
  logo: '/logos/tiktok.png',
  channelAddress: 'tiktok.com/@',
  connection: 'username',
  liveState: 'connector',
  features: ['events', 'bot', 'ttsAudience'],
  capabilities: {
    canReadChat: connected,
    canSend: no(msg('TikTok gives apps no supported way to post in live chat.')),
    ...noModeration(msg('TikTok gives apps no moderation access.')),
    canVip: no(msg('TikTok has no VIP role.')),
    canSetTitle: no(msg("TikTok gives apps no way to edit a live's title.")),
    canSetCategory: no(msg("TikTok gives apps no way to edit a live's topic.")),
    canSetTags: no(msg('TikTok lives have no tags.')),
    canMarker: no(msg('TikTok has no stream markers.')),
    hasViewerCount: connected,
    hasFollowerIdentity: connected,
    hasUptime: no(),
  },
};

const instagram: PlatformInfo = {
  id: 'instagram',
  label: 'Instagram',
  kind: 'streaming',
  colorKey: 'instagram',
  logo: '/logos/instagram.svg',
  connection: 'session',
  liveState: 'connector',
  readsBack: true,
  features: ['ttsAudience'],
  capabilities: {
    canReadChat: signedIn,
    canSend: no(msg('Instagram gives apps no supported way to post in live comments.')),
    ...noModeration(msg('Instagram gives apps no moderation access.')),
    canVip: no(msg('Instagram has no VIP role.')),
    canSetTitle: no(msg("Instagram gives apps no way to edit a live's title.")),
    canSetCategory: no(msg('Instagram lives have no category.')),
    canSetTags: no(msg('Instagram lives have no tags.')),
    canMarker: no(msg('Instagram has no stream markers.')),
    hasViewerCount: no(),
    hasFollowerIdentity: no(),
    hasUptime: no(),
  },
};

const facebook: PlatformInfo = {
  id: 'facebook',
  label: 'Facebook',
  kind: 'streaming',
  colorKey: 'facebook',
  logo: '/logos/facebook.svg',
  connection: 'session',
  liveState: 'connector',
  readsBack: true,
  hasOnlyNames: true,
  saysTipsInChat: true,
  features: ['events'],
  capabilities: {
    canReadChat: signedIn,
    canSend: no(msg('Facebook only lets approved business apps post in live comments.')),
    ...noModeration(msg('Facebook only lets approved business apps moderate live comments.')),
    canTimeout: no(msg('Facebook has no timeouts for live comments.')),
    canVip: no(msg('Facebook has no VIP role.')),
    canSetTitle: no(msg("Set your Facebook live's title in Facebook's Live Producer.")),
    canSetCategory: no(msg("Set your Facebook live's game in Facebook's Live Producer.")),
    canSetTags: no(msg('Facebook lives have no tags.')),
    canMarker: no(msg('Facebook has no stream markers.')),
    hasViewerCount: no(),
    hasFollowerIdentity: no(),
    hasUptime: no(),
  },
};

const rumble: PlatformInfo = {
  id: 'rumble',
  label: 'Rumble',
  kind: 'streaming',
  colorKey: 'rumble',
  logo: '/logos/rumble.svg',
  connection: 'link',
  liveState: 'connector',
  readsBack: true,
  features: ['events', 'bot', 'ttsAudience'],
  capabilities: {
    canReadChat: connected,
    canSend: no(msg('Rumble gives apps no way to post in live chat.')),
    ...noModeration(msg('Rumble gives apps no moderation access.')),
    canVip: no(msg('Rumble has no VIP role.')),
    canSetTitle: no(msg("Set your Rumble live's title on rumble.com.")),
    canSetCategory: no(msg("Set your Rumble live's category on rumble.com.")),
    canSetTags: no(msg("Set your Rumble live's tags on rumble.com.")),
    canMarker: no(msg('Rumble has no stream markers.')),
    hasViewerCount: connected,
    hasFollowerIdentity: connected,
    hasUptime: no(),
  },
};

const kofi: PlatformInfo = {
  id: 'kofi',
  label: 'Ko-fi',
  kind: 'donations',
  colorKey: 'kofi',
  logo: '/logos/kofi.png',
  connection: 'webhook',
  liveState: 'none',
  features: ['events'],
  capabilities: {},
};

/** Every platform that the app knows: a new one appears everywhere it belongs by an entry here. */
export const platformRegistry = {
  version: 1,
  capabilityKeys: CAPABILITY_KEYS,
  featureKeys: FEATURE_KEYS,
  /** The orders in which screens have always shown the platforms. */
  orders: {
    chat: ['twitch', 'tiktok', 'kick', 'youtube', 'instagram', 'facebook', 'rumble', 'kofi'],
    overlay: ['twitch', 'kick', 'tiktok', 'youtube', 'instagram', 'facebook', 'rumble', 'kofi'],
  } satisfies Record<string, PlatformId[]> as Record<'chat' | 'overlay', readonly PlatformId[]>,
  platforms: [twitch, youtube, kick, tiktok, instagram, facebook, rumble, kofi] as readonly PlatformInfo[],
};
