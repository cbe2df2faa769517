import { Square } from 'lucide-react';
import { ConfirmButton } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import type { RelayState } from '../relay/index.ts';
import { endCloudStream } from './endCloudStream.ts';

/** Asks once more, in its own place: a tap by accident must end no stream. */
export const EndStreamButton = ({ relay }: { relay: RelayState }) => (
  <ConfirmButton
    className="ui-btn-danger"
    confirmClassName="phone-armed"
    ariaLabel={t('End the stream on every platform now')}
    confirmTitle={t('Tap again: end on every platform')}
    confirmContent={t('Tap again: end on every platform')}
    disabled={relay.isBusy}
    onConfirm={() => endCloudStream(relay)}
  >
    <Square size={13} fill="currentColor" aria-hidden="true" />
    {t('End stream now')}
  </ConfirmButton>
);
