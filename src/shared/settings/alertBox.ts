/** The alert box: its look, and the variants that change the look for some alerts. */
import {
  asText,
  isList,
  isObject,
  itemsOf,
  type Kept,
  list,
  notFalse,
  oneOf,
  plainId,
  type Rule,
  record,
  type Switches,
  toNumber,
  toText,
} from './rules.ts';
import { type Part, section } from './schema.ts';

/** Every setting that a variant may change. */
const look = {
  /** Someone who is given a sub gets an alert of their own. */
  giftRecipientAlerts: false,
  /** "queue" waits for the alert on screen, "replace" cuts it off. */
  whenBusy: 'queue',
  position: 'center',
  edgeX: 32,
  edgeY: 32,
  width: 560,
  durationMs: 6500,
  layout: 'stacked',
  align: 'center',
  enterAnimation: 'pop',
  exitAnimation: 'fade',
  fontFamily: 'Nunito',
  titleSize: 34,
  messageSize: 18,
  fontWeight: 900,
  titleLetterSpacing: 0,
  messageLetterSpacing: 0,
  titleColor: '#53fc18',
  messageColor: '#ffffff',
  accentColor: '#53fc18',
  usePlatformAccent: true,
  borderColor: '#53fc18',
  borderWidth: 2,
  glowEnabled: true,
  glowColor: '#53fc18',
  glowOpacity: 0.35,
  glowBlur: 26,
  shadowOpacity: 0.45,
  shadowColor: '#000000',
  textShadow: true,
  backgroundColor: '#0a0a0c',
  backgroundOpacity: 0.72,
  borderRadius: 18,
  paddingX: 26,
  paddingY: 22,
  gap: 14,
  /** "pixelHeart", "custom" (a picture) or "video". */
  illustrationMode: 'pixelHeart',
  illustrationUrl: '',
  illustrationVideoUrl: '',
  videoAudio: false,
  videoVolume: 0.6,
  illustrationSize: 150,
  pixelHeartColor: '#00ff00',
  pixelHeartShadowColor: '#050505',
  showPlatformIcon: true,
  showValue: true,
  soundEnabled: true,
  soundPreset: 'chime',
  soundUrl: '',
  soundVolume: 0.35,
  soundRate: 1,
  ttsEnabled: false,
  ttsTemplate: '{user} {event}. {message}',
  ttsDelayMs: 1200,
  titleTemplate: '{user}',
  /** The second line is what the viewer wrote, if anything. */
  messageTemplate: '{event}\n{message}',
};

const ANY = '*';
const VARIANT_PLATFORMS = ['kick', 'twitch', 'tiktok', 'youtube', 'instagram', 'facebook', 'rumble', 'kofi'];
const EVENT_TYPES = [
  ANY,
  'follow',
  'sub',
  'gift',
  'gift_sub',
  'tip',
  'cheer',
  'raid',
  'superchat',
  'member',
] as const;

function platforms(value: unknown): string[] {
  const sent = new Set(itemsOf(value).map(item => toText(item).toLowerCase()));
  const known = [...sent].filter(id => VARIANT_PLATFORMS.includes(id));
  return sent.has(ANY) || known.length === 0 ? [ANY] : known;
}

/** 0: no bound on that side. */
const bound: Rule<number> = value => {
  const amount = toNumber(value);
  return Number.isFinite(amount) && amount > 0 ? Math.min(amount, 100_000_000) : 0;
};

const lookOnly = section(look);

const variant = record(
  {
    id: plainId,
    label: asText(80),
    platforms,
    // Older rules knew the tips of services apart, under the name of one of them.
    eventType: value => oneOf(EVENT_TYPES)(value === 'kofi_tip' ? 'tip' : value),
    enabled: notFalse,
    minAmount: bound,
    maxAmount: bound,
    overrides: (value): Part<typeof look> => lookOnly(value) ?? {},
  },
  ({ id }) => id !== '',
);
export type AlertVariant = Kept<typeof variant>;

/** Older versions made this variant by themselves; one that the streamer changed in any way stays. */
function isLegacyGeneratedKickFollowRule(item: AlertVariant): boolean {
  const { overrides } = item;
  return (
    item.id === 'kick-follow' &&
    item.label === 'Kick Follow' &&
    item.eventType === 'follow' &&
    item.enabled &&
    item.platforms.join() === 'kick' &&
    overrides.titleTemplate === '{user}' &&
    overrides.messageTemplate === 'followed on {platform}' &&
    overrides.soundPreset === 'sparkle' &&
    overrides.titleColor === '#53fc18' &&
    overrides.accentColor === '#53fc18'
  );
}

export const sanitizeAlertBoxVariants = list(64, value => {
  // Older variants name a single platform.
  const single = isObject(value) && !isList(value.platforms);
  const kept = variant(single ? { ...value, platforms: [value.platform] } : value);
  return kept && !isLegacyGeneratedKickFollowRule(kept) ? kept : undefined;
});

export const alertBoxOverlay = section({
  ...look,
  /** The page with every alert also shows subs, gifts and tips. */
  combinedSupporterEvents: true,
  eventTypes: {
    follow: true,
    sub: true,
    gift: true,
    gift_sub: true,
    tip: true,
    cheer: true,
    raid: true,
    superchat: true,
    kofi_tip: true,
    member: true,
  } as Switches,
  platforms: {
    kick: true,
    twitch: true,
    tiktok: true,
    youtube: true,
    facebook: true,
    rumble: true,
    kofi: true,
  } as Switches,
  variants: sanitizeAlertBoxVariants,
});
