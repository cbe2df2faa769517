import { X } from 'lucide-react';
import { t } from '../../i18n/index.ts';

/** In the upper corner of a dialog. */
export const CloseButton = ({ onClose }: { onClose: () => void }) => (
  <button type="button" className="ui-btn-icon" aria-label={t('Close')} onClick={onClose}>
    <X size={18} aria-hidden="true" />
  </button>
);
