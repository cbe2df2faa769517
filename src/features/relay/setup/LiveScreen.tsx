/*
 * Shows the last step of the guide, in the form that fits what the stream is doing. LiveScreen
 * chooses: Live once the flow is live, RunningTest while a test is held back from the platforms,
 * and Waiting for the rest. Waiting in turn hands over to Arriving as soon as something comes in.
 * All forms read the same flow and show the relay's notices, so a change in the status is enough
 * to move from one to the next.
 */
import { sentences } from '#shared/sentences.ts';
import { needsPhoneCameraNote, phoneKeepOpenText } from '#shared/streamApps/index.ts';
import { Notice } from '../../../components/controls/index.ts';
import { BoldText, fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { testAudience } from '../wording/audience.ts';
import { isIncoming, SetupStatusLine, SetupStepBody, StepBadge, VideoTile } from './frame/index.ts';
import {
  GoesTo,
  GoLiveButton,
  isTurnedAway,
  listPlaces,
  livePlaces,
  ObsControlsPicture,
  RelayNotices,
  receivingPlaces,
} from './pieces/index.ts';
import type { Screen } from './screens.ts';
import { NothingArrives } from './test/NothingArrives.tsx';
import { useNoWaitingTest } from './test/useNoWaitingTest.ts';
import type { Flow } from './useFlow.ts';

interface LiveScreenProps {
  flow: Flow;
  goTo: (screen: Screen) => void;
  /** The test was left out, and nothing has come in since. */
  isSkipped: boolean;
}

function Live({ relay, status, kind, words: { start, who } }: Flow) {
  // The title and the list below it use the same places, so they can't name different platforms.
  // These are the ones livePlaces gives, not all that receivingPlaces would.
  const live = livePlaces(status);
  return (
    <SetupStepBody
      lead={<StepBadge tone="live">{t('Live')}</StepBadge>}
      title={t("You're live on {list}", { list: listPlaces(live) })}
      sub={
        <BoldText>
          {kind === 'phone'
            ? t(
                "That's the whole setup. Next time, just start streaming in your app: everything here stays set.",
              )
            : t(
                "That's the whole setup. Next time, just press {start} in {who}: everything here stays set.",
                { start: `**${start}**`, who },
              )}
        </BoldText>
      }
      panel={<VideoTile status={status} idle="off" tag={{ text: t('Live'), isLive: true }} />}
    >
      <GoesTo places={live} />
      <RelayNotices relay={relay} />
    </SetupStepBody>
  );
}

function RunningTest({ flow }: Pick<LiveScreenProps, 'flow'>) {
  const { relay, status, words } = flow;
  // With the relay off the list is empty on purpose: no platform is promised the stream. The
  // button's reason stays empty then too, since "Add a platform first" is meant only for a relay
  // that is on and has no places.
  const places = relay.settings.enabled ? receivingPlaces(status) : [];
  const audience = testAudience(status);
  return (
    <SetupStepBody
      lead={<StepBadge>{audience.name}</StepBadge>}
      title={t('Your test is running')}
      sub={
        <>
          {audience.text}{' '}
          {sentences([
            relay.settings.enabled &&
              t("Go live now, or stop streaming in {app} and start again whenever you're ready.", {
                app: words.app,
              }),
            status && needsPhoneCameraNote(status) && phoneKeepOpenText(status, t),
          ])}
        </>
      }
      panel={
        <>
          <VideoTile status={status} tag={{ text: audience.name }} />
          <GoLiveButton
            relay={relay}
            places={places}
            why={relay.settings.enabled && places.length === 0 ? t('Add a platform first (step 1)') : ''}
          />
        </>
      }
    >
      {places.length > 0 && (
        <>
          <p className="sd-hint">{t('Gets it when you go live:')}</p>
          <GoesTo places={places} />
        </>
      )}
      <RelayNotices relay={relay} />
    </SetupStepBody>
  );
}

const ComingIn = () => <StepBadge tone="success">{t('Coming in')}</StepBadge>;

/** What is sent has yet to reach a platform. */
function Arriving({ relay, status }: Flow) {
  const places = receivingPlaces(status);
  // One place that isn't turned away is enough: with two places and one turned away it still says
  // "Going live…". With both turned away the title becomes "Not live on" with their names, and the
  // list is left out. For an empty list every() is true, so this is false.
  const isConnecting = !places.every(isTurnedAway);
  const title = () => {
    // Has to come first: an empty list looks the same as one where all are turned away, and the
    // title would name no platform.
    if (places.length === 0) return t('Your stream is coming in');
    return isConnecting ? t('Going live…') : t('Not live on {platforms}', { platforms: listPlaces(places) });
  };
  return (
    <SetupStepBody
      lead={<ComingIn />}
      title={title()}
      panel={<VideoTile status={status} tag={{ text: t('Coming in') }} />}
    >
      {isConnecting && (
        <>
          <SetupStatusLine ok>
            {t('Your stream is coming in. Your platforms are connecting.')}
          </SetupStatusLine>
          <p className="sd-hint">{t('Your stream goes out to:')}</p>
          <GoesTo places={places} />
        </>
      )}
      <RelayNotices relay={relay} />
    </SetupStepBody>
  );
}

function Waiting({ flow, goTo, isSkipped }: LiveScreenProps) {
  const { relay, status, kind, words } = flow;
  const places = receivingPlaces(status);
  // Nothing else keeps it from going live by then.
  if (!relay.settings.enabled) {
    // Asked before anything else, because a relay that is off sends nothing on, whether or not a
    // stream comes in. Only the notices are shown then, with the badge if something is arriving.
    return (
      <SetupStepBody wide lead={isIncoming(status) && <ComingIn />} title={t('Go live')}>
        <RelayNotices relay={relay} />
      </SetupStepBody>
    );
  }
  // From here on nothing is coming in, so the rest can tell the streamer what to press.
  if (isIncoming(status)) return <Arriving {...flow} />;
  // Without a place the line "This time it's public" is left out, as is the list of where the
  // stream goes. The picture of the controls is for OBS alone; the other kinds get the wide layout
  // instead.
  return (
    <SetupStepBody
      wide={kind !== 'obs'}
      title={
        kind === 'phone'
          ? t('Go live: start streaming in your app')
          : t('Go live: press {start} in {who}', words)
      }
      sub={
        places.length === 0
          ? undefined
          : kind === 'obs'
            ? t("This time it's public. The button is in the bottom right of OBS.")
            : t("This time it's public. Your stream shows up here within a few seconds.")
      }
      panel={kind === 'obs' && <ObsControlsPicture />}
    >
      {isSkipped && (
        <Notice tone="warning">
          {fillSlot(
            t('You skipped the test in {x}. If nothing comes in, go back and finish it.'),
            <button type="button" className="sd-link" onClick={() => goTo('test')}>
              {t('step 2')}
            </button>,
          )}
        </Notice>
      )}
      <SetupStatusLine>{t('Waiting for {who}, this moves on by itself', words)}</SetupStatusLine>
      {places.length > 0 && (
        <>
          <p className="sd-hint">{t('Your stream goes out to:')}</p>
          <GoesTo places={places} />
        </>
      )}
      <RelayNotices relay={relay} />
      <NothingArrives flow={flow} goTo={goTo} />
    </SetupStepBody>
  );
}

/** The end of the way: live on all platforms. */
export function LiveScreen(props: LiveScreenProps) {
  const { flow } = props;
  // A hook, so it has to stay above the returns: React needs the same hooks to be called on each
  // render.
  useNoWaitingTest(flow.relay);
  // Being live wins over a held test, so the streamer isn't told of a running test once the flow
  // says it is live.
  if (flow.isLive) return <Live {...flow} />;
  return flow.status?.testHold ? <RunningTest flow={flow} /> : <Waiting {...props} />;
}
