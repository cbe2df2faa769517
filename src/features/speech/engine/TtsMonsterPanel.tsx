/*
 * Draws the settings panel for TTS Monster, from the API key down to the host override. Edits go
 * through one patching helper into the `ttsmonster` settings, and the panel is drawn again from
 * what is stored there. A stored key sets the voice list loading, and that list then feeds the
 * voice menu, the sample link and `CharacterVoices`. A test phrase takes its own route: it is
 * posted to the app, and whatever went wrong comes back as text for the line below the test.
 */
import { useEffect, useState } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import {
  CollapsibleCard,
  ConnectionStatePill,
  Field,
  SecretInput,
  SectionCard,
  SelectMenu,
  SwitchRow,
  ToldLine,
} from '../../../components/controls/index.ts';
import { connectionErrorText, ExternalLink, fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { apiRequest, isUnreached } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { tellIfUnheard } from '../obsSource.ts';
import { CharacterVoices } from './CharacterVoices.tsx';
import { ServiceVolume, SourceNote } from './serviceSound.tsx';
import { TestLine } from './TestLine.tsx';

const CONSOLE = 'console.tts.monster';
/**
 * Shown only as the placeholder of the host field. It is not written into the settings from here,
 * so an untouched field keeps whatever `monster.host` holds.
 */
const API = 'https://api.console.tts.monster';

type Monster = Settings['ttsmonster'];

/** The voices of the streamer's account; none without a key. */
function useMonsterVoices(apiKey: string) {
  const { saved } = useAppWindow();
  // The request carries no key of its own, which is why it has to wait for `saved()`: asked any
  // earlier, the app could still answer for the key that stood there before.
  const { value, error, isAsking, ask } = useAnswer(async () => {
    // The service is asked with the stored key.
    await saved();
    return apiRequest('GET /api/ttsmonster/voices');
  });
  // Asks once when the panel opens with a key, and again whenever the key changes. Without a key
  // nothing is asked; the Refresh button calls the same `ask`.
  useEffect(() => {
    if (apiKey) ask();
  }, [apiKey, ask]);
  // Both results are tied to the key, because an answer or error fetched earlier can outlive it.
  // With `apiKey` at '' this gives no voices and `failed: false`, whatever was last received.
  // While the first answer is still out, `voices` is an empty list too, so callers never handle
  // undefined.
  return { voices: (apiKey && value?.voices) || [], failed: Boolean(apiKey && error), isAsking, ask };
}

/**
 * Resolves to '' when the test went through and otherwise to the text to show, so the caller can
 * hand the result straight to `setProblem`.
 */
async function trySpeaking(text: string) {
  try {
    await apiRequest('POST /api/ttsmonster/test', { body: { text } });
    // Reached only when the service accepted the phrase. It puts up a toast of its own if no audio
    // source is open, and that case still counts as success here.
    await tellIfUnheard();
    return '';
  } catch (error) {
    // An app that couldn't be reached gets the general connection text; any other failure shows
    // the message that the error itself carries.
    return isUnreached(error)
      ? connectionErrorText(error, 'TTS Monster', { tag: 'ttsmonster' })
      : (error as Error).message;
  }
}

export function TtsMonsterPanel() {
  const { updateSetting } = useAppWindow();
  const monster = useSetting('ttsmonster');
  // Merges into the old settings through an updater function, so fields that a patch leaves out
  // keep their value. Removing the key patches `voiceId` and `voiceName` along with it, since a
  // chosen voice is of no use without the key.
  const change = (patch: Partial<Monster>) => updateSetting('ttsmonster', old => ({ ...old, ...patch }));
  const { apiKey, voiceId } = monster;
  const { voices, failed, isAsking, ask } = useMonsterVoices(apiKey);
  const [problem, setProblem] = useState('');
  // Shared by the voice menu and `CharacterVoices`. Names that come from the service are marked as
  // not to be translated; only the "(custom)" wording goes through `t`.
  const options = voices.map(({ voice_id, name, type }) => ({
    value: voice_id,
    label: type === 'custom' ? t('{name} (custom)', { name }) : <span translate="no">{name}</span>,
  }));
  // Undefined while the list is loading, and also when the stored voice isn't in it. In both cases
  // the menu puts `chosen` before the options, so that it can still show the current voice instead
  // of looking empty.
  const sample = voices.find(({ voice_id }) => voice_id === voiceId);
  // Known before the list has arrived.
  const chosen = { value: voiceId, label: <span translate="no">{monster.voiceName || voiceId}</span> };

  return (
    <>
      <SectionCard
        title={<span translate="no">TTS Monster</span>}
        hint={t('Streamer voice packs and custom voices from tts.monster.')}
      >
        <Field
          label={t('API key')}
          hintInline={
            <>
              {fillSlot(
                t('Get one at {x} under Account > API key.'),
                <ExternalLink href={`https://${CONSOLE}`}>
                  <span translate="no">{CONSOLE}</span>
                </ExternalLink>,
              )}{' '}
              {t(
                'Your key is stored locally and never leaves your machine except for direct calls to the TTS Monster API.',
              )}
            </>
          }
        >
          <div className="sd-line">
            <SecretInput
              saved={apiKey}
              placeholder={t('Paste your TTS Monster API key')}
              removeTitle={t('Remove the saved API key and the selected voice')}
              onSave={key => change(key ? { apiKey: key } : { apiKey: '', voiceId: '', voiceName: '' })}
            />
            <ConnectionStatePill
              state={apiKey ? 'connected' : 'idle'}
              label={apiKey ? t('Key saved') : t('No key saved')}
            />
          </div>
        </Field>
        <Field
          label={t('Voice')}
          hintInline={failed && t("The voice list didn't load. Check the key above, then click Refresh.")}
        >
          <div className="sd-line">
            <SelectMenu
              size="md"
              value={voiceId}
              placeholder={t('Pick a voice')}
              disabled={options.length === 0}
              options={sample || !voiceId ? options : [chosen, ...options]}
              onChange={value =>
                change({
                  voiceId: value,
                  voiceName: voices.find(({ voice_id }) => voice_id === value)?.name ?? '',
                })
              }
            />
            <button
              type="button"
              className="ui-btn-secondary"
              title={t('Re-fetch voices from TTS Monster')}
              disabled={!apiKey || isAsking}
              onClick={ask}
            >
              {isAsking ? t('Loading…') : t('Refresh')}
            </button>
          </div>
        </Field>
        {sample?.sample && (
          <ExternalLink href={sample.sample}>{t('Sample: {name}', { name: sample.name })}</ExternalLink>
        )}
        <ServiceVolume />
        <SourceNote />
        <TestLine
          label={t('Test speak')}
          sample={t('Sendaro TTS Monster test')}
          placeholder={t('Test phrase')}
          busyLabel={t('Synthesizing…')}
          obstacle={apiKey ? (voiceId ? undefined : t('Pick a voice first')) : t('Save an API key first')}
          run={async text => {
            // Cleared before the wait, so the failure of the last test doesn't stand there while
            // the next one runs.
            setProblem('');
            setProblem(await trySpeaking(text));
          }}
        />
        <ToldLine
          told={problem ? { ok: false, text: t('Test failed: {error}', { error: problem }) } : null}
        />
        <CharacterVoices voices={voices} options={options} monster={monster} change={change} />
        <SwitchRow
          label={t('Filter @-mentions')}
          hint={t(
            'Removes @username mentions before speaking. Usually not needed: TTS already has its own mention rule.',
          )}
          checked={monster.filterUsernames}
          onChange={filterUsernames => change({ filterUsernames })}
        />
      </SectionCard>
      <CollapsibleCard title={t('Advanced: API host override')}>
        <div className="sd-field">
          <input
            type="text"
            className="ui-input sd-hex"
            aria-label={t('API host override')}
            placeholder={API}
            value={monster.host}
            onChange={({ target }) => change({ host: target.value })}
          />
          <span className="sd-hint">
            {t(
              "Override the API base URL. Leave the default unless TTS Monster has moved the endpoint and you've found the new one.",
            )}
          </span>
        </div>
      </CollapsibleCard>
    </>
  );
}
