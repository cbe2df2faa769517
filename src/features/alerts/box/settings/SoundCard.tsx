/*
 * Edits the sound of an alert: on or off, which sound, how loud and how fast. A sound of the
 * streamer's own is either a chosen file, kept as an address in the settings, or an address on the
 * web, and both live in `soundUrl`. A file is read and tried before it is stored, so one that is
 * refused leaves the present sound as it was.
 */
import { useState } from 'react';
import type { AlertBox } from '#shared/alertRules.ts';
import { verbatim } from '#shared/msg.ts';
import { STORED_FILES } from '#shared/storedFiles.ts';
import {
  CollapsibleCard,
  Field,
  Notice,
  SOUND_FILES,
  useFileChooser,
} from '../../../../components/controls/index.ts';
import { chosenLabel } from '../../../../components/look/index.ts';
import { t } from '../../../../i18n/index.ts';
import { canPlay, readAsAddress } from '../../../../services/fileAddresses.ts';
import { ALERT_SOUNDS } from '../chimes.ts';
import { OWN_SOUND } from '../sound.ts';
import { useEdited } from './edited.ts';
import { fileProblem } from './files.ts';
import { TrySound } from './TrySound.tsx';

/** A sound of the streamer's own that travels inside the settings. */
const isFile = (address: string) => address.startsWith('data:') || address.startsWith(STORED_FILES);

/**
 * `box` is the whole of the alert settings and not the edited section, because the check on a new
 * file takes all of them into account.
 */
function OwnSound({ box }: { box: AlertBox }) {
  const {
    section: { soundUrl },
    change,
  } = useEdited();
  // The reason the last file was refused. A file that is accepted clears it.
  const [problem, setProblem] = useState('');

  // The checks run in order and stop at the first problem, so the browser tries to play the file
  // only if its address passed.
  const { open, input } = useFileChooser(SOUND_FILES, async file => {
    // A file that can't be read becomes an empty address instead of an error, and goes through the
    // same check as the others.
    const address = await readAsAddress(file).catch(() => '');
    const refused =
      fileProblem(address, box) ||
      (!(await canPlay(file)) && t("That file can't be played. Pick an MP3, WAV or OGG sound."));
    // `refused` is `false` when neither check objects, and the state holds text, hence the
    // fallback.
    setProblem(refused || '');
    // Replaces a web address too, as both share the one field. The address box below then shows
    // empty, because `isFile` keeps embedded data and stored files out of it.
    if (!refused) change({ soundUrl: address });
  });

  return (
    <>
      <Field label={t('Audio file')}>
        <div className="sd-line">
          <button type="button" className="ui-btn-secondary" onClick={open}>
            {soundUrl ? t('Change audio file') : t('Choose audio file')}
          </button>
          {soundUrl && (
            <button type="button" className="ui-btn-ghost" onClick={() => change({ soundUrl: '' })}>
              {t('Clear audio')}
            </button>
          )}
        </div>
        <span className="sd-hint alert-address" translate={isFile(soundUrl) || !soundUrl ? undefined : 'no'}>
          {isFile(soundUrl) ? t('Embedded audio file') : soundUrl || t('No custom sound')}
        </span>
        {input}
      </Field>
      {problem && <Notice tone="danger">{problem}</Notice>}
      <Field label={t('Audio URL')}>
        <input
          type="url"
          className="ui-input"
          placeholder={verbatim('https://')}
          value={isFile(soundUrl) ? '' : soundUrl}
          onChange={event => change({ soundUrl: event.target.value.trim() })}
        />
      </Field>
    </>
  );
}

/**
 * The built-in sounds come from the keys of `ALERT_SOUNDS`, so an entry added there is offered
 * here as well. The streamer's own sound stands last.
 */
const sounds = () => [
  ...Object.entries(ALERT_SOUNDS).map(([value, { label }]) => ({ value, label: t(label) })),
  { value: OWN_SOUND, label: t('Your own sound') },
];

/**
 * The file and address fields appear just for the streamer's own sound. The other controls stay
 * while the sound is off, so it can be set up and tried beforehand, and the summary then says that
 * it is off.
 */
export function SoundCard({ box }: { box: AlertBox }) {
  // `look` already has the overrides of the rule in it, so the summary names the sound that this
  // alert would play.
  const { section: look, toggle, choice, slider } = useEdited();
  return (
    <CollapsibleCard
      id="alertSound"
      title={t('Sound')}
      summary={look.soundEnabled ? chosenLabel(sounds(), look.soundPreset) : t('Off')}
    >
      {toggle('soundEnabled', t('Enabled'))}
      {choice('soundPreset', t('Sound'), sounds())}
      {look.soundPreset === OWN_SOUND && <OwnSound box={box} />}
      {slider('soundVolume', t('Volume'), 0, 100, { isPart: true, step: 5 })}
      {slider('soundRate', t('Speed'), 0.5, 2, { step: 0.05, suffix: '' })}
      <TrySound>{t('Play sound')}</TrySound>
    </CollapsibleCard>
  );
}
