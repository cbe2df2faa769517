import { isTypeOn } from './eventSwitches.ts';
import { streamEvent } from './events.ts';
import type { PlatformEvent } from './records.ts';
import type { AlertVariant } from './settings/alertBox.ts';
import { DEFAULTS, type Settings } from './settings/index.ts';
import { own } from './settings/rules.ts';
import { type ShownKind, shownKind } from './shownKind.ts';

export type AlertBox = Settings['alertBoxOverlay'];
/** What one alert is drawn, heard and spoken with. */
export type AlertLook = Omit<AlertBox, 'eventTypes' | 'platforms' | 'variants' | 'combinedSupporterEvents'>;

export const ANY = '*';

export const ALERT_PLATFORMS = ['twitch', 'kick', 'tiktok', 'youtube', 'facebook', 'rumble', 'kofi'] as const;

/** Where each type of alert can come from. Other types come from anywhere, and alert only by a rule for any event. */
const ALERT_TYPE_PLATFORMS = {
  follow: ['kick', 'twitch', 'tiktok', 'rumble'],
  sub: ['kick', 'twitch', 'rumble'],
  gift: ['tiktok', 'youtube'],
  cheer: ['twitch'],
  raid: ['kick', 'twitch'],
  superchat: ['youtube'],
  member: ['youtube'],
  gift_sub: ['kick', 'twitch', 'youtube', 'rumble'],
  // Kick's own money comes as tips, and so do Facebook's Stars and Rumble's rants.
  tip: ['kofi', 'kick', 'facebook', 'rumble'],
} as const;
export type AlertType = keyof typeof ALERT_TYPE_PLATFORMS;
export const ALERT_TYPES = Object.keys(ALERT_TYPE_PLATFORMS) as AlertType[];

export function canSend(platform: string, type: string) {
  const platforms = own(ALERT_TYPE_PLATFORMS, type) as readonly string[] | undefined;
  return platforms?.includes(platform) ?? true;
}

const SHARED_TYPES: Partial<Record<ShownKind, AlertType>> = { kofi_tip: 'tip', member_milestone: 'member' };

export function alertTypeOf(event: PlatformEvent): string {
  const kind = shownKind(event);
  return SHARED_TYPES[kind] ?? (kind === 'other' ? event.type : kind);
}

/** How big an event is in its own unit: bits, coins, money, gifted subs or raiding viewers. */
export function alertAmount(message: PlatformEvent): number {
  const event = streamEvent(message);
  switch (event.eventClass) {
    case 'cheer':
    case 'tip':
    case 'superchat':
    case 'virtual_gift':
      return event.money?.value ?? 0;
    case 'gift_sub':
      return event.quantity;
    case 'raid':
      return event.viewers;
    case 'follow':
    case 'sub':
    case 'resub':
    case 'sub_gift_received':
    case 'reward':
    case 'like':
    case 'share':
    case 'join':
    case 'clip':
    case 'live':
    case 'stream_online':
    case 'stream_offline':
    case 'ad_break':
    case 'moderation':
    case 'other':
      return 0;
  }
}

const hasRange = ({ minAmount, maxAmount }: AlertVariant) => minAmount > 0 || maxAmount > 0;

function matches(rule: AlertVariant, event: PlatformEvent, type: string) {
  const { enabled, platforms, eventType, minAmount, maxAmount } = rule;
  if (!enabled || !(platforms.includes(ANY) || platforms.includes(event.platform))) return false;
  if ((eventType !== ANY && eventType !== type) || !canSend(event.platform, type)) return false;
  if (!hasRange(rule)) return true;
  const amount = alertAmount(event);
  return amount >= minAmount && (maxAmount <= 0 || amount <= maxAmount);
}

/** The closer a rule describes an event, the higher: first by amount and type, then by platform. */
function closeness(rule: AlertVariant) {
  const { platforms, eventType, minAmount } = rule;
  const byPlatform = platforms.includes(ANY) ? 0 : 2 + Math.min(2, platforms.length);
  const byAmount = hasRange(rule) ? 1 + Math.min(0.999, minAmount / 1_000_000_000) : 0;
  return byPlatform + (eventType === ANY ? 0 : 3) + byAmount;
}

/** The streamer's rule for an event. Of two that fit equally well, the later one wins. */
export function matchAlertVariant(variants: readonly AlertVariant[], event: PlatformEvent) {
  const type = alertTypeOf(event);
  let best: AlertVariant | undefined;
  for (const rule of variants) {
    if (matches(rule, event, type) && (!best || closeness(rule) >= closeness(best))) best = rule;
  }
  return best;
}

export const lookFor = (box: AlertBox, event: PlatformEvent): AlertLook => ({
  ...box,
  ...matchAlertVariant(box.variants, event)?.overrides,
});

/** A rule shows its events also where their type or platform is switched off. */
export function shouldShowAlert(box: AlertBox, event: PlatformEvent, isCombined: boolean) {
  const type = alertTypeOf(event);
  if (event.eventClass === 'sub_gift_received' && !box.giftRecipientAlerts) return false;
  // Everyone but a follower supports the stream.
  if (isCombined && !box.combinedSupporterEvents && type !== 'follow' && own(ALERT_TYPE_PLATFORMS, type))
    return false;
  if (matchAlertVariant(box.variants, event)) return true;
  return (
    isTypeOn(box.eventTypes, type) &&
    own(box.platforms, event.platform) === true &&
    canSend(event.platform, type)
  );
}

/** The alert says aloud what the viewer wrote. */
export function speaksWords(box: AlertBox, event: PlatformEvent, isCombined: boolean) {
  const { ttsEnabled, ttsTemplate } = lookFor(box, event);
  const template = ttsTemplate || DEFAULTS.settings.alertBoxOverlay.ttsTemplate;
  return ttsEnabled && template.includes('{message}') && shouldShowAlert(box, event, isCombined);
}
