import { ALERT_TYPES, type AlertType, ANY, canSend } from '#shared/alertRules.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { AlertVariant } from '#shared/settings/alertBox.ts';
import { newId } from '#shared/settings/rules.ts';
import { TIP_SERVICES } from '#shared/tipServices.ts';
import { formatList } from '../../../../i18n/formatList.ts';
import { msg, t } from '../../../../i18n/index.ts';

const TYPE_LABELS: Record<AlertType, string> = {
  follow: msg('Follow'),
  sub: msg('Sub'),
  gift_sub: msg('Gift subs'),
  gift: msg('Gift'),
  cheer: msg('Cheer'),
  raid: msg('Raid'),
  superchat: msg('Super Chat'),
  member: msg('Member'),
  tip: msg('Tip'),
};

export const typeLabel = (type: string) =>
  type === ANY ? t('Any event') : t(TYPE_LABELS[type as AlertType]);
const platformsLabel = (platforms: readonly string[]) =>
  platforms.includes(ANY) ? t('Any platform') : platforms.map(platformLabel).join(' + ');

/** What at least one of the platforms can send. */
export const typesOf = (platforms: readonly string[]) =>
  ALERT_TYPES.filter(type => platforms.includes(ANY) || platforms.some(platform => canSend(platform, type)));

/** The type itself where one of the platforms has it, or else their first one. */
export const typeFor = (platforms: readonly string[], type: string): AlertType =>
  typesOf(platforms).find(known => known === type) ?? typesOf(platforms)[0] ?? 'follow';

export const ruleName = ({ label, platforms, eventType }: AlertVariant) =>
  label || `${platformsLabel(platforms)} / ${typeLabel(eventType)}`;

/** The rule for exactly these alerts. */
export const findRule = (rules: readonly AlertVariant[], platform: string, type: string) =>
  rules.find(({ platforms, eventType }) => eventType === type && platforms.join() === platform);

export function newRule(platform: string, wanted: string): AlertVariant {
  const eventType = typeFor([platform], wanted);
  return {
    id: newId('alert'),
    label: `${platformLabel(platform)} ${typeLabel(eventType)}`,
    platforms: [platform],
    eventType,
    enabled: true,
    minAmount: 0,
    maxAmount: 0,
    // Viewers read the second one, with its words filled in.
    overrides: { titleTemplate: '{user}', messageTemplate: `${t('{event} on {platform}')}\n{message}` },
  };
}

const isSpokenTip = ({ eventType, platforms, overrides }: AlertVariant) =>
  eventType === 'tip' && platforms.includes(ANY) && overrides.ttsEnabled === true;

/** The rule by which a voice reads tips, and nothing else. A new one, where there is none. */
export const spokenTipRule = (rules: readonly AlertVariant[]): AlertVariant =>
  rules.find(isSpokenTip) ?? {
    ...newRule(ANY, 'tip'),
    label: t('Read tips and donations aloud'),
    overrides: { ttsEnabled: true },
  };

/** What a rule becomes when one of its platforms is pressed. "Any" stands alone, and a rule has at least one. */
export function pressPlatform(rule: AlertVariant, pressed: string): Partial<AlertVariant> {
  const { platforms, eventType } = rule;
  const others = platforms.filter(platform => platform !== pressed && platform !== ANY && pressed !== ANY);
  const chosen = platforms.includes(pressed) ? others : [...others, pressed];
  const next = chosen.length > 0 ? chosen : ['kick'];
  return {
    platforms: next,
    eventType: eventType === ANY ? ANY : typeFor(next, eventType),
  };
}

/** What its name on a button doesn't say. */
export const kofiHint = () =>
  t('Ko-fi also stands for tips from {services}.', {
    services: formatList(Object.values(TIP_SERVICES).map(({ name }) => name)),
  });
