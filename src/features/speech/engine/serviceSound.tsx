/*
 * Holds the two pieces that the panels of outside speech services share: the note on where their
 * sound is heard, with the link to copy, and one volume slider.
 */
import { CopyButton, Notice } from '../../../components/controls/index.ts';
import { Slider } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { SOURCE_URL, sourceAdvice } from '../obsSource.ts';

// What speech services have in common: the app plays their sound for them.

export const SourceNote = () => (
  <Notice
    role="note"
    action={<CopyButton value={SOURCE_URL} label={t('Copy link')} className="ui-btn-secondary ui-btn-sm" />}
  >
    {sourceAdvice(useStreamAppWords())}
  </Notice>
);

/**
 * The volume is stored under `talkmodachi` whichever panel shows the slider, so moving it in one
 * place changes it for both services. The updater keeps the other Talkmodachi settings.
 */
export function ServiceVolume() {
  const { updateSetting } = useAppWindow();
  const { name: app } = useStreamAppWords();
  const { volume } = useSetting('talkmodachi');
  return (
    <Slider
      label={t('Volume')}
      hint={t('For Talkmodachi and TTS Monster alike. The mixer in {app} is left alone.', { app })}
      min={0}
      max={100}
      suffix="%"
      value={volume}
      onChange={next => updateSetting('talkmodachi', old => ({ ...old, volume: next }))}
    />
  );
}
