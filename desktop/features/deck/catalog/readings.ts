import type { Translate } from '#shared/platforms/capabilities.ts';
import type { IconName } from '../keyArt/icons.ts';
import type { DeckState } from './deckState.ts';
import type { DeckKeySpec, ShownSettings, Tone } from './keySpec.ts';

/** 3,723 seconds are 1:02:03, and 65 are 1:05. */
export function clock(ms: number): string {
  const seconds = Math.max(0, Math.floor(ms / 1000));
  const parts = [Math.floor(seconds / 60) % 60, seconds % 60];
  if (seconds >= 3600) parts.unshift(Math.floor(seconds / 3600));
  return parts.map((part, index) => (index === 0 ? `${part}` : `${part}`.padStart(2, '0'))).join(':');
}
export const clockSince = (since = Date.now()) => clock(Date.now() - since);

export const kindOf = ({ stream }: DeckState) => stream?.kind ?? 'offline';
export const isLive = (state: DeckState) => ['onair', 'connecting', 'brb', 'paused'].includes(kindOf(state));
export const isOnBreak = (state: DeckState) => ['brb', 'paused'].includes(kindOf(state));

/** A status line, whose tone is most often the key's own. */
export const saying = (tone: Tone, text: string) => ({ tone, status: { text, tone } });

export const unavailable = (icon: IconName, label: string, reason: string): DeckKeySpec => ({
  icon,
  label,
  ...saying('dim', reason),
});

export const switched = (isOn: boolean | undefined, t: Translate, on = t('On'), off = t('Off')) =>
  isOn ? { lit: true, ...saying('on', on) } : saying('idle', off);

/** Waits for the second press; null while none is asked for. */
export const pressAgain = ({ confirm }: ShownSettings, t: Translate, what: string) =>
  confirm ? { label: t('Press again'), lit: true, progress: confirm, ...saying('warn', what) } : null;
