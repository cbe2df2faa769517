/*
 * Lets the streamer pick a sound file, turns away one that is over 1 MB or can't be played, and
 * hands the others to the parent as an address with a shortened name. The checks go from cheap to
 * costly: the size, then whether it plays, then reading it whole. Kept here are the progress and
 * the last problem; the chosen file itself comes back through `chime`.
 */
import { useState } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import { cut } from '#shared/settings/rules.ts';
import { Notice, SOUND_FILES, useFileChooser } from '../../../components/controls/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { canPlay, readAsAddress } from '../../../services/fileAddresses.ts';
import { OWN_FILE, playChime } from './sink.ts';

export type Chime = Settings['chatSounds']['chimes']['message'];

const MB = 1024 * 1024;

interface Props {
  chime: Chime;
  onChange: (change: Pick<Chime, 'custom' | 'customName'>) => void;
}

/** The streamer's own file for a chat sound. It is kept inside the settings, so it must be small. */
export function ChatSoundFileSlot({ chime, onChange }: Props) {
  const [isChecking, setIsChecking] = useState(false);
  const [problem, setProblem] = useState('');
  const name = chime.customName || t('Your sound');

  const { open, input } = useFileChooser(SOUND_FILES, async file => {
    setProblem('');
    if (file.size > MB) {
      // A file of 1,572,864 bytes is shown as 1.5. One of exactly 1 MB passes.
      const size = formatNumber(file.size / MB, { minimumFractionDigits: 1, maximumFractionDigits: 1 });
      setProblem(t('That file is {size} MB. Sounds can be up to 1 MB: pick a shorter one.', { size }));
      return;
    }
    setIsChecking(true);
    // A failed read is turned into a falsy value: a rejection would skip the next line and leave
    // the button disabled.
    const custom = (await canPlay(file)) && (await readAsAddress(file).catch(() => ''));
    setIsChecking(false);
    if (!custom) return setProblem(t("That file can't be played. Pick an MP3, WAV or OGG sound."));
    onChange({ custom, customName: cut(file.name, 120) });
    // Gets the new address directly, because `chime` in this closure is still the one from before
    // the change.
    playChime(OWN_FILE, chime.volume, custom);
  });

  return (
    <>
      <div className="chime-file">
        <button type="button" className="ui-btn-secondary ui-btn-sm" disabled={isChecking} onClick={open}>
          {chime.custom ? t('Change file') : t('Choose a file')}
        </button>
        <span className="sd-hint" title={chime.custom ? name : undefined}>
          {isChecking ? t('Checking the file…') : chime.custom ? name : t('MP3, WAV, OGG · 1 MB max')}
        </span>
        {input}
      </div>
      {problem && <Notice tone="danger">{problem}</Notice>}
    </>
  );
}
