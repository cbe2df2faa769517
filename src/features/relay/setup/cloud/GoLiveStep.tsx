/*
 * Draws the last step of the guide in one of three states: live, a private test on hold, or
 * waiting for the stream. GoLiveStep chooses among them on each render from the places and status
 * in the flow, so the view changes as soon as these do. Live lists the places that are live
 * already, while the other two list those that would receive the stream, which are none while the
 * relay is switched off. Waiting also unfolds the help of CouldNotConnect, whose link leads back
 * through onFix.
 */
import { Check, ChevronDown } from 'lucide-react';
import { useId, useState } from 'react';
import { needsPhoneCameraNote, phoneKeepOpenText } from '#shared/streamApps/index.ts';
import { Collapse } from '../../../../components/motion/index.ts';
import { BoldText, fillSlots, SiteLink } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import { testAudience } from '../../wording/audience.ts';
import {
  isIncoming,
  SetupFooter,
  SetupStatusLine,
  SetupStepBody,
  StepBadge,
  VideoTile,
} from '../frame/index.ts';
import { untickEnhanced } from '../obs/untickEnhanced.ts';
import {
  GoesTo,
  GoLiveButton,
  listPlaces,
  livePlaces,
  ObsControlsPicture,
  RelayNotices,
  receivingPlaces,
} from '../pieces/index.ts';
import { ingestWording, useNoWaitingTest } from '../test/index.ts';
import type { Flow } from './useFlow.ts';

interface GoLiveStepProps {
  flow: Flow;
  onBack: () => void;
  /** Back to where the connection is set up. */
  onFix: () => void;
  /**
   * Without it the live view has no button to finish with.
   */
  onClose?: () => void;
}

/** Who gets the stream: nobody while Sendaro is off. */
const receivers = ({ relay, places }: Flow) => (relay.settings.enabled ? receivingPlaces(places) : []);

/**
 * Drawn only once at least one place is live, so the title has something to list.
 */
function Live({ flow, onBack, onClose }: Omit<GoLiveStepProps, 'onFix'>) {
  const { status, kind, places } = flow;
  const live = livePlaces(places);
  // An empty object stands in for a missing status, so that there is wording in that case too.
  const { who, start } = ingestWording(status ?? {});
  // The asterisks are for BoldText around the subtitle. The phone's text names no button and takes
  // none of these values.
  const press = { start: `**${start}**`, who };
  return (
    <>
      <SetupStepBody
        lead={<StepBadge tone="live">{t('Live')}</StepBadge>}
        title={t("You're live on {list}", { list: listPlaces(live) })}
        sub={
          <BoldText>
            {kind === 'phone'
              ? t(
                  "That's the whole setup. Next time, just start streaming in your app: everything here stays set.",
                )
              : kind === 'obs'
                ? t(
                    "That's the whole setup. Next time, just press {start} in OBS: everything here stays set.",
                    press,
                  )
                : t(
                    "That's the whole setup. Next time, just press {start} in {who}: everything here stays set.",
                    press,
                  )}
          </BoldText>
        }
        panel={<VideoTile status={status} idle="off" tag={{ text: t('Live'), isLive: true }} />}
      >
        <GoesTo places={live} />
      </SetupStepBody>
      <SetupFooter onBack={onBack}>
        {onClose && (
          <button type="button" className="ui-btn" onClick={onClose}>
            <Check size={15} aria-hidden="true" />
            {t('Finish: hide this guide')}
          </button>
        )}
      </SetupFooter>
    </>
  );
}

/**
 * Shown while the status holds the stream back as a test. The places listed here don't get it yet:
 * they are the ones GoLiveButton is given.
 */
function PrivateTest({ flow, onBack }: Pick<GoLiveStepProps, 'flow' | 'onBack'>) {
  const { relay, status } = flow;
  // Empty while the relay is off. The list and its heading then disappear, and the button gets an
  // empty list as well.
  const places = receivers(flow);
  const { app } = ingestWording(status ?? {});
  const audience = testAudience(status);
  // Brings its own leading space, since it is set right behind the sentence before it. Without a
  // note the text ends with no stray space.
  const keepOpen = status && needsPhoneCameraNote(status) ? ` ${phoneKeepOpenText(status, t)}` : '';
  return (
    <>
      <SetupStepBody
        lead={<StepBadge>{audience.name}</StepBadge>}
        title={t('Your test is running')}
        sub={
          <>
            {audience.text}{' '}
            {t("Go live now, or stop streaming in {app} and start again whenever you're ready.", { app })}
            {keepOpen}
          </>
        }
        panel={
          <>
            <VideoTile status={status} tag={{ text: audience.name }} />
            <GoLiveButton relay={relay} places={places} />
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
      <SetupFooter onBack={onBack} />
    </>
  );
}

/**
 * The hints depend on the kind alone. A phone has its own three about SRT; OBS and other programs
 * share the ones on the key and the speed test but differ in what to check first, and only OBS
 * gets the one about the enhanced setting.
 */
function CouldNotConnect({ flow: { kind, app }, onFix }: Pick<GoLiveStepProps, 'flow' | 'onFix'>) {
  // An element and not a string, so that a working button can stand in the middle of a translated
  // sentence.
  const step = (
    <button type="button" className="sd-link" onClick={onFix}>
      {t('step 2')}
    </button>
  );
  // No value is given to t here, so {step} stays in the text until fillSlots puts the button in
  // its place.
  const again = t(
    'Copy the stream key again in {step} (if you made a new key, the old one stops working). Its check tells you what is wrong.',
  );
  const rows =
    kind === 'phone'
      ? [
          t(
            'Check the server, port and stream ID were pasted whole, with no spaces at either end, and that the phone has signal.',
          ),
          fillSlots(
            t(
              'Add the stream again from {step} (if you made a new key, the old one stops working). Its check tells you what is wrong.',
            ),
            { step },
          ),
          t(
            'Some mobile networks or Wi-Fi block SRT. Try the other connection, or plain SRT instead of SRTLA.',
          ),
        ]
      : [
          <BoldText key="pasted">
            {kind === 'obs'
              ? t(
                  'Check that Service is {custom} and the server and stream key were pasted whole, with no spaces at either end.',
                  { custom: '**Custom…**' },
                )
              : t(
                  'Check the server went into {server} and the stream key into {key}, each pasted whole, with no spaces at either end. Some apps refuse an rtmps:// server: try the plain rtmp:// one from step 2.',
                  { server: `**${t(app.serverField ?? '')}**`, key: `**${t(app.keyField ?? '')}**` },
                )}
          </BoldText>,
          ...(kind === 'obs' ? [<BoldText key="enhanced">{untickEnhanced()}</BoldText>] : []),
          fillSlots(again, { step }),
          fillSlots(t('Still stuck? Run the {speed} to check your connection reaches Sendaro Cloud.'), {
            speed: <SiteLink to="/dashboard/speed">{t('speed test')}</SiteLink>,
          }),
        ];
  // The position can serve as the key because rows are never moved or added while the kind stays
  // the same.
  return (
    <ul className="guide-hints">
      {rows.map((row, at) => (
        <li key={at}>{row}</li>
      ))}
    </ul>
  );
}

/**
 * Covers two moments: nothing has arrived yet, or the stream is coming in but no place is live. In
 * the second the badge and the status line change, while the rest stays as it is.
 */
function Waiting({ flow, onBack, onFix }: Omit<GoLiveStepProps, 'onClose'>) {
  const { relay, status, kind, app } = flow;
  // Lives in this view, so the help is closed again if the step moves on and later comes back
  // here.
  const [isOpen, setOpen] = useState(false);
  // Ties the button in the footer to the fold it opens, for screen readers.
  const help = useId();
  const { who, start } = ingestWording(status ?? {});
  const isComing = isIncoming(status);
  const places = receivers(flow);
  // Functions, so that only the text for the current kind is translated, and only while no stream
  // is coming in.
  const waiting = {
    phone: () => t('Waiting for your phone, this moves on by itself'),
    app: () => t('Waiting for {who}, this moves on by itself', { who }),
    obs: () => t('Waiting for OBS, this moves on by itself'),
  }[kind];
  // For a program that isn't listed, "Your app" begins the question in place of its wording from
  // the status.
  const question =
    kind === 'phone'
      ? t("The app says it couldn't connect?")
      : kind === 'obs'
        ? t("OBS says it couldn't connect?")
        : t("{app} says it couldn't connect?", { app: app.id === 'other' ? t('Your app') : who });
  // Only OBS has a picture of its controls for the panel; the other kinds have no panel and use
  // the wide layout. The button that opens the help sits in the footer, apart from the help
  // itself.
  return (
    <>
      <SetupStepBody
        wide={kind !== 'obs'}
        lead={isComing && <StepBadge tone="success">{t('Coming in')}</StepBadge>}
        title={
          kind === 'phone'
            ? t('Go live: start streaming in your app')
            : t('Go live: press {start} in {who}', { start, who })
        }
        sub={
          kind === 'obs'
            ? t("This time it's public. The button is in the bottom right of OBS.")
            : t("This time it's public. Your stream shows up here within a few seconds.")
        }
        panel={kind === 'obs' && <ObsControlsPicture />}
      >
        <SetupStatusLine ok={isComing}>
          {isComing ? t('Your stream is coming in. Your platforms are connecting.') : waiting()}
        </SetupStatusLine>
        {places.length > 0 && (
          <>
            <p className="sd-hint">{t('Your stream goes out to:')}</p>
            <GoesTo places={places} />
          </>
        )}
        <RelayNotices relay={relay} />
        <Collapse show={isOpen} id={help}>
          <CouldNotConnect flow={flow} onFix={onFix} />
        </Collapse>
      </SetupStepBody>
      <SetupFooter
        onBack={onBack}
        hint={
          <button
            type="button"
            className="sd-link guide-turn"
            aria-expanded={isOpen}
            aria-controls={help}
            onClick={() => setOpen(!isOpen)}
          >
            {question}
            <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
          </button>
        }
      />
    </>
  );
}

/** The end of the way: live on all platforms. */
export function GoLiveStep(props: GoLiveStepProps) {
  const { relay, status, places } = props.flow;
  // Called before any return, as a hook must be, and so it runs in all three states.
  useNoWaitingTest(relay);
  // Live places come first: one of three is enough to show the live view, even if the status still
  // reports a hold.
  if (livePlaces(places).length > 0) return <Live {...props} />;
  // With no place live, a hold means the private test. Anything else waits, including a status
  // that isn't there yet.
  return status?.testHold ? <PrivateTest {...props} /> : <Waiting {...props} />;
}
