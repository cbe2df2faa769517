import { verbatim } from '#shared/msg.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import type { PlatformEvent } from '#shared/records.ts';
import type { AlertVariant } from '#shared/settings/alertBox.ts';
import { ALERT_PLATFORMS, ANY, canSend } from '../rules.ts';
import { typeFor } from './variants.ts';

export const SAMPLE_USER = verbatim('CheerfulOtter');
const GIFT = verbatim('Pixel Heart');

const VALUES: Partial<Record<string, string>> = {
  raid: '38',
  gift: GIFT,
  // As platforms write it, so that its subs are counted.
  gift_sub: '5x',
  cheer: verbatim('500 bits'),
  tip: '$10',
};
const WITH_WORDS = ['tip', 'kofi_tip', 'superchat'];

export interface TestChoice {
  platform: string;
  type: string;
  user: string;
}

/** An event like those that the edited rule is for, or else the one that was picked. */
export function sampleEvent({ platform, type, user }: TestChoice, rule?: AlertVariant): PlatformEvent {
  const platforms = rule?.platforms ?? [platform];
  const kind = rule && rule.eventType !== ANY ? rule.eventType : typeFor(platforms, type);
  const senders = platforms.includes(ANY) ? [platform, ...ALERT_PLATFORMS] : platforms;
  // A cheer from Kick would alert nobody, however well the rule is made.
  const from = senders.find(id => canSend(id, kind)) ?? platform;
  const now = Date.now();
  return {
    kind: 'event',
    type: kind,
    platform: from as PlatformId,
    user: user.trim() || SAMPLE_USER,
    value: VALUES[kind],
    giftName: kind === 'gift' ? GIFT : undefined,
    text: WITH_WORDS.includes(kind) ? verbatim('Love the stream!') : undefined,
    timestamp: now,
    id: `alertbox-test-${now}`,
  };
}
