/** The chat overlay that OBS and the app draw. Times are milliseconds, sizes pixels, opacities percent. */
import { cut, everyPlatform, isList, isText, type Switches, strict } from './rules.ts';
import { ARRAY_MAX_LEN } from './schema.ts';

export const chatLook = {
  bubbleColor: '#0f0c29',
  bubbleOpacity: 95,
  usernamePillColor: '#ffffff',
  roleIconBg: '#1a1735',
  textColor: '#e8e5ff',
  usernameColor: '#1a1735',
  keywordColor: '#feaa34',
  bgColor: '#8b8fe8',
  eventPillBg: '#0f0c29',
  eventPillFg: '#ffffff',
  eventPillAltBg: '#ffffff',
  eventPillAltFg: '#0f0c29',
  maxMessages: 6,
  messageSpacing: 12,
  groupedSpacing: 4,
  bubblePadding: 10,
  borderRadius: 22,
  iconSize: 32,
  iconGap: 10,
  avatarPadding: 2,
  emoteComboEnabled: true,
  emoteComboMax: 3,
  emoteBubbleBg: '#1a1735',
  emoteBubbleSize: 48,
  emoteOverflowBg: '#1a1735',
  emoteOverflowColor: '#ffffff',
  gigantifyScale: 4,
  overlayScale: 1.5,
  showBadges: true,
  /** Names the channel of a message when several of its platform are on. */
  showChannelName: false,
  /** The editor preview's zoom; 0 fits. */
  previewZoomPref: 0,
  animateTextReveal: true,
  textRevealDuration: 600,
  appearEasing: 'bounce',
  appearDuration: 610,
  avatarGrow: true,
  bubbleGrow: true,
  usernameGrow: true,
  exitAnimateEnabled: true,
  exitAnimateDuration: 740,
  exitAnimateShrink: true,
  fontSize: 14,
  usernameFontSize: 10,
  emojiSize: 20,
  maxChars: 240,
  fontFamily: 'Nunito',
  chatStyle: 'default',
  usernamePosition: 'above',
  showLeftIcon: true,
  preferRoleIcon: false,
  groupMessages: true,
  animateMessages: true,
  platformDotStyle: 'inline',
  platformDotSize: 6,
  platformDotGlow: 0,
  platformDotPulse: false,
  platformShowLogo: true,
  platformLogoSize: 20,
  showAlerts: true,
  eventDisplayMode: 'inline',
  alertDuration: 5000,
  tiktokShowJoins: false,
  twitchShowJoins: false,
  instagramShowJoins: false,
};

/** Reward titles, each once whatever its case; the first spelling stays. */
export function cleanTitleArray(value: unknown): string[] | undefined {
  if (!isList(value)) return undefined;
  const titles = new Map<string, string>();
  for (const item of value) {
    const title = isText(item) ? cut(item.trim(), 200) : '';
    if (title && !titles.has(title.toLowerCase())) titles.set(title.toLowerCase(), title);
    if (titles.size === ARRAY_MAX_LEN) break;
  }
  return [...titles.values()];
}

export const chatContent = {
  translation: { enabled: false, target: 'en' },
  /** The read-aloud state pill. Its scale is its own. */
  ttsPill: { enabled: true, platform: 'tiktok', offDelayMs: 3000, showWhenOff: true, scale: 1 },
  /** Custom logo pictures; empty means the built-in one. */
  logos: { twitch: '', youtube: '', kick: '', tiktok: '', instagram: '', facebook: '', rumble: '' },
  platforms: everyPlatform(true),
  events: {
    follow: true,
    sub: true,
    gift: true,
    tiktok_gift: true,
    tip: true,
    cheer: true,
    raid: true,
    superchat: true,
    member: true,
    share: true,
    kofi_tip: true,
    like: false,
    reward: true,
    /** One line for each receiver of a gift bomb as well. */
    gift_recipient: false,
  } as Switches,
  /** Every reward title that ever came in, as suggestions for the editor. */
  redeemTitlesSeen: strict(cleanTitleArray, []),
  redeemHiddenTitles: strict(cleanTitleArray, []),
  mutedUsers: [] as string[],
  keywords: ['wow', 'cool', 'amazing', 'pog', 'lul', 'gg', 'rip', 'lmao', 'lol', 'epic'],
};
