import { useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { STORED_FILES } from '#shared/storedFiles.ts';
import {
  Field,
  Notice,
  SectionCard,
  SelectMenu,
  SOUND_FILES,
  useFileChooser,
} from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { canPlay, readAsAddress } from '../../../../services/fileAddresses.ts';
import { ALERT_SOUNDS } from '../chimes.ts';
import type { AlertBox } from '../rules.ts';
import { OWN_SOUND } from '../sound.ts';
import { Amount, OnOff, useEdited } from './edited.ts';
import { fileProblem } from './files.ts';
import { TrySound } from './TrySound.tsx';

/** A sound of the streamer's own that travels inside the settings. */
const isFile = (address: string) => address.startsWith('data:') || address.startsWith(STORED_FILES);

function OwnSound({ box }: { box: AlertBox }) {
  const {
    section: { soundUrl },
    change,
  } = useEdited();
  const [problem, setProblem] = useState('');

  const { open, input } = useFileChooser(SOUND_FILES, async file => {
    const address = await readAsAddress(file).catch(() => '');
    const refused =
      fileProblem(address, box) ||
      (!(await canPlay(file)) && t("That file can't be played. Pick an MP3, WAV or OGG sound."));
    setProblem(refused || '');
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

export function SoundCard({ box }: { box: AlertBox }) {
  const { section: look, change } = useEdited();
  return (
    <SectionCard title={t('Sound')}>
      <OnOff name="soundEnabled" label={t('Enabled')} />
      <Field label={t('Sound')}>
        <SelectMenu
          size="md"
          value={look.soundPreset || 'chime'}
          options={[
            ...Object.entries(ALERT_SOUNDS).map(([value, { label }]) => ({ value, label: t(label) })),
            { value: OWN_SOUND, label: t('Your own sound') },
          ]}
          onChange={soundPreset => change({ soundPreset })}
        />
      </Field>
      {look.soundPreset === OWN_SOUND && <OwnSound box={box} />}
      <Amount name="soundVolume" label={t('Volume')} isPart min={0} max={100} step={5} />
      <Amount name="soundRate" label={t('Speed')} min={0.5} max={2} step={0.05} />
      <TrySound>{t('Play sound')}</TrySound>
    </SectionCard>
  );
}
