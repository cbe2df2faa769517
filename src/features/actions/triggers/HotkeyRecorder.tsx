/*
 * Records a key combination from a focused button and hands it to the parent as a string. A click
 * starts the recording; each key press is then passed over, refused as a bare key, or reported,
 * which ends the recording. The stored hotkey comes from the parent, so the box shows new keys
 * only once they have been passed back down. The keyboard layout is shared by the recorders on the
 * page and, on Windows, asked for again with each click.
 */
import { X } from 'lucide-react';
import { Fragment, type KeyboardEvent, useState } from 'react';
import { isBareKey } from '#shared/actions/hotkeys.ts';
import { IconButton, StatusPill } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { isWindows } from '../../../services/system.ts';
import { hotkeyOf, hotkeyParts, type Layout } from './hotkeys.ts';
import { useHotkeyProblem } from './useHotkeyProblem.ts';

declare global {
  interface Navigator {
    /**
     * Both levels are optional, because not every browser engine has the Keyboard API.
     */
    keyboard?: { getLayoutMap?: () => Promise<Layout> };
  }
}

/** Windows registers the letter that is printed on a key, other systems its place. */
let layout: Layout | undefined;
/**
 * Without the API, or when the request is rejected, the layout ends up undefined and hotkeyOf has
 * to do without it.
 */
async function learnLayout() {
  if (!isWindows) return;
  layout = await navigator.keyboard?.getLayoutMap?.().catch(() => undefined);
}

interface HotkeyRecorderProps {
  hotkey: string;
  onChange: (hotkey: string) => void;
  /** In one line, with its problems in a tooltip. */
  compact?: boolean;
}

/** Takes the keys that are pressed while it has the focus. */
export function HotkeyRecorder({ hotkey, onChange, compact = false }: HotkeyRecorderProps) {
  const [isRecording, setRecording] = useState(false);
  const [isBare, setBare] = useState(false);
  const problem = useHotkeyProblem(hotkey);
  const parts = hotkeyParts(hotkey);

  function record() {
    // Not awaited, so recording starts at once. A key pressed before the answer is read with the
    // layout learned earlier, or with undefined the first time.
    learnLayout();
    setBare(false);
    setRecording(true);
  }

  function onKeyDown(event: KeyboardEvent<HTMLButtonElement>) {
    // Outside a recording, keys keep their normal effect, so the button can still be reached and
    // pressed from the keyboard.
    if (!isRecording) return;
    // Without this, Tab would move the focus away, and the blur would end the recording.
    event.preventDefault();
    event.stopPropagation();
    // Escape leaves the stored hotkey as it was. It is checked before hotkeyOf, so it can't be
    // recorded, not even with modifiers.
    if (event.key === 'Escape') return setRecording(false);
    const pressed = hotkeyOf(event.nativeEvent, layout);
    if (!pressed) return;
    // The recording goes on, so the next press can bring a modifier. The flag stays set, and with
    // it the hint, until record() clears it.
    if (isBareKey(pressed)) return setBare(true);
    onChange(pressed);
    setRecording(false);
    event.currentTarget.blur();
  }

  const bareHint = t('Add Ctrl, Alt or Shift so this key still types normally.');
  // The parts serve as React keys, so a part must not occur twice in one hotkey.
  const keys = parts.map((part, index) => (
    <Fragment key={part}>
      {index > 0 && ' + '}
      <kbd>{part}</kbd>
    </Fragment>
  ));
  const prompt = compact && isBare ? t('Add Ctrl, Alt or Shift') : t('Press the keys…');
  const name = parts.length
    ? t('Shortcut {keys}, click to change', { keys: parts.join(' + ') })
    : t('Record a shortcut');

  return (
    <div className="hotkey" data-compact={compact || undefined}>
      <span className="hotkey-line">
        <button
          type="button"
          className="hotkey-box"
          data-recording={isRecording || undefined}
          aria-label={isRecording ? t('Recording shortcut, press the keys') : name}
          title={isRecording ? t('Press the keys. Esc cancels.') : t('Click, then press the keys')}
          onClick={record}
          onBlur={() => setRecording(false)}
          onKeyDown={onKeyDown}
        >
          {isRecording ? prompt : parts.length > 0 ? keys : t('Click to record')}
        </button>
        {parts.length > 0 && !isRecording && (
          <IconButton small icon={X} title={t('Clear shortcut')} onClick={() => onChange('')} />
        )}
        {compact && problem && (
          <StatusPill tone="danger" title={problem}>
            {t('Not active')}
          </StatusPill>
        )}
      </span>
      {!compact && isRecording && (
        <span className="sd-hint" role="status">
          {isBare ? bareHint : t('Hold the modifiers, then press the key. Esc cancels.')}
        </span>
      )}
      {!compact && problem && (
        <span className="sd-told" role="alert">
          {problem}
        </span>
      )}
    </div>
  );
}
