import { t } from '../../i18n/index.ts';
import { SetupGuide } from '../relay/index.ts';

interface SetupPanelProps {
  /** Nothing has been set up yet. */
  first: boolean;
  onClose: () => void;
}

/** The whole way to a first stream, and later all that was chosen on it. */
export const SetupPanel = ({ first, onClose }: SetupPanelProps) => (
  <section aria-label={first ? t('Set up your stream') : t('Your setup')}>
    <SetupGuide onClose={onClose} change={!first} />
  </section>
);
