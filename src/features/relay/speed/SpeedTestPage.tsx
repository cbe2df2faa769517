/*
 * Puts together the page that tests both the line to the server and the stream itself. `useRelay`
 * is called once, and its result is handed to each part, so all of them speak of the same status.
 * Until the relay is ready, the page shows where to stream from and a blocker with a made-up
 * result. After that come `Upload`, which needs a signed-in account, and the test of the arriving
 * stream; the sum of outgoing copies is added only when this PC sends.
 */
import '../relay.css';
import { streamAppById } from '#shared/streamApps/index.ts';
import { fillSlot, Skeleton } from '../../../components/widgets/index.ts';
import { formatNumber, t, tp } from '../../../i18n/index.ts';
import { isRemoteMode } from '../../../services/address.ts';
import { CloudSignInCard } from '../../account/index.ts';
import { CloudBlocker } from '../cloud/CloudBlocker.tsx';
import { WhereCard } from '../cloud/WhereCard.tsx';
import { OfflineBanner } from '../OfflineBanner.tsx';
import { type RelayState, useRelay } from '../state/useRelay.ts';
import { uploads } from './advice.ts';
import { BitrateChart, IngestBitrateTest } from './IngestBitrateTest.tsx';
import { ResultTile } from './ResultTile.tsx';
import { SpeedTestCard } from './SpeedTestCard.tsx';

/** What this PC sends out, all copies together. */
function OutgoingTotal({ relay: { status } }: { relay: RelayState }) {
  // Without a status this is an empty list, and the line is left out just as when no platform is
  // live.
  const live = status?.destinations.filter(({ state }) => state === 'live') ?? [];
  if (live.length === 0) return null;
  // A platform whose bitrate isn't known yet counts as 0 but still as a copy: 6000, unknown and
  // 4500 make 10,500 kbps in 3 copies.
  const kbps = live.reduce((sum, destination) => sum + (destination.kbps ?? 0), 0);
  const text = tp(
    live.length,
    'Going out to your platforms now: {x} in {count} copy.',
    'Going out to your platforms now: {x} in {count} copies.',
  );
  return (
    <p className="sd-hint">{fillSlot(text, <b>{t('{n} kbps', { n: formatNumber(Math.round(kbps)) })}</b>)}</p>
  );
}

function Upload({ relay }: { relay: RelayState }) {
  const { isCloud, link, status } = relay;
  // Whether somebody is signed in isn't known before the link is there, so neither the card nor
  // the test may be shown yet.
  if (!link) return <Skeleton />;
  // It measures the way to the cloud, also for a stream that this PC sends.
  if (!link.signedIn && link.defaultUrl) {
    // Only where the link has a default address. Otherwise the test card below is shown, disabled
    // and with the reason.
    return (
      <CloudSignInCard
        link={link}
        page="speed"
        hint={t(
          'The test measures your upload to our server, so it needs a free Sendaro account. Your stream still goes out from this PC. The app never stores your password.',
        )}
      />
    );
  }
  // May be 0 when no platform is turned on. The intro then says so, and the test card reckons with
  // one copy.
  const copies = uploads(status);
  return (
    <SpeedTestCard
      title={isCloud ? t('Your connection to Sendaro Cloud') : t('Your upload')}
      intro={
        isCloud
          ? t(
              'Measures the round trip and your upload speed from this PC to Sendaro Cloud. Run it with nothing else uploading.',
            )
          : t(
              'Measures your upload from this PC to our server. Streaming from this PC, your upload carries one copy for each platform ({platforms}), so the result says what each copy gets. Run it with nothing else uploading.',
              { platforms: copies > 0 ? t('{count} now', { count: copies }) : t('none turned on yet') },
            )
      }
      copies={copies}
      disabledReason={
        isRemoteMode
          ? t("The website can't read that from your PC. Open it in the app.")
          : link.signedIn
            ? ''
            : t(
                'This test measures to Sendaro Cloud, so it needs a free Sendaro account. In Platforms, pick Sendaro Cloud and sign in. You can switch back to This PC afterwards and the test keeps working.',
              )
      }
      app={t(streamAppById(status?.ingestApp).short)}
    />
  );
}

/**
 * Made-up values for the preview, with one dip to 5400. Scaled to the highest, 6100, the dip lies
 * at a height of about 11.5 in the chart and the peak at 3. The tile's average is written out
 * separately, so a change here doesn't reach it.
 */
const SAMPLE_KBPS = [5900, 6020, 5980, 6100, 6040, 5400, 5990, 6060, 6010, 6090, 6000, 6050];

/**
 * Uses the real tiles and chart, so the preview follows their looks. It measures nothing and needs
 * no relay, which lets it stand where there is no connection yet.
 */
const SampleResult = () => (
  <div className="sd-stack">
    <div className="speed-tiles">
      <ResultTile label={t('Ping')} value="24" unit={t('ms')} />
      <ResultTile label={t('Upload')} value="18.4" unit={t('Mbps')} />
      <ResultTile label={t('Average')} value={formatNumber(6000)} unit={t('kbps')} />
    </div>
    <BitrateChart values={SAMPLE_KBPS} />
  </div>
);

/** Whether the upload is big enough, and whether the stream arrives as it is sent. */
export default function SpeedTestPage() {
  const relay = useRelay();
  const { isCloud, status } = relay;
  // Looked up before the status is there too, so the id may be undefined here.
  const { short, start } = streamAppById(status?.ingestApp);
  // Fills {start} and {who} in the intro below. A phone has no entry of its own among the programs
  // used here, so its words are chosen by the source, whatever `ingestApp` says.
  const words =
    status?.ingestSource === 'phone'
      ? { start: t('Start'), who: t("your phone's app") }
      : { start: t(start), who: t(short) };
  // Everything below asks the relay for its status, so this return has to come first. `WhereCard`
  // stays in reach, so that the streamer can still choose another place.
  if (relay.stands !== 'ready') {
    return (
      <div className="sd-stack speed-page">
        <WhereCard relay={relay} />
        <CloudBlocker relay={relay} page="speed" sample={<SampleResult />} />
      </div>
    );
  }
  // In the cloud, `WhereCard` and the outgoing total are left out: the copies to the platforms
  // don't leave from this PC then.
  return (
    <div className="sd-stack speed-page">
      <OfflineBanner relay={relay} />
      {!isCloud && <WhereCard relay={relay} />}
      <Upload relay={relay} />
      <IngestBitrateTest
        relay={relay}
        intro={
          isCloud
            ? t(
                "In Platforms, open the first row and turn off the Sendaro switch, then press {start} in {who}: you'll see what reaches the cloud, and nothing goes to your platforms. If it keeps dipping below what {who} is set to, lower its bitrate.",
                words,
              )
            : t(
                'Press {start} in {who} to see what it sends, second by second. If it keeps dipping below what {who} is set to, lower its bitrate or resolution.',
                words,
              )
        }
      />
      {!isCloud && <OutgoingTotal relay={relay} />}
    </div>
  );
}
