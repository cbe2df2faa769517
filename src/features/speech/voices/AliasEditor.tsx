/*
 * A form for one voice alias that keeps no copy of it: fields show the `alias` prop and report
 * patches through `change`, so the caller has to merge them and pass the result back. `useVoices`
 * loads the list of the alias's engine. That list fills the voice menu and also tells which modes
 * the chosen voice has, which `EngineFields` needs. Picking another engine empties the voice, asks
 * for another list and swaps the fields at the end.
 */
import { RefreshCw } from 'lucide-react';
import { useEffect, useRef } from 'react';
import type { VoiceAlias } from '#shared/settings/nativeTts.ts';
import { isNumber, isText } from '#shared/settings/rules.ts';
import { ELEVEN_MODELS, elevenModelOf, hasPitch, prettyVoiceName } from '#shared/speechCatalog.ts';
import { Field, SegmentedControl, SelectMenu } from '../../../components/controls/index.ts';
import { Slider } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { engineName, engineOf, useEngines, voicelessText } from '../engines.ts';
import type { Speech } from '../useSpeech.ts';

interface EditorProps {
  alias: VoiceAlias;
  /**
   * Takes only the fields that differ. The caller merges them into the alias, so a patch such as
   * `{ rate: 2 }` must leave the rest as it was.
   */
  change: (patch: Partial<VoiceAlias>) => void;
}

/**
 * The empty string counts as missing too: `textOf('', 'standard')` gives 'standard'.
 */
const textOf = (value: unknown, otherwise = '') => (isText(value) && value ? value : otherwise);
/**
 * Asks for the type and not for truthiness, so a stored 0 stays 0 and doesn't become the usual
 * value.
 */
const numberOf = (value: unknown, otherwise: number) => (isNumber(value) ? value : otherwise);

/** What only one engine can do. */
function EngineFields({ alias, change, modes }: EditorProps & { modes: readonly string[] }) {
  // `name` is both the field that is read and the key of the patch. `usual` is only shown while
  // the alias has no number of its own; it isn't stored until the slider is moved.
  const part = (name: 'stability' | 'similarity', label: string, usual: number) => (
    <Slider
      label={label}
      isPart
      min={0}
      max={100}
      step={5}
      value={numberOf(alias[name], usual)}
      onChange={value => change({ [name]: value })}
    />
  );
  const mode = textOf(alias.engineMode, 'standard');
  switch (alias.engine) {
    case 'elevenlabs':
      return (
        <>
          <Field label={t('Model')} hint={t('flash_v2_5 answers the fastest, which suits a busy chat.')}>
            <SelectMenu
              size="md"
              value={elevenModelOf(alias.modelId)}
              options={ELEVEN_MODELS.map(([value, hint]) => ({
                value,
                label: <span translate="no">{value}</span>,
                hint: t(hint),
              }))}
              onChange={modelId => change({ modelId })}
            />
          </Field>
          {part('stability', t('Stability'), 0.5)}
          {part('similarity', t('Similarity'), 0.75)}
        </>
      );
    // `modes` is empty while the voices load, or when the voice names none. Then the stored mode
    // is shown and all but 'long-form' are offered. Otherwise only the voice's own modes are: with
    // 'neural,generative' and a stored 'standard', the control shows 'neural', and nothing is
    // written until the streamer picks.
    case 'polly':
      return (
        <Field
          label={t('Engine mode')}
          hint={t(
            'Standard is cheapest; Neural and Generative are higher quality but limit which voices you can use.',
          )}
        >
          <SegmentedControl
            value={modes.includes(mode) || modes.length === 0 ? mode : modes[0]!}
            options={[
              { value: 'standard', label: t('Standard') },
              { value: 'neural', label: t('Neural') },
              { value: 'generative', label: t('Generative') },
              { value: 'long-form', label: t('Long-form') },
            ].filter(({ value }) => (modes.length > 0 ? modes.includes(value) : value !== 'long-form'))}
            onChange={engineMode => change({ engineMode })}
          />
        </Field>
      );
    case 'azure':
      return (
        <Field
          label={t('Style')}
          hint={t(
            'Optional voice style ("cheerful", "angry", "excited"). Only neural voices support styles.',
          )}
        >
          <input
            type="text"
            className="ui-input"
            placeholder={t('(default)')}
            value={textOf(alias.style)}
            onChange={({ target }) => change({ style: target.value })}
          />
        </Field>
      );
    // Other engines have no fields of their own, so the form ends with the volume.
    default:
      return null;
  }
}

/** `refresh` asks the engine anew: its list may be hours old. */
function useVoices(engine: string) {
  // A ref and not state: the request that starts right after the click has to see the flag, and
  // state would show it only after the next render.
  const refresh = useRef(false);
  const { value, error, isAsking, ask } = useAnswer(async () => {
    const query = refresh.current ? ({ refresh: '1' } as const) : {};
    // Put back before the request and not after it, so a refresh that fails doesn't make the next
    // ordinary load a refresh as well.
    refresh.current = false;
    const { voices } = await apiRequest('GET /api/native-tts/voices/:engine', { params: { engine }, query });
    return { engine, voices };
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another engine has other voices.
  useEffect(() => void ask(), [ask, engine]);
  // The answer carries the engine it was asked for. After a switch from 'azure' to 'polly', the
  // old answer is still there until the new one comes; the comparison gives an empty list
  // meanwhile, so no voice of the wrong engine can be picked.
  return {
    voices: value?.engine === engine ? value.voices : [],
    error,
    isAsking,
    refresh() {
      // Has to come before `ask()`, whose callback reads the flag and clears it.
      refresh.current = true;
      ask();
    },
  };
}

export function AliasEditor({ alias, switches, change }: EditorProps & { switches: Speech['engines'] }) {
  // Only an explicit `enabled: false` takes an engine out; one without a switch stays. While the
  // engines load, the list is empty.
  const engines = (useEngines() ?? []).filter(({ id }) => switches[id]?.enabled !== false);
  // Undefined while the engines load, or when the alias's engine is switched off. The menu's
  // placeholder still names the engine then, and the hint is left out.
  const engine = engines.find(({ id }) => id === alias.engine);
  const { voices, error, isAsking, refresh } = useVoices(alias.engine);
  // Of Amazon's voices, most speak in one or two ways only.
  const modes = (voices.find(({ id }) => id === alias.voice)?.engine ?? '').split(',').filter(Boolean);
  // Builds the rate or pitch slider from the engine's own [lowest, highest] pair. An engine
  // without that pair gets no slider. An unset value is shown as 0, which means the voice's
  // natural speed or pitch.
  const slider = (name: 'rate' | 'pitch', label: string, hint: string) => {
    const range = engineOf(alias.engine)?.[name];
    return (
      range && (
        <Slider
          label={label}
          hint={hint}
          min={range[0]}
          max={range[1]}
          value={alias[name] ?? 0}
          onChange={value => change({ [name]: value })}
        />
      )
    );
  };

  // A change of engine writes `voice: ''` in the same patch, because a voice id belongs to the
  // list of one engine. The stored voice's name is also the menu's placeholder, so it can be read
  // before the list has come. For an offline engine a failed load shows the bare error; for the
  // others it also points to the Engine page.
  return (
    <div className="speech-fields">
      <Field label={t('Name')} hint={t('What viewers type after !voice: keep it short.')}>
        <input
          type="text"
          className="ui-input"
          value={alias.name ?? ''}
          onChange={({ target }) => change({ name: target.value })}
        />
      </Field>
      <Field label={t('Engine')}>
        <SelectMenu
          size="md"
          value={alias.engine}
          placeholder={t(engineName(alias.engine))}
          options={engines.map(({ id, name, offline }) => ({
            value: id,
            label: <span translate="no">{offline ? t('{name} · offline', { name: t(name) }) : t(name)}</span>,
          }))}
          onChange={id => change({ engine: id, voice: '' })}
        />
      </Field>
      <Field
        label={t('Voice')}
        hint={engine && t(engine.hint)}
        hintInline={
          error && (
            <span className="sd-told">
              {engine?.offline
                ? error.message
                : t('Could not load voices: {error}. Check this engine on the Engine page, then refresh.', {
                    error: error.message,
                  })}
            </span>
          )
        }
      >
        <div className="sd-line">
          <SelectMenu
            size="md"
            value={alias.voice}
            placeholder={prettyVoiceName(alias.voice ?? '')}
            options={[
              { value: '', label: voicelessText(alias.engine, t('(none)')) },
              ...voices.map(({ id, name, culture, gender }) => ({
                value: id,
                label: <span translate="no">{[name, culture, gender].filter(Boolean).join(' · ')}</span>,
              })),
            ]}
            onChange={voice => change({ voice })}
          />
          <button
            type="button"
            className="ui-btn-icon"
            title={t('Refresh the voice list')}
            aria-label={t('Refresh the voice list')}
            disabled={isAsking}
            onClick={refresh}
          >
            {isAsking ? '…' : <RefreshCw size={15} aria-hidden="true" />}
          </button>
        </div>
      </Field>
      {slider('rate', t('Rate'), t('How fast it speaks. 0 is its own speed.'))}
      {hasPitch(alias) && slider('pitch', t('Pitch'), t('How high it speaks. 0 is its own voice.'))}
      <Slider
        label={t('Volume')}
        hint={t('Multiplied with the master volume on the Engine page.')}
        min={0}
        max={100}
        suffix="%"
        value={alias.volume ?? 100}
        onChange={volume => change({ volume })}
      />
      <EngineFields alias={alias} change={change} modes={modes} />
    </div>
  );
}
