import './sampleTag.css';
import { t } from '../i18n/index.ts';

/** Says that an overlay shows examples. */
export const SampleTag = ({ show }: { show: boolean }) =>
  show && (
    <span
      className="sample-tag"
      title={t('This is example content so you can see your style. It is not real.')}
    >
      {t('Sample')}
    </span>
  );
