import { t } from '../../../i18n/index.ts';
import type { Crumb } from './frame/index.ts';

/** How a guide is left: back to the overview, or for now. */
export function HeadAction({ crumb, onClose }: { crumb?: Crumb; onClose?: () => void }) {
  const leave = crumb?.onClick ?? onClose;
  return (
    leave && (
      <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={leave}>
        {crumb ? t('Done') : t('Finish later')}
      </button>
    )
  );
}
