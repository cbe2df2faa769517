/*
 * Puts together the full view of the stream: where it is sent from, the relay's switch and
 * headline, the readiness check, YouTube's extras and the last report. StreamView reads
 * relay.stands and holds back everything that needs a working relay until that is "ready". The
 * cards share one relay state and keep no copy of it; only the readiness check brings state of its
 * own, from useReadiness. Ways out of the view go through the callbacks: onAdd, onPlatform and
 * onTab.
 */
import '../relay.css';
import { Play } from 'lucide-react';
import { formatNumber, t } from '../../../i18n/index.ts';
import { APP_BASE } from '../../../services/address.ts';
import { isMac } from '../../../services/system.ts';
import { CloudBlocker } from '../cloud/CloudBlocker.tsx';
import { WhereCard } from '../cloud/WhereCard.tsx';
import { OfflineBanner } from '../OfflineBanner.tsx';
import { ReadinessCard } from '../ReadinessCard.tsx';
import { RelaySwitch } from '../RelaySwitch.tsx';
import { LastReport } from '../report/LastReport.tsx';
import { GoLiveButton, receivingPlaces } from '../setup/pieces/index.ts';
import { useReadiness } from '../state/useReadiness.ts';
import type { RelayState } from '../state/useRelay.ts';
import { ToolsDownloadBanner } from '../ToolsDownloadBanner.tsx';
import { isLive, isPrivateTest, relayHeadline } from '../wording/headline.ts';
import { needsOf } from '../wording/needs.ts';
import { senderWords } from '../wording/refusal.ts';
import { isYoutube } from '../youtube/state.ts';
import { YoutubeAutoLiveCard } from '../youtube/YoutubeAutoLiveCard.tsx';
import { YoutubeGoLiveNotice } from '../youtube/YoutubeGoLiveNotice.tsx';
import { isFull } from './PlatformStream.tsx';
import { awaitsTools } from './StreamStrip.tsx';

interface StreamViewProps {
  relay: RelayState;
  onAdd: () => void;
  /** Shows one platform's own view. */
  onPlatform: (platform: string) => void;
  /** Opens a page of the window, which this view lies over. */
  onTab: (tab: string) => void;
}

/**
 * These strings go to onTab as they are. The first two equal the keys of page records in pages.ts,
 * so a key renamed there has to change here as well.
 */
const VIDEO_TAB = 'sendaroVideo';
const GUIDE_TAB = 'sendaroObs';
const ACCOUNT_TAB = 'account';

/** A recorded video streams in place of the streaming program. */
function PlayingVideo({ relay, onTab }: Pick<StreamViewProps, 'relay' | 'onTab'>) {
  const { status } = relay;
  // Renders nothing for any other source, and nothing without a status.
  if (status?.ingestSource !== 'video') return null;
  // With || an empty name falls back to the general words too, where ?? would leave a gap in the
  // sentence.
  const name = status.video?.player?.item?.name || t('your video');
  return (
    <p className="relay-between">
      <span className="relay-busy">
        <Play size={14} aria-hidden="true" />
        {t('Playing a video: {name}', { name })}
      </span>
      <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => onTab(VIDEO_TAB)}>
        {t('Open Stream a video')}
      </button>
    </p>
  );
}

/**
 * One line on what arrives, or "" when there is nothing to tell; RelayCard leaves the paragraph
 * out for "".
 */
function rateText({ isCloud, status }: RelayState) {
  const main = status?.feeds.main;
  // Being online isn't enough: a feed that is connected but still at 0 kbps gets no line.
  if (!main?.online || main.kbps <= 0) return '';
  // Rounds before formatting, so 4512.6 is shown as 4,513 in an English format.
  const values = { who: senderWords(status).Who, kbps: formatNumber(Math.round(main.kbps)) };
  return isCloud ? t('{who} → cloud: {kbps} kbps', values) : t('{who} → relay: {kbps} kbps', values);
}

function RelayCard({ relay, onTab }: Pick<StreamViewProps, 'relay' | 'onTab'>) {
  const { status } = relay;
  // Comes straight from relayHeadline, without the cases that the strip adds. While the tools are
  // awaited the visible headline gives way to the download banner, but head.say stays in the
  // status element, which is always rendered so that changes to it can be announced.
  const head = relayHeadline(relay);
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
      {isPrivateTest(status) && <GoLiveButton relay={relay} places={receivingPlaces(status)} />}
      {rate && <p className="sd-hint">{rate}</p>}
      {status && awaitsTools(relay) && <ToolsDownloadBanner status={status} />}
      <PlayingVideo relay={relay} onTab={onTab} />
      <p className="sd-hint">
        {t(
          "When it's on, every platform with a stream key goes live when your streaming app does, and stops when it ends.",
        )}
      </p>
    </section>
  );
}

/**
 * Connects the readiness check with the rest of the window. The card reports an action by name,
 * and act either leads somewhere else or hands the name back to the readiness state.
 */
function Readiness({ relay, onAdd, onPlatform, onTab }: StreamViewProps) {
  // Before the first result there is neither a check nor an error. The card is told that it is
  // checking then, so that it doesn't take the gap for a finished check without findings.
  const readiness = useReadiness(relay);
  async function act(action: string) {
    if (action === 'plugin-download') {
      // Opens the download in a new tab, with the Mac's own file on a Mac. The void drops the
      // window handle, so that act resolves to nothing in every branch.
      return void window.open(`${APP_BASE}/download/${isMac ? 'obs-mac' : 'obs'}`, '_blank', 'noopener');
    }
    if (action === 'obs-setup') return onTab(GUIDE_TAB);
    if (action === 'account') return onTab(ACCOUNT_TAB);
    // Any name not caught above ends here, so a new action that should open a page needs its own
    // line before this one.
    await readiness.run(action);
  }
  return (
    <ReadinessCard
      check={readiness.check}
      needs={needsOf(relay.status)}
      youtube={<YoutubeGoLiveNotice relay={relay} />}
      onPlatform={onPlatform}
      isChecking={readiness.isChecking || (!readiness.check && !readiness.error)}
      error={readiness.error}
      onRecheck={readiness.recheck}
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

/** Where the stream is sent from, whether it goes out, and what keeps it from that. */
export function StreamView(props: StreamViewProps) {
  const { relay, onPlatform, onTab } = props;
  // WhereCard and CloudBlocker stay outside this condition: they must be reachable while the relay
  // isn't ready.
  const isReady = relay.stands === 'ready';
  // Undefined without a status, which hides the card like false does. Here its sign-in button
  // leads to the YouTube view, while PlatformStream, which is that view, only points to the
  // sign-in above.
  const hasYoutube = relay.status?.destinations.some(isYoutube);
  return (
    <>
      {isReady && <OfflineBanner relay={relay} />}
      <WhereCard relay={relay} />
      <CloudBlocker relay={relay} />
      {isReady && (
        <>
          <RelayCard relay={relay} onTab={onTab} />
          <Readiness {...props} />
          {hasYoutube && (
            <YoutubeAutoLiveCard
              relay={relay}
              connect={
                <button
                  type="button"
                  className="ui-btn-secondary ui-btn-sm"
                  onClick={() => onPlatform('youtube')}
                >
                  {t('Sign in to {platform}', { platform: 'YouTube' })}
                </button>
              }
            />
          )}
          <LastReport report={relay.status?.lastReport} />
        </>
      )}
    </>
  );
}
