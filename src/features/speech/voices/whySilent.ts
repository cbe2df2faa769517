import type { VoiceAlias } from '#shared/settings/nativeTts.ts';
import { t } from '../../../i18n/index.ts';
import { engineOf } from '../engines.ts';
import type { Speech } from '../useSpeech.ts';

/** Why this voice says nothing: a word, and what to do. */
export function whySilent(
  { engine, voice }: VoiceAlias,
  { engines }: Pick<Speech, 'engines'>,
): readonly [word: string, advice: string] | null {
  if (engines[engine]?.enabled === false) {
    return [
      t('Service is off'),
      t(
        "This voice's service is turned off. Turn it on in TTS, Engine, More voice services, or pick another voice.",
      ),
    ];
  }
  return !voice && engineOf(engine)?.needsCreds
    ? [t('No voice'), t('Edit it and pick one of the voices that this service has.')]
    : null;
}
