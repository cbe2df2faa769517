/** The chat overlay that OBS and the app draw. Times are milliseconds, sizes pixels, opacities percent. */
import { color, cut, everyPlatform, isList, isText, type Switches, strict, within } from './rules.ts';
import { ARRAY_MAX_LEN, section } from './schema.ts';

const pixels = (initial: number) => within(0, 100, initial);
const duration = (initial: number) => within(0, 4000, initial);
/** Of a font, which style sheets have in quotes, or of a choice. */
const name = (initial: string) =>
  strict(value => (isText(value) && /^[^"\\\n]{1,100}$/.test(value) ? value : undefined), initial);

/** Streamers hand each other their looks, so each value is held to what can still be drawn. */
export const chatLook = {
  bubbleColor: color('#0f0c29'),
  bubbleOpacity: within(0, 100, 95),
  usernamePillColor: color('#ffffff'),
  roleIconBg: color('#1a1735'),
  textColor: color('#e8e5ff'),
  usernameColor: color('#1a1735'),
  keywordColor: color('#feaa34'),
  bgColor: color('#8b8fe8'),
  eventPillBg: color('#0f0c29'),
  eventPillFg: color('#ffffff'),
  eventPillAltBg: color('#ffffff'),
  eventPillAltFg: color('#0f0c29'),
  maxMessages: within(1, 50, 6),
  messageSpacing: pixels(12),
  groupedSpacing: pixels(4),
  bubblePadding: pixels(10),
  borderRadius: pixels(22),
  iconSize: within(12, 96, 32),
  iconGap: pixels(10),
  avatarPadding: pixels(2),
  emoteComboEnabled: true,
  emoteComboMax: within(1, 50, 3),
  emoteBubbleBg: color('#1a1735'),
  emoteBubbleSize: pixels(48),
  emoteOverflowBg: color('#1a1735'),
  emoteOverflowColor: color('#ffffff'),
  gigantifyScale: within(1, 6, 4),
  overlayScale: within(0.25, 4, 1.5),
  showBadges: true,
  /** Names the channel of a message when several of its platform are on. */
  showChannelName: false,
  /** The editor preview's zoom; 0 fits. */
  previewZoomPref: 0,
  animateTextReveal: true,
  textRevealDuration: duration(600),
  appearEasing: name('bounce'),
  appearDuration: duration(610),
  avatarGrow: true,
  bubbleGrow: true,
  usernameGrow: true,
  exitAnimateEnabled: true,
  exitAnimateDuration: duration(740),
  exitAnimateShrink: true,
  fontSize: within(8, 48, 14),
  usernameFontSize: within(6, 48, 10),
  emojiSize: within(8, 100, 20),
  maxChars: 240,
  fontFamily: name('Nunito'),
  chatStyle: name('default'),
  usernamePosition: name('above'),
  showLeftIcon: true,
  preferRoleIcon: false,
  groupMessages: true,
  animateMessages: true,
  platformDotStyle: name('inline'),
  platformDotSize: pixels(6),
  platformDotGlow: pixels(0),
  platformDotPulse: false,
  platformShowLogo: true,
  platformLogoSize: pixels(20),
  showAlerts: true,
  eventDisplayMode: name('inline'),
  alertDuration: within(0, 60_000, 5000),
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

/** Translates chat with the streamer's own Google Cloud key; without one, with Google's free service. */
export const translator = section({ apiKey: '' });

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
