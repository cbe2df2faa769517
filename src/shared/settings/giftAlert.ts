import { everyPlatform, type Switches } from './rules.ts';
import { section } from './schema.ts';

/** Cards for gifts, subs and tips, as an overlay and in a window of their own. */
export const giftAlertOverlay = section({
  position: 'top-left',
  edgeX: 24,
  edgeY: 24,
  width: 480,
  maxVisible: 3,
  durationMs: 6000,
  coalesceWindowMs: 20_000,
  chimeEnabled: true,
  chimeVolume: 0.35,
  /** Sounds each time a card counts up, too. */
  chimeOnBump: false,
  fontFamily: 'Nunito',
  fontWeight: 800,
  bubbleColor: '#141417',
  bubbleOpacity: 0.85,
  bubbleBlur: 8,
  accentColor: '#ffd166',
  textColor: '#ffffff',
  usernameColor: '#ffffff',
  avatarSize: 56,
  giftSize: 72,
  borderRadius: 28,
  paddingX: 16,
  paddingY: 10,
  showAvatar: true,
  showPlatformIcon: true,
  textShadow: true,
  eventTypes: {
    gift: true,
    sub: true,
    tip: true,
    cheer: true,
    superchat: true,
    kofi_tip: true,
    gift_sub: true,
    raid: false,
    member: false,
  } as Switches,
  platforms: everyPlatform(true),
  /** Everyone who is given a sub gets a card of their own. */
  showGiftRecipients: false,
  windowWidth: 560,
  windowHeight: 220,
});
