import { t } from '../../i18n/index.ts';
import type { RelayState } from './state/useRelay.ts';

/** For whoever reads that something doesn't work while Sendaro is off. */
export const TurnOn = ({ relay }: { relay: RelayState }) => (
  <button
    type="button"
    className="ui-btn-secondary ui-btn-sm"
    onClick={() => void relay.setRelay({ enabled: true })}
  >
    {t('Turn on')}
  </button>
);
