import { useRef, useState } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import { cut } from '#shared/settings/rules.ts';
import { Notice } from '../../../components/controls/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { readAsAddress } from '../../../services/fileAddresses.ts';
import { OWN_FILE, playChime } from './sink.ts';

export type Chime = Settings['chatSounds']['chimes']['message'];

const MB = 1024 * 1024;

async function readSound(file: File): Promise<string> {
  const address = await readAsAddress(file);
  // Files named like sounds may hold anything.
  await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(await file.arrayBuffer());
  return address;
}

interface Props {
  chime: Chime;
  onChange: (change: Pick<Chime, 'custom' | 'customName'>) => void;
}

/** The streamer's own file for a chat sound. It is kept inside the settings, so it must be small. */
export function ChatSoundFileSlot({ chime, onChange }: Props) {
  const chooser = useRef<HTMLInputElement>(null);
  const [isChecking, setIsChecking] = useState(false);
  const [problem, setProblem] = useState('');
  const name = chime.customName || t('Your sound');

  async function choose() {
    const file = chooser.current?.files?.[0];
    // Emptied each time: the same file, chosen again, would be no change to the browser.
    if (chooser.current) chooser.current.value = '';
    if (!file) return;
    setProblem('');
    if (file.size > MB) {
      const size = formatNumber(file.size / MB, { minimumFractionDigits: 1, maximumFractionDigits: 1 });
      setProblem(t('That file is {size} MB. Sounds can be up to 1 MB: pick a shorter one.', { size }));
      return;
    }
    setIsChecking(true);
    try {
      const custom = await readSound(file);
      onChange({ custom, customName: cut(file.name, 120) });
      playChime(OWN_FILE, chime.volume, custom);
    } catch {
      setProblem(t("That file can't be played. Pick an MP3, WAV or OGG sound."));
    }
    setIsChecking(false);
  }

  return (
    <>
      <div className="chime-file">
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          disabled={isChecking}
          onClick={() => chooser.current?.click()}
        >
          {chime.custom ? t('Change file') : t('Choose a file')}
        </button>
        <span className="sd-hint" title={chime.custom ? name : undefined}>
          {isChecking ? t('Checking the file…') : chime.custom ? name : t('MP3, WAV, OGG · 1 MB max')}
        </span>
        <input ref={chooser} type="file" accept="audio/*,.mp3,.wav,.ogg,.m4a" hidden onChange={choose} />
      </div>
      {problem && <Notice tone="danger">{problem}</Notice>}
    </>
  );
}
