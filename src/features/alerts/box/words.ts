import { msg } from '#shared/msg.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { cut, isText, own, toText } from '#shared/settings/rules.ts';
import { shownKind } from '#shared/shownKind.ts';
import { eventSourceLabel } from '#shared/tipServices.ts';
import { t, tp } from '../../../i18n/index.ts';
import { ALERT_PLATFORMS, type AlertLook, type AlertType, alertTypeOf } from './rules.ts';

const LONGEST_SPEECH = 400;

const ALERT_EVENT_WORDS: Record<AlertType, string> = {
  follow: msg('followed'),
  sub: msg('subscribed'),
  gift: msg('sent a gift'),
  gift_sub: msg('gifted subs'),
  tip: msg('tipped'),
  cheer: msg('cheered'),
  raid: msg('raided'),
  superchat: msg('sent a Super Chat'),
  member: msg('became a member'),
};

export const hasMark = ({ platform }: PlatformEvent) =>
  (ALERT_PLATFORMS as readonly string[]).includes(platform);

/** What somebody did, to be read after the name. */
function alertEventText(event: PlatformEvent): string {
  const type = alertTypeOf(event);
  const value = toText(event.value);
  const gift = toText(event.giftName);
  switch (type) {
    case 'gift': {
      if (!gift) break;
      const count = Number(event.repeatCount);
      return count > 1 ? t('sent {count}x {gift}', { count, gift }) : t('sent {gift}', { gift });
    }
    case 'gift_sub': {
      const count = Number(event.quantity) || Number.parseInt(value, 10);
      if (count > 0) return tp(count, 'gifted a sub', 'gifted {count} subs');
      break;
    }
    case 'raid':
      if (Number(value) > 0)
        return tp(Number(value), 'raided with {count} viewer', 'raided with {count} viewers');
      if (value && value !== '0') return t('raided with {value}', { value });
      break;
    case 'sub':
      if (value) return t('subscribed ({value})', { value });
      break;
    case 'cheer':
      if (value) return t('cheered {value}', { value });
      break;
    case 'tip':
      if (value) return t('tipped {value}', { value });
      break;
    case 'member': {
      const months = Number(event.months);
      if (shownKind(event) === 'member_milestone' && months > 0)
        return tp(months, 'has been a member for {count} month', 'has been a member for {count} months');
      break;
    }
    case 'superchat':
      if (value) return t('sent a Super Chat {value}', { value });
      break;
  }
  const words = own(ALERT_EVENT_WORDS, type);
  return isText(words) ? t(words) : type || t('alert');
}

const TOKENS: Record<string, (event: PlatformEvent) => string> = {
  user: ({ user }) => toText(user) || t('Someone'),
  platform: eventSourceLabel,
  type: event => alertTypeOf(event) || t('alert'),
  event: alertEventText,
  value: ({ value }) => toText(value),
  giftName: ({ giftName }) => toText(giftName),
  message: ({ text }) => (isText(text) ? text : ''),
};

/** Other braces stay as they were typed. */
export const renderTemplate = (template: string, event: PlatformEvent) =>
  template.replace(/\{(\w+)\}/g, (typed, name: string) =>
    Object.hasOwn(TOKENS, name) ? TOKENS[name]!(event) : typed,
  );

/** What a voice says of an alert. Parts that stay empty leave no lonely full stops behind. */
export function spokenText({ ttsTemplate }: Pick<AlertLook, 'ttsTemplate'>, event: PlatformEvent) {
  const text = renderTemplate(ttsTemplate || DEFAULTS.settings.alertBoxOverlay.ttsTemplate, event)
    .replace(/\s+/g, ' ')
    .replace(/ ([.,!?])/g, '$1')
    .replace(/([.,!?])(?: ?[.,!?])+/g, '$1')
    .trim();
  return cut(text, LONGEST_SPEECH);
}
