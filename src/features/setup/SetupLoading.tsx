import './begin.css';
import { t } from '../../i18n/index.ts';

/** Stands in for the first setup until it is known whether it is needed. */
export const SetupLoadingSkeleton = () => (
  <div className="begin-loading" role="status" aria-label={t('Loading your setup')} aria-busy="true">
    <i />
    <div className="begin-columns">
      <span className="sd-stack">
        <i />
        <i />
        <i />
      </span>
      <i />
    </div>
  </div>
);
