/*
 * Builds a hint about two parts of the streamer's own chat window that viewers see as well, its
 * frame and its gear. Both switches come from the vrChatOverlay setting, and one that is on adds
 * its words to the sentence and a link that opens a tab.
 */
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { openTab } from '../../../services/pageEvents.ts';

/** What viewers see of the streamer's own window, where it stands in a scene, and where that is switched off. */
export function VrChatNote() {
  const { showWindowOutline: hasFrame, showInOverlayControls: hasGear } = useSetting('vrChatOverlay');
  // With both switches off this is the false of hasGear, which React draws as nothing, so the hint
  // begins with the sentence about warnings.
  const own = hasFrame
    ? hasGear
      ? t('On stream, viewers also see its frame and its gear.')
      : t('On stream, viewers also see its frame.')
    : hasGear && t('On stream, viewers also see its gear.');
  return (
    <div className="sd-hint">
      {own} {t('Warnings such as "{name} reconnecting" show there, too.', { name: 'Kick' })}
      <div className="sd-line">
        {hasFrame && (
          <button type="button" className="sd-link" onClick={() => openTab('vrWindow', 'Window outline')}>
            {t('Window outline')}
          </button>
        )}
        {hasGear && (
          <button type="button" className="sd-link" onClick={() => openTab('vrStyle', 'In-overlay gear')}>
            {t('In-overlay gear')}
          </button>
        )}
      </div>
    </div>
  );
}
