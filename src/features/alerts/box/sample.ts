import { verbatim } from '#shared/msg.ts';
import type { PlatformEvent } from '#shared/records.ts';
import type { Card } from './presenter.ts';
import type { AlertLook } from './rules.ts';

export const SAMPLE_USER = verbatim('CheerfulOtter');
export const SAMPLE_WORDS = verbatim('Love the stream!');

const EVENT: PlatformEvent = {
  kind: 'event',
  type: 'superchat',
  platform: 'youtube',
  user: SAMPLE_USER,
  value: '$10.00',
  text: SAMPLE_WORDS,
};

/** What the streamer's preview shows while no alert plays: every alert looks like it, unless a rule says otherwise. */
export const sampleCard = (look: AlertLook): Card => ({ id: 0, event: EVENT, look, isExiting: false });
