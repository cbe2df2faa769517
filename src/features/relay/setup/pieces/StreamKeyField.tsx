import { RefreshCw } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { ConfirmButton } from '../../../../components/controls/index.ts';
import { Collapse } from '../../../../components/motion/index.ts';
import { CopyField } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { isIncoming } from '../frame/index.ts';

interface StreamKeyFieldProps {
  relay: RelayState;
  label?: string;
  /** Offers to make a new key. */
  canRenew?: boolean;
  /** An address that carries the key, in place of the key itself. */
  value?: string;
  name?: string;
  /** What to do with a new key. */
  renewedNote?: ReactNode;
}

/** What works like a password: hidden, copied as it is, and made anew on two clicks. */
export function StreamKeyField({
  relay,
  label,
  canRenew = true,
  value,
  name = t('stream key'),
  renewedNote = t('New key made. Paste it into your streaming app now: the old one stopped working.'),
}: StreamKeyFieldProps) {
  const { status, keyRenewedAt, isBusy, renewKey } = relay;
  const isLive = isIncoming(status);
  // Whoever comes back finds it hidden again.
  const [renewedBefore] = useState(keyRenewedAt);
  return (
    <div className="sd-list">
      <CopyField
        value={value ?? status?.ingest.key ?? ''}
        label={label}
        name={name}
        secret
        copyText
        reveal={keyRenewedAt === renewedBefore ? 0 : keyRenewedAt}
        action={
          canRenew && (
            <ConfirmButton
              className="ui-btn-icon ui-btn-sm"
              title={
                isLive
                  ? t('Stop streaming before making a new key')
                  : t('Make a new key (the old one stops working)')
              }
              ariaLabel={t('Make a new stream key')}
              confirmContent={t('Sure?')}
              confirmTitle={t('Click again: OBS needs the new key after this')}
              disabled={isBusy || isLive}
              onConfirm={() => void renewKey()}
            >
              <RefreshCw size={15} aria-hidden="true" />
            </ConfirmButton>
          )
        }
      />
      <Collapse show={keyRenewedAt > 0}>
        <p className="relay-tone" data-tone="warning" role="status">
          {renewedNote}
        </p>
      </Collapse>
    </div>
  );
}
