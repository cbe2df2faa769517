import { t } from '../../i18n/index.ts';
import { useAppWindow } from '../../live/index.tsx';

/** In place of a test, where a dialog covers the top bar's own lock. */
export function UnlockTests() {
  const { updateSetting } = useAppWindow();
  return (
    <div className="sd-line">
      <span className="sd-hint">{t('Tests are locked.')}</span>
      <button
        type="button"
        className="ui-btn-ghost ui-btn-sm"
        onClick={() => updateSetting('productionMode', false)}
      >
        {t('Unlock tests')}
      </button>
    </div>
  );
}
