import type { Handed } from './handed.ts';

/** Throws where another program speaks, which nobody here can stop. */
export function requireOwnVoice({ speech, t }: Pick<Handed, 'speech' | 't'>) {
  if (speech.current()?.engine === 'speakerbot') throw new Error(t('Use Speaker.bot'));
}

/** Answers what stands on the key or the dial. */
export function skipSpoken({ speech, t }: Pick<Handed, 'speech' | 't'>): string {
  if (speech.size() === 0) return t('Nothing to skip');
  requireOwnVoice({ speech, t });
  speech.skip();
  return t('Skipped');
}
