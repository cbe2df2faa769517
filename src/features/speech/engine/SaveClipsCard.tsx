/*
 * Edits the saveToFile group of the speech settings: whether clips are kept, where, under which
 * name and up to what total size. The controls send small patches through change, which writes the
 * group back as a whole. The server tells the usual folder, shown while none is set, and opens the
 * folder picker, whose answer takes the same way through change.
 */
import { useEffect } from 'react';
import {
  CollapsibleCard,
  Field,
  NumberBox,
  SavedInput,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiPostWithToast, apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { useLatest } from '../../../services/useLatest.ts';
import { useMask, useStreamerMode } from '../../streamerMode/index.ts';
import { useSpeech } from '../useSpeech.ts';

/**
 * Serves only as the placeholder of the filename box; it is not written to the settings from here.
 */
const TEMPLATE = '{ts}_{user}_{alias}';

export function SaveClipsCard() {
  const { cfg, writeCfg } = useSpeech();
  const { saveToFile } = cfg;
  // A patch names just the changed fields, so { enabled: true } goes out together with the folder,
  // filename and cap already held. Those come from the render that made this function, so an old
  // copy of it would write old values back.
  const change = (patch: Partial<typeof saveToFile>) => writeCfg({ saveToFile: { ...saveToFile, ...patch } });
  // The dialog stays open for as long as the streamer likes.
  const latest = useLatest(change);
  const { value, ask } = useAnswer(() => apiRequest('GET /api/native-tts/save-default-folder'));
  useEffect(() => void ask(), [ask]);
  // Empty until the answer is in; the folder box then shows "(default)" as its placeholder.
  const usual = value?.folder ?? '';
  // The folders of most streamers bear their name.
  const { hidden } = useStreamerMode();
  // Masked for display only: the picker below is sent the plain path.
  const shown = useMask('path')(usual);

  async function pick() {
    const answer = await apiPostWithToast('POST /api/native-tts/pick-folder', {
      body: { startIn: saveToFile.folder || usual },
      failMessage: t('Could not open the folder picker'),
    });
    // No answer, or one without a folder, changes nothing. Reading latest.current after the wait
    // picks the newest change, so a cap edited while the dialog was open is kept.
    if (answer && 'folder' in answer) latest.current({ folder: answer.folder });
  }

  return (
    <CollapsibleCard
      title={t('Save TTS audio to disk')}
      summary={saveToFile.enabled ? t('On') : t('Off')}
      hint={t(
        'Every spoken clip gets saved as a file. Useful for review, debugging and highlights. The oldest files are deleted first when the total size hits the cap.',
      )}
    >
      <SwitchRow
        label={t('Save every clip to disk')}
        checked={saveToFile.enabled}
        onChange={enabled => change({ enabled })}
      />
      <Field label={t('Folder')} hint={shown && t('Empty = {folder}', { folder: shown })}>
        <div className="sd-line">
          <SavedInput
            type={hidden ? 'password' : 'text'}
            className="sd-hex"
            translate="no"
            ariaLabel={t('Folder')}
            placeholder={shown || t('(default)')}
            value={saveToFile.folder}
            onSave={folder => change({ folder })}
          />
          <button type="button" className="ui-btn-secondary" onClick={pick}>
            {t('Browse…')}
          </button>
        </div>
      </Field>
      <div className="speech-fields">
        <Field
          label={t('Filename template')}
          hint={t('Words in braces are filled in for you: {tokens}.', {
            tokens: '{ts}, {user}, {alias}, {engine}, {platform}',
          })}
        >
          <input
            type="text"
            className="ui-input sd-hex"
            translate="no"
            placeholder={TEMPLATE}
            value={saveToFile.filename}
            onChange={({ target }) => change({ filename: target.value })}
          />
        </Field>
        <Field
          label={t('Max storage (MB)')}
          hint={t('0 = no cap. Above this, the oldest files are deleted.')}
        >
          <NumberBox
            // Clips are deleted down to it at once: "5" on the way to "500" would leave hardly any.
            deferred
            min={0}
            step={50}
            value={saveToFile.maxStorageMb}
            onChange={({ target }) => change({ maxStorageMb: target.valueAsNumber })}
          />
        </Field>
      </div>
    </CollapsibleCard>
  );
}
