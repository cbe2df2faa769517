import { Notice } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import type { RelayState } from './state/useRelay.ts';
import { TurnOn } from './TurnOn.tsx';

/** The cloud shows a stream that it sends nowhere; on this PC nothing takes one. */
export const OffNotice = ({ relay }: { relay: RelayState }) =>
  !relay.settings.enabled && (
    <Notice tone="warning" action={<TurnOn relay={relay} />}>
      {relay.isCloud
        ? t("Sendaro is off, so your stream won't go to your platforms. You'll still see it here.")
        : t('Sendaro is off, so nothing takes your stream on this PC. Turn it on first.')}
    </Notice>
  );
