/*
 * Draws the screen where a streamer tries the stream before going live. TestScreen first asks
 * missingHere whether the stream could reach this PC at all, and shows that obstacle if there is
 * one. Otherwise it mounts Running, which calls usePrivateTest and picks one part: wrong key, on
 * air, waiting, no test, checking, a failed check or the result. The order of those tests matters,
 * since each relies on the ones before it. The parts share the flow for wording and the test
 * object for what happens now.
 */
import './test.css';
import { CircleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { clockTime } from '#shared/clockTime.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import { Notice, NoticeButton } from '../../../../components/controls/index.ts';
import { LogoMark } from '../../../../components/motion/index.ts';
import { BoldText } from '../../../../components/widgets/index.ts';
import { t, tp } from '../../../../i18n/index.ts';
import { useObsLink } from '../../../../live/obsLink.ts';
import { OffNotice } from '../../OffNotice.tsx';
import { testAudience } from '../../wording/audience.ts';
import { Extras } from '../Extras.tsx';
import {
  isIncoming,
  NumberedSteps,
  SetupStatusLine,
  SetupStepBody,
  StepBadge,
  VideoTile,
} from '../frame/index.ts';
import type { Screen } from '../screens.ts';
import type { Flow } from '../useFlow.ts';
import { FeedNotice, isSilent } from './FeedNotice.tsx';
import { FixInObsList, LastTestFixes } from './Fixes.tsx';
import { NothingArrives, wayBack } from './NothingArrives.tsx';
import { canFixAll, fixCount, isCheckRunning } from './outcome.ts';
import { usePrivateTest } from './usePrivateTest.ts';

type Test = ReturnType<typeof usePrivateTest>;
interface ScreenProps {
  flow: Flow;
  goTo: (screen: Screen) => void;
}
/**
 * What Running hands to its larger parts: its own props plus the one test object, so no part calls
 * the hook a second time.
 */
interface PartProps extends ScreenProps {
  test: Test;
}

/**
 * Three cases in order: on air is tagged as live, a stream held back for a test gets the audience
 * name, and any other stream is just called coming in. The last one avoids promising privacy when
 * no hold is set.
 */
const tagOf = ({ status, isOnAir }: Test) => ({
  text: isOnAir ? t('Live') : status?.testHold ? testAudience(status).name : t('Coming in'),
  isLive: isOnAir,
});

const Picture = ({ test, children }: { test: Test; children?: ReactNode }) => (
  <VideoTile status={test.status} tag={tagOf(test)}>
    {children}
  </VideoTile>
);

function WrongKey({ test, flow, goTo }: PartProps) {
  const { road, kind, words } = flow;
  // The label and the click come as a pair from wayBack, so the button's words match the place it
  // leads to.
  const { label, onClick } = wayBack({ flow, goTo });
  const bold = (name: string) => `**${name}**`;
  const start = bold(words.start);
  // The phone comes first because its way out is the same on any road. After that the plugin signs
  // in again, and everything else copies the key into the app by name.
  const text =
    kind === 'phone'
      ? t('Add the stream again, then start streaming in your app.')
      : road === 'plugin'
        ? t(
            'Open the {dock} dock, press {out}, then {in} with this same account. Then press {start} again.',
            {
              dock: bold('Docks → Sendaro'),
              out: bold(t('Sign out')),
              start,
              in: bold(t('Sign in with your browser')),
            },
          )
        : t('Copy the stream key again, paste it into {app}, then press {start} again.', {
            app: words.app,
            start,
          });
  return (
    <SetupStepBody
      lead={<StepBadge tone="danger">{t('Wrong key')}</StepBadge>}
      title={t('{who} reached us with the wrong key', { who: capitalize(words.app) })}
      sub={<BoldText>{text}</BoldText>}
      panel={
        <VideoTile status={null}>
          {road === 'plugin' ? (
            <LogoMark size={40} />
          ) : (
            <button type="button" className="ui-btn" onClick={onClick}>
              {label}
            </button>
          )}
        </VideoTile>
      }
    >
      <NothingArrives flow={flow} goTo={goTo} isStuck={test.isStuck} />
    </SetupStepBody>
  );
}

function waitingLine({ run, waited, vainMs }: Test) {
  // Time already waited in vain goes before the running clock. It is rounded to whole minutes:
  // 300,000 ms reads as 5.
  if (vainMs > 0) {
    return t('Still nothing after {minutes} minutes. The help on the left has the usual causes.', {
      minutes: Math.round(vainMs / 60_000),
    });
  }
  // waited is in seconds, so it is multiplied for clockTime, which takes milliseconds.
  return isCheckRunning(run)
    ? t('Waiting {time} · This updates by itself', { time: clockTime(waited * 1000) })
    : t('Getting ready…');
}

/** No test waits, so whoever streams now may well be live. */
function NoTest({ test }: PartProps) {
  const { status, run, failure } = test;
  // No failure means that a test simply hasn't begun. That needs no action, so there is no button
  // and no word on who can see the stream.
  if (!failure) {
    return (
      <SetupStepBody title={t('Try it before you go live')} panel={<VideoTile status={null} />}>
        <SetupStatusLine>{t('Getting ready…')}</SetupStatusLine>
      </SetupStepBody>
    );
  }
  // Here a wait was given up. The failure text is announced as an alert, and test.again is the way
  // to a new wait.
  return (
    <SetupStepBody
      top
      lead={<StepBadge tone="danger">{t('Stopped waiting')}</StepBadge>}
      title={t('Nothing arrived yet')}
      // What has just run out is still kept private for some seconds.
      sub={testAudience(run?.state === 'expired' ? null : status).text}
      panel={
        <>
          <VideoTile status={null}>
            <CircleAlert size={34} aria-hidden="true" />
          </VideoTile>
          <p className="relay-tone" data-tone="attention" role="alert">
            {failure}
          </p>
          <button type="button" className="ui-btn" disabled={test.isStarting} onClick={test.again}>
            {t('Wait again')}
          </button>
        </>
      }
    />
  );
}

function Waiting({ test, flow, goTo }: PartProps) {
  const { kind, who, start } = flow.words;
  const audience = testAudience(test.status);
  const press = { start: `**${start}**`, who };
  // When OBS is linked from another place, the first step must not send the streamer to this
  // computer, so it just says to open the app.
  const isElsewhere = Boolean(useObsLink().elsewhere);
  // kind picks one of the three lists, so each kind needs an entry. The shared last step is added
  // below, and each text serves as its row's key, so texts within a list must differ.
  const steps = {
    obs: [
      isElsewhere ? t('Open {who}.', press) : t('Open OBS on this computer.'),
      t('In OBS, press {start} (bottom right).', press),
    ],
    phone: [t('Open your streaming app.'), t('Start streaming in your app.')],
    app: [t('Open {who}.', press), t('In {who}, press {start}.', press)],
  }[kind];
  // Has no look for a failed wait, unlike NoTest: Running brings a test here only when it has no
  // failure.
  return (
    <SetupStepBody
      top
      lead={<StepBadge>{audience.name}</StepBadge>}
      title={
        kind === 'obs'
          ? t('Press Start Streaming in OBS')
          : kind === 'phone'
            ? t('Start streaming on your phone')
            : t('Start streaming in {who}', { who })
      }
      sub={audience.text}
      panel={
        <>
          <VideoTile status={null}>
            <LogoMark size={44} />
            <b>{t('Your test shows up here')}</b>
          </VideoTile>
          <SetupStatusLine>{waitingLine(test)}</SetupStatusLine>
        </>
      }
    >
      <NumberedSteps
        rows={[...steps, t('Your stream shows up in the box within a few seconds.')].map(text => (
          <BoldText key={text}>{text}</BoldText>
        ))}
      />
      <LastTestFixes flow={flow} />
      <NothingArrives flow={flow} goTo={goTo} isStuck={test.isStuck} />
      <Extras flow={flow} />
    </SetupStepBody>
  );
}

/** A test would take the stream from its viewers. */
function OnAir({ test }: { test: Test }) {
  // isOnline tells a running broadcast from one whose stream dropped. Only the running one offers
  // a check, since a dropped stream has nothing to read.
  const { status, isOnline } = test;
  return (
    <SetupStepBody
      lead={<StepBadge tone="live">{t('Live')}</StepBadge>}
      title={isOnline ? t('Your platforms get your stream') : t('Your stream dropped, your platforms wait')}
      sub={
        isOnline
          ? t('A private test would end it, so the next one waits until your stream is over.')
          : t(
              'Start streaming again, and the same broadcast carries on. A private test waits until it is over.',
            )
      }
      panel={<VideoTile status={status} tag={tagOf(test)} />}
    >
      {isOnline && (
        <button type="button" className="ui-btn-secondary" disabled={test.isStarting} onClick={test.again}>
          {t('Check my live stream')}
        </button>
      )}
    </SetupStepBody>
  );
}

function resultWords(test: Test, fixes: number, canFix: boolean) {
  // Fixes go before silence, so a stream without sound and with three settings to change gets the
  // words about the three settings. canFix decides only whether the sentence below points to the
  // fix buttons or to changes by hand.
  if (fixes > 0) {
    return {
      lead: (
        <StepBadge tone="warning">{tp(fixes, '{count} thing to fix', '{count} things to fix')}</StepBadge>
      ),
      title: tp(fixes, 'It works. One setting needs a fix', 'It works. {count} settings need a fix'),
      sub: canFix
        ? tp(
            fixes,
            'Your viewers would notice this. Fix in OBS changes it for you.',
            'Your viewers would notice these. Each Fix in OBS changes one for you.',
          )
        : tp(
            fixes,
            'Your viewers would notice this. Change it, then stop and start streaming to check again.',
            'Your viewers would notice these. Change them, then stop and start streaming to check again.',
          ),
    };
  }
  const sub = t('Your viewers will see it like this.');
  // With nothing to fix, the sound is the last thing that can spoil the result. It is read from
  // the current status, so the words can change after the check has finished.
  return isSilent(test.status)
    ? {
        lead: <StepBadge tone="warning">{t('Check your sound')}</StepBadge>,
        sub,
        title: t('It works, but no sound is coming in'),
      }
    : {
        lead: <StepBadge tone="success">{t('Looks good')}</StepBadge>,
        sub,
        title: t('It works, and your settings look right'),
      };
}

/** An OBS that isn't linked yet may well stream to this PC at once: nobody else may see that. */
function UntilLinked({ relay }: Flow) {
  // Called for its effect alone; the returned test isn't used. It sits in a component of its own
  // because missingHere gets to this case only under conditions, and a hook can't be called that
  // way.
  usePrivateTest(relay);
  return t('Open OBS: the test begins as soon as this app is connected to it.');
}

/** Why what is streamed now wouldn't come to this PC; null when it would. */
function missingHere({ flow, goTo }: ScreenProps) {
  // A plain function and not a component, so that TestScreen can test its result for null. For the
  // same reason it must not call hooks itself.
  const { relay, status, isCloud, road, mode } = flow;
  // A status that hasn't loaded counts as nothing missing, so Running is shown in the meantime and
  // says that it is getting ready.
  if (isCloud || !status) return null;
  if (!relay.settings.enabled) return <OffNotice relay={relay} />;
  // Missing tools are named first, because nothing can run without them. With the tools there, the
  // reported error is shown, or a plain starting line when there is none.
  if (!status.toolsPresent || !status.running) {
    return (
      <p className="sd-hint" role="status">
        {!status.toolsPresent
          ? t('The settings check starts once the streaming tools are ready.')
          : status.error || t('Starting…')}
      </p>
    );
  }
  // The notice is for one case only: the road through this PC, in the main mode, with OBS not
  // pointed here and no stream coming in. A stream that arrives shows that the way works, so it
  // ends the notice whatever obsPointed says.
  if (road !== 'here' || mode?.value !== 'main' || status.obsPointed || isIncoming(status)) return null;
  // A connected OBS needs its target changed, which the button explains. One that isn't connected
  // gets UntilLinked, which already brings the private test into play before Running is mounted.
  return (
    <Notice tone="warning" action={<NoticeButton onClick={() => goTo('obs')}>{t('Show how')}</NoticeButton>}>
      {status.obsConnected ? (
        t("OBS doesn't send its stream to this app yet, so your viewers would see a test.")
      ) : (
        <UntilLinked {...flow} />
      )}
    </Notice>
  );
}

/** Shows the streamer their own stream before their viewers see it, and what to change first. */
export function TestScreen(props: ScreenProps) {
  const missing = missingHere(props);
  // Either Running or the notice is mounted, not both, so the test hook is in use in at most one
  // place on this screen.
  if (!missing) return <Running {...props} />;
  return (
    <SetupStepBody title={t('Try it before you go live')} panel={<VideoTile status={null} idle="off" />}>
      {missing}
      <LastTestFixes flow={props.flow} />
    </SetupStepBody>
  );
}

/**
 * A component of its own so that usePrivateTest isn't called while something is missing. The hook
 * comes before all the returns, which keeps the order of hooks the same on each render.
 */
function Running(props: ScreenProps) {
  const { flow } = props;
  const { relay } = flow;
  const test = usePrivateTest(relay);
  const { status, run, isOnline, isDone } = test;
  // An earlier wrong key is ignored as soon as a stream comes in.
  if (!isOnline && run?.wrongKey) return <WrongKey test={test} {...props} />;
  // A check is read only as long as its stream still comes in. A live stream that drops afterwards
  // goes back to the on air screen.
  const isRead = isOnline && isDone;
  // A check on a live stream passes this line while it runs and once it is read; otherwise being
  // on air ends the choice here.
  if (test.isOnAir && !isCheckRunning(run) && !isRead) return <OnAir test={test} />;
  if (!isOnline) {
    // A failure always leads to NoTest. Without one, a hold or a running check is enough to wait:
    // with neither, for example before the first run, NoTest says that it is getting ready.
    const isAwaited = !test.failure && (status?.testHold || isCheckRunning(run));
    const Part = isAwaited ? Waiting : NoTest;
    return <Part test={test} {...props} />;
  }
  // A stream comes in from here on. The mark on the picture appears only when the run reports that
  // it is checking, which can be later than the title.
  if (!isDone) {
    return (
      <SetupStepBody
        lead={<StepBadge>{tagOf(test).text}</StepBadge>}
        title={t('Got it. Checking your settings')}
        sub={t('About 10 seconds. Keep streaming meanwhile.')}
        panel={
          <Picture test={test}>
            {run?.state === 'checking' && (
              <span className="guide-checking">
                <LogoMark size={14} />
                {t('Checking…')}
              </span>
            )}
          </Picture>
        }
      />
    );
  }
  // A run can be over without a result, so the state is tested too. What follows can count on a
  // finished run that isn't null.
  if (run?.state !== 'done') {
    return (
      <SetupStepBody
        lead={<StepBadge tone="neutral">{tagOf(test).text}</StepBadge>}
        title={t('Your stream is coming in')}
        sub={run?.error || t("The check didn't work.")}
        panel={<Picture test={test} />}
      >
        <button type="button" className="ui-btn-secondary" disabled={test.isStarting} onClick={test.again}>
          {t('Check again')}
        </button>
        <FeedNotice status={status} />
      </SetupStepBody>
    );
  }
  // Empty for anything but OBS and for a status that isn't there. The same list goes to canFixAll
  // for the words and to FixInObsList for the panel, so both judge by the same fixes.
  const can = (flow.kind === 'obs' && status?.obsFix.can) || [];
  return (
    <SetupStepBody
      top
      panelStart
      {...resultWords(test, fixCount(run), canFixAll(run, can))}
      panel={
        <FixInObsList
          relay={relay}
          run={run}
          can={can}
          again={{ isBusy: test.isStarting, onClick: test.again }}
        />
      }
    >
      <Picture test={test} />
      <FeedNotice status={status} />
      <Extras flow={flow} />
    </SetupStepBody>
  );
}
