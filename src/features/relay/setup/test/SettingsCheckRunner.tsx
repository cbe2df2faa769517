/*
 * Runs the check of the incoming stream's settings and draws each stage of it. SettingsCheckRunner
 * reads the run from relay.status and picks a part by its state: begin, waiting, checking, result
 * or ended. The buttons send their requests through useCheckRun, and the next stage appears when
 * the relay status brings a new state, not when a request returns. The only state kept here is
 * which request is under way, shared by the parts so that their buttons lock together.
 */
import './test.css';
import { Play, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { clockTime } from '#shared/clockTime.ts';
import type { ObsCheckRun } from '#shared/contract/obsCheck.ts';
import { BusyIcon } from '../../../../components/motion/index.ts';
import { CheckList, ErrorBanner, InfoBanner } from '../../../../components/widgets/index.ts';
import { formatNumber, msg, t } from '../../../../i18n/index.ts';
import { useTick } from '../../../../overlay/useTick.ts';
import { destinationName } from '../../destinations/DestinationRow.tsx';
import type { RelayState } from '../../state/useRelay.ts';
import { testAudience } from '../../wording/audience.ts';
import { isIncoming, shownFeed } from '../frame/index.ts';
import { pickedMode } from '../pc/obsModes.ts';
import { placesOf } from '../pieces/index.ts';
import { checkWording, fixCount, ingestWording, isCheckRunning } from './checkWording.ts';
import { FeedNotice } from './FeedNotice.tsx';
import { FixInObsList } from './Fixes.tsx';

/**
 * A wait of 19 seconds shows just the countdown; from 20 seconds on the hints join it.
 */
const HINTS_AFTER_MS = 20_000;

/**
 * An empty string means no request is under way. Going live and stopping use the same request, but
 * have their own names so that only the pressed button shows as busy.
 */
type Doing = '' | 'start' | 'live' | 'stop';

function useCheckRun(relay: RelayState) {
  const [doing, setDoing] = useState<Doing>('');

  async function start() {
    // Set before the request goes out, which locks the buttons and keeps a second click from
    // starting another check.
    setDoing('start');
    await relay.act('POST /api/relay/obs-check/start', {
      failMessage: t("The check didn't start"),
    });
    setDoing('');
  }
  // Ends the check either way; goLive tells the server whether the stream should go on to the
  // viewers, and picks the matching failure message.
  async function stop(goLive: boolean) {
    setDoing(goLive ? 'live' : 'stop');
    await relay.act('POST /api/relay/obs-check/stop', {
      body: { goLive },
      failMessage: goLive ? t("Couldn't go live") : t("The check didn't stop"),
    });
    setDoing('');
  }
  // start takes no arguments, so it can be a click handler as it is. stop must be wrapped in an
  // arrow function: handed over directly, it would get the click event as goLive, which is truthy.
  return { doing, start: () => void start(), stop: (goLive = false) => void stop(goLive) };
}

type Run = ReturnType<typeof useCheckRun>;
interface PartProps {
  relay: RelayState;
  own: Run;
  run: ObsCheckRun;
}

const Hints = ({ hints }: { hints: readonly string[] }) => (
  <ul className="guide-hints">
    {hints.map(hint => (
      <li key={hint}>{hint}</li>
    ))}
  </ul>
);

/** With the plugin, OBS streams to Twitch itself: "Custom…" would break that. */
function hintsOf({ status, settings }: RelayState) {
  // Gives false for anything but OBS, and then the general hints are used, as they are when no
  // mode is found. A mode's tips still need translating here, while the general hints are shown as
  // they come.
  const mode = ingestWording(status ?? {}).kind === 'obs' && pickedMode(settings.obsMode);
  return mode ? mode.tips.map(tip => t(tip)) : checkWording(status ?? {}).hints;
}

function Waiting({ relay, own, run }: PartProps) {
  const wording = checkWording(relay.status ?? {});
  // Rounds up to whole seconds and stops at zero: 4,200 ms left shows as 5 seconds, and a deadline
  // that has just passed shows as 0 instead of a negative time.
  const left = Math.ceil(Math.max(0, run.until - Date.now()) / 1000) * 1000;
  // Worked out on each render, so the hints turn up thanks to the one-second tick in
  // SettingsCheckRunner. A wrong key hides them, because its own message already names the cause.
  const isLong = Date.now() - run.startedAt >= HINTS_AFTER_MS;
  return (
    <>
      <InfoBanner>
        {wording.start}
        <div className="sd-hint">
          {run.test && `${testAudience(relay.status).text} `}
          {t('Waiting {time} more.', { time: clockTime(left) })}
        </div>
      </InfoBanner>
      {run.wrongKey && <ErrorBanner>{wording.wrongKey}</ErrorBanner>}
      {!run.wrongKey && isLong && (
        <div className="sd-well">
          <b>{t('Nothing has arrived yet. Check:')}</b>
          <Hints hints={hintsOf(relay)} />
        </div>
      )}
      <button
        type="button"
        className="ui-btn-ghost ui-btn-sm"
        disabled={own.doing !== ''}
        onClick={() => own.stop()}
      >
        {t('Cancel the check')}
      </button>
    </>
  );
}

function Checking({ relay: { status } }: { relay: RelayState }) {
  const feed = status?.feeds[shownFeed(status)];
  // The zeros stand in for a format that isn't known yet. The line with size and bitrate is left
  // out until the feed is online and has a real width.
  const { width = 0, height = 0 } = feed?.format ?? {};
  return (
    <InfoBanner>
      {t('Got your stream. Checking it…')}
      <div className="sd-hint">
        {t('About 10 seconds.')}{' '}
        {feed?.online &&
          width > 0 &&
          t('Coming in: {width}×{height}, {kbps} kbps.', {
            ...{ width, height },
            kbps: formatNumber(Math.round(feed.kbps)),
          })}
      </div>
    </InfoBanner>
  );
}

function Ended({ relay, own, run }: PartProps) {
  const wording = checkWording(relay.status ?? {});
  // Separates a wait that ran out from a check that failed. Only after a wait that ran out is the
  // key looked at, and the hints follow only if the key wasn't the cause.
  const isExpired = run.state === 'expired';
  return (
    <>
      <ErrorBanner>
        {!isExpired
          ? run.error || t("The check didn't work.")
          : run.wrongKey
            ? wording.wrongKeyEnd
            : wording.nothing}
      </ErrorBanner>
      {isExpired && !run.wrongKey && <Hints hints={hintsOf(relay)} />}
      <div className="sd-line">
        <button type="button" className="ui-btn ui-btn-sm" disabled={own.doing !== ''} onClick={own.start}>
          <BusyIcon icon={RefreshCw} size={14} busy={own.doing === 'start'} />
          {t('Try again')}
        </button>
        <button
          type="button"
          className="ui-btn-ghost ui-btn-sm"
          disabled={own.doing !== ''}
          onClick={() => own.stop()}
        >
          {t('Close')}
        </button>
      </div>
    </>
  );
}

function Result({ relay, own, run }: PartProps) {
  const { status, settings } = relay;
  const wording = checkWording(status ?? {});
  const fixes = fixCount(run);
  // Either feed may be missing. The main list gets a label only when there is a vertical one to
  // tell it from.
  const { main, vertical } = run.feeds;
  const places = placesOf(status).filter(({ enabled }) => enabled);
  // True while a test stream still comes in. A check of a stream that was already live isn't a
  // test, so the note on what happens next and the go live button are left out.
  const isHeld = run.test && isIncoming(status);
  // Going live also needs the relay switched on and at least one enabled place. The button further
  // asks for zero fixes; with one place it shows the name, with three it shows the count.
  const canGoLive = isHeld && settings.enabled && places.length > 0;
  const isBusy = own.doing !== '';
  // The run shown here was read from relay.status, so the status can't be null at this point, and
  // the non-null mark relies on that.
  const canFix = fixes > 0 && ingestWording(status ?? {}).kind === 'obs' && status!.obsFix.can.length > 0;
  return (
    <>
      <p className="relay-tone relay-head" data-tone={fixes > 0 ? 'danger' : 'success'} role="status">
        {fixes > 0 ? wording.changeIn(fixes) : wording.setUp}
      </p>
      {canFix ? (
        <FixInObsList relay={relay} run={run} note={t('Press Stop Streaming in OBS, then check again.')} />
      ) : (
        <>
          {main && <CheckList label={vertical && msg('Main stream')} feed={main} />}
          {vertical && <CheckList label={msg('Vertical stream')} feed={vertical} />}
        </>
      )}
      <FeedNotice status={status} />
      {isHeld && (
        <p className="sd-hint">{fixes > 0 ? wording.stopFix : canGoLive ? wording.stopLive : wording.stop}</p>
      )}
      <div className="sd-line">
        {canGoLive && fixes === 0 && (
          <button type="button" className="ui-btn ui-btn-sm" disabled={isBusy} onClick={() => own.stop(true)}>
            <BusyIcon icon={Play} size={14} busy={own.doing === 'live'} />
            {own.doing === 'live'
              ? t('Going live…')
              : places.length === 1
                ? t('Go live on {name}', { name: destinationName(places[0]!) })
                : t('Go live on {count} platforms', { count: places.length })}
          </button>
        )}
        <button
          type="button"
          className={`${fixes > 0 ? 'ui-btn' : 'ui-btn-secondary'} ui-btn-sm`}
          disabled={isBusy}
          onClick={own.start}
        >
          <BusyIcon icon={RefreshCw} size={14} busy={own.doing === 'start'} />
          {t('Check again')}
        </button>
        <button type="button" className="ui-btn-ghost ui-btn-sm" disabled={isBusy} onClick={() => own.stop()}>
          {t('Done')}
        </button>
      </div>
    </>
  );
}

function Begin({ relay, own }: Omit<PartProps, 'run'>) {
  const wording = checkWording(relay.status ?? {});
  // True when a stream already comes in. The check then reads that one, so the sentence about who
  // sees a test is left out and the button is worded differently.
  const isLive = isIncoming(relay.status);
  return (
    <>
      <p>{isLive ? wording.idleLive : `${wording.idle} ${testAudience(relay.status).text}`}</p>
      <button
        type="button"
        className="ui-btn"
        disabled={own.doing !== '' || !relay.status}
        onClick={own.start}
      >
        <BusyIcon icon={Play} size={14} busy={own.doing === 'start'} />
        {own.doing === 'start' ? t('Starting…') : isLive ? t('Check my live stream') : wording.button}
      </button>
    </>
  );
}

/** Reads the stream that comes in, and says what to change before viewers see it. */
export function SettingsCheckRunner({ relay }: { relay: RelayState }) {
  const own = useCheckRun(relay);
  const run = relay.status?.obsCheck;
  // Redraws once a second while a check runs, which keeps the countdown moving; null turns the
  // tick off.
  useTick(isCheckRunning(run) ? 1000 : null);
  const part = { relay, own };
  // A cancelled run is treated like no run at all, which brings back the start button. The last
  // branch takes every state not named before it, including a wait that ran out.
  return (
    <div className="sd-stack guide-check">
      {!run || run.state === 'cancelled' ? (
        <Begin {...part} />
      ) : run.state === 'waiting' ? (
        <Waiting {...part} run={run} />
      ) : run.state === 'checking' ? (
        <Checking relay={relay} />
      ) : run.state === 'done' ? (
        <Result {...part} run={run} />
      ) : (
        <Ended {...part} run={run} />
      )}
    </div>
  );
}
