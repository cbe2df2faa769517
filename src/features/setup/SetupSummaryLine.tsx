import { t } from '../../i18n/index.ts';
import { useSetting } from '../../live/index.tsx';
import { setupSummaryText } from './source.ts';

export function SetupSummaryLine({ onChange }: { onChange: () => void }) {
  const text = setupSummaryText(useSetting('relay'));
  return (
    <span className="begin-summary" title={text}>
      <span>
        {t('Your setup:')} {text}
      </span>
      <button type="button" className="sd-link" onClick={onChange}>
        {t('Change')}
      </button>
    </span>
  );
}
