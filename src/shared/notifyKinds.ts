import { isSwitch, own } from './settings/rules.ts';

interface KindFlags {
  /** A row in the bell, unless the streamer chose otherwise. */
  bell: boolean;
  /** A desktop pop-up, unless the streamer chose otherwise. */
  popup: boolean;
  /** False: never a pop-up, whatever the settings say, and the settings page shows no switch for it. */
  popupAble: boolean;
  /** The service's website raises it too. */
  site: boolean;
}

const shown = { bell: true, popup: true, popupAble: true, site: false };

/** Every kind of notice, in the order of the settings page. */
export const KINDS = {
  /** A simulcast destination stopped during the stream. */
  drop: { ...shown, site: true },
  /** The service put the "be right back" screen on. */
  protect: { ...shown, site: true },
  /** The service ended the stream. */
  ended: { ...shown, site: true },
  /** YouTube got the stream but isn't live, is public, or has Auto-stop on. */
  youtubeLive: shown,
  stats: shown,
  signedout: shown,
  unstable: shown,
  actionFailed: shown,
  bugFixed: shown,
  bugQuestion: shown,
  overlayTooBig: { ...shown, popup: false, popupAble: false },
} as const satisfies Record<string, KindFlags>;

export type NotifyKind = keyof typeof KINDS;
export const KIND_IDS = Object.keys(KINDS) as NotifyKind[];

export const isKind = (kind: unknown): kind is NotifyKind =>
  typeof kind === 'string' && Object.hasOwn(KINDS, kind);

/** The `notify` section of the settings. */
export interface NotifySettings {
  /** Desktop pop-ups at all. */
  popups: boolean;
  /** Pop-ups play the system's notification sound. */
  sound: boolean;
  popup: Record<NotifyKind, boolean>;
  bell: Record<NotifyKind, boolean>;
}

const each = (choose: (kind: NotifyKind) => boolean) =>
  Object.fromEntries(KIND_IDS.map(kind => [kind, choose(kind)])) as Record<NotifyKind, boolean>;

const either = (value: unknown, otherwise: boolean) => (isSwitch(value) ? value : otherwise);

/** A saved setting filled in: a kind added later takes its default. */
export function resolve(saved: unknown): NotifySettings {
  const popup = own(saved, 'popup');
  const bell = own(saved, 'bell');
  return {
    popups: either(own(saved, 'popups'), true),
    sound: either(own(saved, 'sound'), true),
    popup: each(kind => KINDS[kind].popupAble && either(own(popup, kind), KINDS[kind].popup)),
    bell: each(kind => either(own(bell, kind), KINDS[kind].bell)),
  };
}

export const defaults = () => resolve({});
