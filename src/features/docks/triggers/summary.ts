/*
 * Turns a trigger into what a row shows, an icon and a line of text, and supplies the default
 * parameters of a type. Icons go by a word inside the trigger id, texts by the whole id, with the
 * type's own label for the rest.
 */
import {
  Gem,
  Gift,
  Heart,
  LogIn,
  type LucideIcon,
  MessageSquareText,
  Share2,
  Star,
  UserPlus,
  Users,
  Zap,
} from 'lucide-react';
import type { WebhookTriggerType } from '#shared/contract/webhookTriggers.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { t } from '../../../i18n/index.ts';

/**
 * The order matters: triggerIcon takes the first of these words that occurs in the id.
 * 'tiktok_gift_min' contains 'gift' and gets that icon, and an id with both 'gift' and 'sub' would
 * too. With no match it is Zap.
 */
const ICONS: Readonly<Record<string, LucideIcon>> = {
  gift: Gift,
  follow: UserPlus,
  share: Share2,
  like: Heart,
  chat: MessageSquareText,
  sub: Star,
  cheer: Gem,
  raid: Users,
  join: LogIn,
};

/** The sign of the family that a trigger belongs to. */
export const triggerIcon = (trigger: string): LucideIcon =>
  ICONS[Object.keys(ICONS).find(word => trigger.includes(word)) ?? ''] ?? Zap;

/** What sets an event off, in a line. */
export function triggerSummary({ id, label }: WebhookTriggerType, params: object) {
  // A missing parameter and an empty text both give the usual value.
  const param = (name: string, usual: string) => toText(own(params, name)) || usual;
  switch (id) {
    case 'tiktok_gift_min':
      return t('Gift {n}+ Coins', { n: param('minCoins', '50') });
    case 'tiktok_gift_exact':
      return t('Gift: {name}', { name: param('giftName', '-') });
    case 'tiktok_like':
      return t('Likes ≥ {n}', { n: param('minLikes', '10') });
    case 'twitch_cheer':
      return t('Cheer ≥ {n} bits', { n: param('minBits', '100') });
    case 'twitch_gift':
      return t('Gifted ≥ {n}', { n: param('minCount', '1') });
  }
  // Reached by ids without a case above. An id that ends in 'chat' with "hello" under contains
  // gives Chat: "hello". Without such a text the label is used.
  const text = id.endsWith('chat') && param('contains', '');
  return text ? t('Chat: "{text}"', { text }) : t(label);
}

/**
 * A parameter minCoins with default 50 becomes { minCoins: 50 }. Each call builds a new object, so
 * events do not share one.
 */
export const paramsOf = ({ params }: WebhookTriggerType) =>
  Object.fromEntries(params.map(param => [param.key, param.default]));
