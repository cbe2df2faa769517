/*
 * The last step of the guide for a program on the PC: it waits for the stream, shows a private
 * test, or reports that the streamer is live. Which of the three appears is worked out anew from
 * the relay's status on each render, so the step moves on by itself when the status changes. A
 * live platform comes first, then a held test, and waiting is what remains. The links to "step 2"
 * lead back through onFix to where the program is connected.
 */
import { ChevronDown } from 'lucide-react';
import { streamAppById } from '#shared/streamApps/index.ts';
import { Notice } from '../../../../components/controls/index.ts';
import { BoldText, fillSlot } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import { openTab } from '../../../../services/pageEvents.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { TurnOn } from '../../TurnOn.tsx';
import { testAudience } from '../../wording/audience.ts';
import {
  isIncoming,
  SetupFooter,
  SetupStatusLine,
  SetupStepBody,
  StepBadge,
  VideoTile,
} from '../frame/index.ts';
import { GoLiveButton, listPlaces, livePlaces, placesOf } from '../pieces/index.ts';
import { useNoWaitingTest } from '../test/index.ts';
import { OBS_MODES, pickedMode } from './obsModes.ts';
import { SpeedLink } from './parts.tsx';

/**
 * There are two ways back: onBack belongs to the footer, while onFix is for the links inside the
 * text that send the streamer to the settings check.
 */
interface PcGoLiveStepProps {
  relay: RelayState;
  /** The check was skipped, and nothing has come in since. */
  skipped: boolean;
  onBack: () => void;
  /** Back to where the program is connected. */
  onFix: () => void;
}

/**
 * Folded help for a program that can't connect, shown below the waiting screen whatever its state.
 * OBS gets its own wording; the app with the id "other" is called "Your app" in the heading.
 */
function CouldNotConnect({ relay, onFix }: Pick<PcGoLiveStepProps, 'relay' | 'onFix'>) {
  const app = streamAppById(relay.status?.ingestApp);
  const isObs = app.id === 'obs';
  const who = t(app.short);
  // For OBS the tips depend on the way it was connected, and the first entry of OBS_MODES stands
  // in when pickedMode finds none. Other programs get two general tips that name their own fields
  // for server and key. The text of a tip is also its key in the list, so no two tips in one list
  // may read the same.
  const tips = isObs
    ? (pickedMode(relay.settings.obsMode) ?? OBS_MODES[0]!).tips.map(tip => t(tip))
    : [
        t('Check that Sendaro is on (Platforms, in the top bar).'),
        t(
          'Check that {who} uses the server and the stream key main from step 2, pasted whole into {serverField} and {keyField}.',
          { who, serverField: t(app.serverField ?? ''), keyField: t(app.keyField ?? '') },
        ),
      ];
  return (
    <details className="guide-details">
      <summary>
        {isObs
          ? t("OBS says it couldn't connect?")
          : t("{app} says it couldn't connect?", { app: app.id === 'other' ? t('Your app') : who })}
        <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
      </summary>
      <ul className="guide-hints">
        {tips.map(tip => (
          <li key={tip}>{tip}</li>
        ))}
        <li>
          {fillSlot(
            t('Run the settings check in {x}: it tells you what is wrong.'),
            <button type="button" className="sd-link" onClick={onFix}>
              {t('step 2')}
            </button>,
          )}
        </li>
        <li>
          {fillSlot(
            t('Platforms keep dropping? Your upload carries a copy for each platform: run the {x}.'),
            <SpeedLink>{t('speed test')}</SpeedLink>,
          )}
        </li>
      </ul>
    </details>
  );
}

/**
 * Covers the time until a platform is live, including the moments when the stream already comes
 * in. While the relay is off, the one thing offered is to turn it on: the status line and the
 * platforms are left out, as nothing could arrive. The warning about the skipped check needs the
 * relay on, so the two warnings don't appear together.
 */
function Waiting({ relay, skipped, onFix }: Omit<PcGoLiveStepProps, 'onBack'>) {
  const { status, settings } = relay;
  const { id, short, start } = streamAppById(status?.ingestApp);
  const who = t(short);
  const isOn = settings.enabled;
  // Either feed is enough. This switches the badge, the tile's tag and the status line at once,
  // and takes away the reminder of the skipped check.
  const isComing = isIncoming(status);
  // Platforms that are added but switched off don't count. With none left, the streamer is told
  // that nothing goes out in public.
  const places = placesOf(status).filter(({ enabled }) => enabled);
  return (
    <SetupStepBody
      lead={isComing && <StepBadge tone="success">{t('Coming in')}</StepBadge>}
      title={t('Go live: press {start} in {who}', { start: t(start), who })}
      sub={
        id === 'obs'
          ? t("It's at the bottom right of OBS. Sendaro picks it up within a few seconds.")
          : t('Sendaro picks it up within a few seconds.')
      }
      panel={
        <VideoTile
          status={status}
          idle={isOn ? 'wait' : 'off'}
          tag={isComing ? { text: t('Coming in') } : undefined}
        />
      }
    >
      {!isOn && (
        <Notice tone="warning" action={<TurnOn relay={relay} />}>
          {t(
            'Sendaro is off, so {who} has nowhere to send your stream and nothing reaches your platforms. Turn it on first.',
            { who },
          )}
        </Notice>
      )}
      {isOn && skipped && !isComing && (
        <Notice tone="warning">
          {fillSlot(
            t('You skipped the check in {x}. If nothing comes in, go back and finish it.'),
            <button type="button" className="sd-link" onClick={onFix}>
              {t('step 2')}
            </button>,
          )}
        </Notice>
      )}
      {isOn && (
        <SetupStatusLine ok={isComing}>
          {isComing ? t('Your stream is coming in.') : t('Waiting for {who}…', { who })}
        </SetupStatusLine>
      )}
      {isOn &&
        (places.length > 0 ? (
          <p className="sd-hint">
            {t('It goes out to {names} as soon as it arrives.', { names: listPlaces(places) })}
          </p>
        ) : (
          <NoPlatform />
        ))}
      <CouldNotConnect relay={relay} onFix={onFix} />
    </SetupStepBody>
  );
}

/**
 * Waiting, further up, already uses this constant. That works because it is read when Waiting is
 * drawn, by which time the module has run to its end.
 */
const NoPlatform = () => (
  <Notice>
    {t("You haven't added a platform yet, so this is a private test: your stream goes nowhere public.")}
  </Notice>
);

/**
 * Shown while the relay holds the stream back as a test. The audience gives both the badge and the
 * tile's tag their name, so the two agree on who can see it.
 */
function PrivateTest({ relay }: { relay: RelayState }) {
  const { status } = relay;
  // The same choice as in Waiting. If it is empty, the button gets the reason why going live isn't
  // possible yet, and the notice about the missing platform appears too.
  const places = placesOf(status).filter(({ enabled }) => enabled);
  const audience = testAudience(status);
  return (
    <SetupStepBody
      lead={<StepBadge>{audience.name}</StepBadge>}
      title={t('Your test is running')}
      sub={
        <>
          {audience.text}{' '}
          {t("Go live now, or stop streaming in {app} and start again whenever you're ready.", {
            app: t(streamAppById(status?.ingestApp).short),
          })}
        </>
      }
      panel={
        <>
          <VideoTile status={status} tag={{ text: audience.name }} />
          <GoLiveButton
            relay={relay}
            places={places}
            why={places.length === 0 ? t('Add a platform first (step 1)') : ''}
          />
        </>
      }
    >
      {places.length === 0 && <NoPlatform />}
    </SetupStepBody>
  );
}

/** From the private test to all platforms, or straight there. */
export function PcGoLiveStep({ relay, skipped, onBack, onFix }: PcGoLiveStepProps) {
  // A hook has to run on each render in the same order, so it stands before the early return
  // below.
  useNoWaitingTest(relay);
  const { status } = relay;
  const live = livePlaces(placesOf(status));
  const { short, start } = streamAppById(status?.ingestApp);
  // The test hold is looked at just while no platform is live. With one live and a hold still set,
  // for example, the streamer sees the live screen and not the test.
  if (live.length === 0) {
    return (
      <>
        {status?.testHold ? (
          <PrivateTest relay={relay} />
        ) : (
          <Waiting relay={relay} skipped={skipped} onFix={onFix} />
        )}
        <SetupFooter onBack={onBack} />
      </>
    );
  }
  // Here idle is "off": should the feed stop while a platform still counts as live, the tile goes
  // dark instead of looking as if it waited for a first picture.
  return (
    <>
      <SetupStepBody
        lead={<StepBadge tone="live">{t('Live')}</StepBadge>}
        title={t("You're live on {list}", { list: listPlaces(live) })}
        sub={
          <BoldText>
            {t("That's the whole setup. Next time, just press {x} in {who}: everything here stays set.", {
              x: `**${t(start)}**`,
              who: t(short),
            })}
          </BoldText>
        }
        panel={<VideoTile status={status} idle="off" tag={{ text: t('Live'), isLive: true }} />}
      />
      <SetupFooter onBack={onBack}>
        <button type="button" className="ui-btn" onClick={() => openTab('home')}>
          {t('Go live from Home')}
        </button>
      </SetupFooter>
    </>
  );
}
