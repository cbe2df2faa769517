import { Notice } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { CloudBlocker, OfflineBanner, useRelay, WhereCard } from '../relay/index.ts';
import { GoPage } from './GoPage.tsx';

/** Phones send to the cloud: with the relay on this PC, there is nothing to follow. */
export default function PhonePage() {
  const relay = useRelay();
  const { isCloud, stands } = relay;
  if (!isCloud) {
    return (
      <>
        <WhereCard relay={relay} />
        <Notice>
          {t(
            'Phone streaming goes through Sendaro Cloud: your phone sends its picture there. Switch to Sendaro Cloud above to use it.',
          )}
        </Notice>
      </>
    );
  }
  return stands === 'ready' ? (
    <>
      <OfflineBanner relay={relay} />
      <GoPage relay={relay} />
    </>
  ) : (
    <>
      <WhereCard relay={relay} />
      <CloudBlocker relay={relay} page="phone" />
    </>
  );
}
