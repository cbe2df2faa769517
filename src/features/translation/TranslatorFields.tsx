import { useEffect } from 'react';
import { verbatim } from '#shared/msg.ts';
import { Field, Notice, SecretInput } from '../../components/controls/index.ts';
import { formatTime, t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { usePanel } from '../../live/panel.ts';
import { apiRequest } from '../../services/api.ts';

/** Whatever the language, one of them is foreign. */
const SAMPLES = { es: 'Hola a todos', en: 'Hello everybody' };

/** Why chat isn't translated, and the key that helps. */
export function TranslatorFields({ target }: { target: string }) {
  const { updateSetting } = useAppWindow();
  const { apiKey } = useSetting('translator');
  const { value } = usePanel(() => apiRequest('GET /api/translation'), {
    translator: (_, frame) => frame.translator,
  });
  // Whether it works shows at once, and not with the first foreign line of a stream.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new key may change the answer.
  useEffect(() => {
    const text = target === 'es' ? SAMPLES.en : SAMPLES.es;
    void apiRequest('POST /api/translation', { body: { text, target } }).catch(() => {});
  }, [target, apiKey]);

  const { refusal = '', waitsUntil = 0 } = value ?? {};
  const time = formatTime(waitsUntil);
  return (
    <>
      {waitsUntil > 0 && (
        <Notice tone="warning">
          {refusal
            ? t('Chat isn\'t translated: Google says "{refusal}".', { refusal })
            : t(
                "Chat isn't translated: Google turns free translations away just now. Sendaro asks again at {time}. With a key of your own it works at once.",
                { time },
              )}
        </Notice>
      )}
      <Field
        label={t('Google Cloud key (optional)')}
        hint={t(
          'Translates with your own Google Cloud project, where the Cloud Translation API must be on. Google may charge you for it.',
        )}
      >
        <SecretInput
          saved={apiKey}
          placeholder={verbatim('AIza…')}
          onSave={key => updateSetting('translator', { apiKey: key })}
        />
      </Field>
    </>
  );
}
