import { clockTime } from '#shared/clockTime.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { IconName } from '../keyArt/icons.ts';
import type { DeckState } from './deckState.ts';
import type { DeckKeySpec, ShownSettings, Tone } from './keySpec.ts';

export const clockSince = (since = Date.now()) => clockTime(Date.now() - since);

export const kindOf = ({ stream }: DeckState) => stream?.kind ?? 'offline';
export const isLive = (state: DeckState) => ['onair', 'connecting', 'brb', 'paused'].includes(kindOf(state));
export const isOnBreak = (state: DeckState) => ['brb', 'paused'].includes(kindOf(state));
/** Viewers have it, be it the break screen: there is something to clip and to mark. */
export const isShown = (state: DeckState) => kindOf(state) === 'onair' || isOnBreak(state);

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
