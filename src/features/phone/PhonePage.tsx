/*
 * Decides what somebody sees who opens the phone page: a notice when the relay isn't in the cloud,
 * the page itself when the cloud is ready, or else what blocks it with a sample behind.
 */
import { Notice } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { isRemoteMode } from '../../services/address.ts';
import { CloudBlocker, OfflineBanner, useRelay, WhereCard } from '../relay/index.ts';
import { GoPage } from './GoPage.tsx';
import { SignalCard } from './SignalCard.tsx';

/**
 * Made-up figures for the sample card, never measured ones. The last rate equals the current 5400,
 * so the curve and the number agree.
 */
const SAMPLE = {
  feed: {
    kbps: 5400,
    signal: { protocol: 'srtla', links: 2, lossPct: 0.4, dropped: 0, rttMs: null, bufferMs: 2000 },
  },
  rates: [5100, 5600, 5300, 5800, 5500, 5700, 5400],
} as const;

/** Phones send to the cloud: with the relay on this PC, there is nothing to follow. */
export default function PhonePage() {
  const relay = useRelay();
  const { isCloud, stands } = relay;
  // Comes before the check of readiness, which matters only for the cloud.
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
      {!isRemoteMode && (
        <p className="sd-hint">
          {t('To send from this PC instead, change “{choice}” in “{page}”.', {
            choice: t('Sent from'),
            page: t('Your setup'),
          })}
        </p>
      )}
    </>
  ) : (
    <>
      <WhereCard relay={relay} />
      <CloudBlocker relay={relay} page="phone" sample={<SignalCard {...SAMPLE} />} />
    </>
  );
}
