import { X } from 'lucide-react';
import { t } from '../../i18n/index.ts';
import { IconButton } from '../controls/IconButton.tsx';

/** In the upper corner of a dialog. */
export const CloseButton = ({ onClose }: { onClose: () => void }) => (
  <IconButton icon={X} iconSize={18} ariaLabel={t('Close')} onClick={onClose} />
);
