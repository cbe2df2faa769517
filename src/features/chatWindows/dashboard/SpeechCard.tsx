/*
 * Offers pills for who is read aloud, for speech as a whole and for clearing the chat. The speech
 * pills rewrite the `tts` setting through `change`, and which of them is lit is worked out from
 * that same setting. Clearing posts straight to the server.
 */
import { ttsEnabledAny, turnAllTts } from '#shared/speechCatalog.ts';
import { msg, t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { apiPostWithToast } from '../../../services/api.ts';
import { readAllFor, ttsAudienceOf } from '../quickCommands/readAloud.ts';
import { Card, Pill, Pills, useSave } from './Pill.tsx';

/**
 * The keys are compared with the result of `ttsAudienceOf` and passed to `readAllFor`, so both
 * must know them.
 */
const AUDIENCES = {
  everyone: msg('Everyone'),
  followers: msg('Followers'),
  subscribers: msg('Subscribers'),
};

/** Who is read aloud, and a clean chat. */
export function SpeechCard() {
  const tts = useSetting('tts');
  const save = useSave();
  // Should this be none of the three keys, no audience pill is lit.
  const audience = ttsAudienceOf(tts);
  const isOn = ttsEnabledAny(tts);
  const change = (next: (all: typeof tts) => typeof tts) => save(page => page.updateSetting('tts', next));
  return (
    <Card title={t('Quick commands')}>
      <Pills title={t('TTS audience')}>
        {Object.entries(AUDIENCES).map(([key, label]) => (
          <Pill
            key={key}
            label={t(label)}
            on={audience === key}
            onPress={() => change(all => readAllFor(all, key))}
          />
        ))}
      </Pills>
      <Pills title={t('Actions')}>
        <Pill
          label={isOn ? t('TTS on') : t('TTS off')}
          on={isOn}
          onPress={() => change(all => turnAllTts(all, !isOn))}
        />
        <Pill isDangerous label={t('Clear chat')} onPress={() => apiPostWithToast('POST /api/chat/clear')} />
      </Pills>
    </Card>
  );
}
