/*
 * Feeds three settings to sharedSkip and shows a notice naming the word it returns, or renders
 * nothing when it returns no word.
 */
import { sharedSkip } from '#shared/chatCommands/allCommands.ts';
import { Notice } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { useSetting } from '../../live/index.tsx';

/** Song requests and read-aloud begin with the same word. */
export function SharedSkipNote() {
  // Read as separate hooks, then passed together so one call can compare them.
  const [ttsEngine, nativeTts, music] = [
    useSetting('ttsEngine'),
    useSetting('nativeTts'),
    useSetting('music'),
  ];
  const word = sharedSkip({ ttsEngine, nativeTts, music });
  return word ? (
    <Notice>
      {t(
        'While a message is being read aloud, {word} skips the message, not the song. Pick another name for one of them.',
        { word },
      )}
    </Notice>
  ) : null;
}
