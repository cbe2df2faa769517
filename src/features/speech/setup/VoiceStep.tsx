/*
 * Shows the voice menu and a button that plays a sample of the chosen voice or stops it. The
 * choice itself belongs to the parent's hook and arrives as a prop; only the playback and its
 * error text are kept here. Nothing is saved by listening.
 */
import { Play, Square } from 'lucide-react';
import { useState } from 'react';
import { VOICE_SAMPLE } from '#shared/speechCatalog.ts';
import { Field, SelectMenu, ToldLine } from '../../../components/controls/index.ts';
import { SwapLabel } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { ApiError, apiRequest } from '../../../services/api.ts';
import { useSample } from '../useSample.ts';
import type { VoiceChoice } from './voices.ts';

/**
 * An ApiError carries a message worth showing. For other failures the engine decides the advice:
 * "sapi" suggests another voice, the rest point to the internet connection.
 */
function whyNot(error: unknown, engine: string) {
  if (error instanceof ApiError) return t("The voice didn't play: {error}", { error: error.message });
  return engine === 'sapi'
    ? t("The voice didn't load. Pick another one.")
    : t("The voice didn't load. The free voices need an internet connection.");
}

export function VoiceStep({ voice }: { voice: VoiceChoice }) {
  const { isPlaying, play, stop } = useSample();
  const [problem, setProblem] = useState('');
  const { engine, options, chosen, choose, isLoading, sample } = voice;

  async function toggle() {
    setProblem('');
    if (isPlaying) return stop();
    // The sample carries the engine and voice as overrides, so a voice is heard before it is
    // saved.
    const body = { ...sample, text: t(VOICE_SAMPLE), local: true };
    try {
      // The request is passed as a function, not as a running promise, which leaves its start to
      // play.
      await play(() => apiRequest('POST /api/native-tts/test', { body }));
    } catch (error) {
      setProblem(whyNot(error, engine));
    }
  }

  return (
    <>
      <Field label={t('Voice')}>
        <div className="wizard-row">
          <SelectMenu
            size="md"
            value={chosen.value}
            options={options.map(({ value, label }) => ({
              value,
              label: value ? <span translate="no">{label}</span> : label,
            }))}
            onChange={value => {
              // Stopped before the choice changes, or the old voice would go on sounding under the
              // new name. The old error goes too, as it was about the other voice.
              stop();
              setProblem('');
              choose(value);
            }}
          />
          <button type="button" className="ui-btn-secondary" disabled={isLoading} onClick={toggle}>
            {isPlaying ? <Square size={14} aria-hidden="true" /> : <Play size={14} aria-hidden="true" />}
            <SwapLabel active={isPlaying ? 1 : 0} labels={[t('Play'), t('Stop')]} />
          </button>
        </div>
      </Field>
      <p className="sd-hint">{t('Plays on your speakers only, not on stream.')}</p>
      <ToldLine told={{ ok: false, text: problem }} />
    </>
  );
}
