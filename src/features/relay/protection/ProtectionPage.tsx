import '../relay.css';
import './protection.css';
import { Fragment } from 'react';
import { CloudBlocker } from '../cloud/CloudBlocker.tsx';
import { WhereCard } from '../cloud/WhereCard.tsx';
import { OfflineBanner } from '../OfflineBanner.tsx';
import { useRelay } from '../state/useRelay.ts';
import { BrbScreenCard } from './BrbScreenCard.tsx';
import { HistoryCard } from './HistoryCard.tsx';
import { ProtectionCard, Steps } from './ProtectionCard.tsx';

/** What becomes of the stream when OBS or the internet drops. */
export default function ProtectionPage() {
  const relay = useRelay();
  const isReady = relay.stands === 'ready';
  return (
    <div className="protection">
      {isReady && <OfflineBanner relay={relay} />}
      {(!isReady || !relay.isCloud) && <WhereCard relay={relay} />}
      <CloudBlocker
        relay={relay}
        page="protection"
        sample={<Steps minutes={5} src="OBS" isCloud={relay.isCloud} hearsEnd />}
      />
      {isReady && (
        // Clips and reports are those of one relay: nothing of the other's stays.
        <Fragment key={String(relay.isCloud)}>
          <ProtectionCard relay={relay} />
          {relay.settings.protection && <BrbScreenCard relay={relay} />}
          <HistoryCard />
        </Fragment>
      )}
    </div>
  );
}
