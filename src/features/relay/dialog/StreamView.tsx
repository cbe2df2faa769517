import '../relay.css';
import { Play } from 'lucide-react';
import { formatNumber, t } from '../../../i18n/index.ts';
import { APP_BASE } from '../../../services/address.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { isMac } from '../../../services/system.ts';
import { CloudBlocker } from '../cloud/CloudBlocker.tsx';
import { WhereCard } from '../cloud/WhereCard.tsx';
import { OfflineBanner } from '../OfflineBanner.tsx';
import { RelaySwitch } from '../RelaySwitch.tsx';
import { ReportCard } from '../report/ReportCard.tsx';
import { StreamCheckCard } from '../StreamCheckCard.tsx';
import { GoLiveButton, placesOf, receivingPlaces } from '../setup/pieces/index.ts';
import { usePreflight } from '../state/usePreflight.ts';
import type { RelayState } from '../state/useRelay.ts';
import { ToolsDownloadBanner } from '../ToolsDownloadBanner.tsx';
import { isLive, isPrivateTest, relayHeadline } from '../wording/headline.ts';
import { senderWords } from '../wording/refusal.ts';
import { isFull } from './PlatformStream.tsx';
import { awaitsTools } from './StreamStrip.tsx';

const VIDEO_TAB = 'sendaroVideo';
const GUIDE_TAB = 'sendaroObs';
const ACCOUNT_TAB = 'account';

/** A recorded video streams in place of the streaming program. */
function PlayingVideo({ relay }: { relay: RelayState }) {
  const { status } = relay;
  if (status?.ingestSource !== 'video') return null;
  const name = status.video?.player?.item?.name || t('your video');
  return (
    <p className="relay-between">
      <span className="relay-busy">
        <Play size={14} aria-hidden="true" />
        {t('Playing a video: {name}', { name })}
      </span>
      <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => openTab(VIDEO_TAB)}>
        {t('Open Stream a video')}
      </button>
    </p>
  );
}

function rateText({ isCloud, status }: RelayState) {
  const main = status?.feeds.main;
  if (!main?.online || main.kbps <= 0) return '';
  const values = { who: senderWords(status).Who, kbps: formatNumber(Math.round(main.kbps)) };
  return isCloud ? t('{who} → cloud: {kbps} kbps', values) : t('{who} → relay: {kbps} kbps', values);
}

function RelayCard({ relay }: { relay: RelayState }) {
  const { status, isOffline } = relay;
  const head = relayHeadline(status, isOffline);
  const rate = rateText(relay);
  return (
    <section className="ui-card sd-stack">
      <header className="relay-between">
        <h4 className="ui-section-title">Sendaro</h4>
        <RelaySwitch relay={relay} />
      </header>
      {!awaitsTools(relay) && (
        <p className="relay-tone relay-head" data-tone={head.tone}>
          {head.text}
        </p>
      )}
      <span className="sd-unseen" role="status">
        {head.say}
      </span>
      {isPrivateTest(status) && <GoLiveButton relay={relay} places={receivingPlaces(placesOf(status))} />}
      {rate && <p className="sd-hint">{rate}</p>}
      {status && awaitsTools(relay) && <ToolsDownloadBanner status={status} />}
      <PlayingVideo relay={relay} />
      <p className="sd-hint">
        {t(
          "When it's on, every platform with a stream key goes live when your streaming app does, and stops when it ends.",
        )}
      </p>
    </section>
  );
}

function Check({ relay, onAdd }: StreamViewProps) {
  const preflight = usePreflight(relay);
  async function act(action: string) {
    if (action === 'plugin-download') {
      return void window.open(`${APP_BASE}/download/${isMac ? 'obs-mac' : 'obs'}`, '_blank', 'noopener');
    }
    if (action === 'obs-setup') return openTab(GUIDE_TAB);
    if (action === 'account') return openTab(ACCOUNT_TAB);
    await preflight.run(action);
  }
  return (
    <StreamCheckCard
      check={preflight.check}
      isChecking={preflight.isChecking || (!preflight.check && !preflight.error)}
      error={preflight.error}
      onRecheck={preflight.recheck}
      isLive={isLive(relay.status)}
      isBusy={relay.isBusy}
      sender={senderWords(relay.status).who}
      onAction={act}
      onNoPlatform={{
        label: t('Add platform'),
        disabled: relay.presets.length === 0 || isFull(relay),
        onClick: onAdd,
      }}
    />
  );
}

interface StreamViewProps {
  relay: RelayState;
  onAdd: () => void;
}

/** Where the stream is sent from, whether it goes out, and what keeps it from that. */
export function StreamView({ relay, onAdd }: StreamViewProps) {
  const isReady = relay.stands === 'ready';
  return (
    <>
      {isReady && <OfflineBanner relay={relay} />}
      <WhereCard relay={relay} />
      <CloudBlocker relay={relay} />
      {isReady && (
        <>
          <RelayCard relay={relay} />
          <Check relay={relay} onAdd={onAdd} />
          <ReportCard report={relay.status?.lastReport} />
        </>
      )}
    </>
  );
}
