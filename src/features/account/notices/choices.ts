import type { Body } from '#shared/contract/index.ts';
import type { NoticesView } from '#shared/contract/notifications.ts';
import { msg } from '#shared/msg.ts';
import { NOTIFY_GROUPS, type NotifyRow } from './groups.ts';

export type Choices = Readonly<Record<string, boolean>>;

/** What the account keeps. */
export interface AccountPrefs {
  email: Choices;
  /** On the service's website, while it is open. */
  screen: Choices;
  skipSeen: boolean;
}
export interface AccountView {
  prefs: AccountPrefs;
  email: string;
  /** False while the service sends no e-mails at all. */
  mailOn: boolean;
}
export type AccountPatch = Partial<AccountPrefs>;
export type PcPatch = Body<'POST /api/notifications/prefs'>;

export const EMAIL_KINDS = NOTIFY_GROUPS.flatMap(({ rows }) => rows)
  .filter(({ appOnly }) => !appOnly)
  .map(({ id }) => id);
export const SCREEN_KINDS = ['drop', 'protect', 'report'];
const RECOMMENDED_EMAIL_KINDS = new Set([
  ...['drop', 'ended', 'trouble', 'video', 'signedout', 'data', 'help', 'tips', 'news'],
]);

export const EMAIL_PRESETS = [
  {
    id: 'all',
    name: msg('Everything'),
    desc: msg('Every alert and every stream report by email, plus news and tips.'),
    sends: (_kind: string) => true,
  },
  {
    id: 'recommended',
    name: msg('What matters'),
    desc: msg(
      'Problems, warnings and a few tips by email. Stream reports and the be-right-back screen stay on screen.',
    ),
    sends: (kind: string) => RECOMMENDED_EMAIL_KINDS.has(kind),
  },
  {
    id: 'must',
    name: msg('Only the must-haves'),
    desc: msg('Only the emails that are always sent. Alerts still show on screen.'),
    sends: (_kind: string) => false,
  },
] as const;
export type Preset = (typeof EMAIL_PRESETS)[number];

const choose = (kinds: readonly string[], chosen: (kind: string) => boolean): Choices =>
  Object.fromEntries(kinds.map(kind => [kind, chosen(kind)]));

export const presetPatch = ({ sends }: Preset) => ({
  email: choose(EMAIL_KINDS, sends),
  screen: choose(SCREEN_KINDS, () => true),
});
export const noEmails = () => ({ email: choose(EMAIL_KINDS, () => false) });

/** The preset that the choices make; undefined for a mix of the streamer's own. */
export const presetOf = ({ email, screen }: AccountPrefs) =>
  SCREEN_KINDS.every(kind => screen[kind])
    ? EMAIL_PRESETS.find(({ sends }) => EMAIL_KINDS.every(kind => (email[kind] ?? false) === sends(kind)))
    : undefined;

/** Whether the switches for this PC mean anything: some notices are only raised by the service's website. */
export function isPcRowShown(pc: NoticesView, kind: NotifyRow['pc']): kind is NonNullable<NotifyRow['pc']> {
  const flags = kind && Object.hasOwn(pc.kinds, kind) ? pc.kinds[kind] : undefined;
  // This PC's own relay tells of a dropped platform too.
  return flags !== undefined && (!flags.site || kind === 'drop' || pc.sitePush);
}

/** The single choices of a patch change, all others stay. */
export function withPatch<Prefs extends object>(prefs: Prefs, patch: object): Prefs {
  const own = prefs as Record<string, unknown>;
  const changed = Object.entries(patch).map(([field, value]) => [
    field,
    typeof value === 'object' ? { ...(own[field] as object), ...value } : value,
  ]);
  return { ...prefs, ...Object.fromEntries(changed) };
}
