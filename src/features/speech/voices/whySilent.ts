import type { VoiceAlias } from '#shared/settings/nativeTts.ts';
import { t } from '../../../i18n/index.ts';
import { engineName, engineOf } from '../engines.ts';
import type { Speech } from '../useSpeech.ts';

/** Why this voice says nothing: a word, and what to do. */
export function whySilent(
  { id, engine, voice }: VoiceAlias,
  { engines }: Pick<Speech, 'engines'>,
  /** The ids of those that their service no longer has. */
  lost: readonly string[],
): readonly [word: string, advice: string] | null {
  if (engines[engine]?.enabled === false) {
    return [
      t('Service is off'),
      t(
        "This voice's service is turned off. Turn it on in TTS, Engine, More voice services, or pick another voice.",
      ),
    ];
  }
  if (lost.includes(id)) {
    const service = t(engineName(engine));
    return [
      t('Voice is gone'),
      t('{service} no longer has this voice. Edit it and pick another one.', { service }),
    ];
  }
  return !voice && engineOf(engine)?.needsCreds
    ? [t('No voice'), t('Edit it and pick one of the voices that this service has.')]
    : null;
}
