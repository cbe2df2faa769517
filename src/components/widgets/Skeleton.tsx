import { t } from '../../i18n/index.ts';

/** Stands where a card will be, once its content has come. */
export const Skeleton = () => (
  <div className="ui-card sd-skeleton" role="status" aria-label={t('Loading')}>
    <i />
    <i />
    <i />
  </div>
);
