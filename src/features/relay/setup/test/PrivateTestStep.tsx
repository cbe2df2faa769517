/*
 * Draws the private test step of the setup guide. PrivateTestStep calls usePrivateTest once and
 * hands the resulting test object to whichever screen fits the moment: wrong key, on air, waiting,
 * checking, a check that failed, or the result. Those cases are tried in that order, and each
 * later one relies on the earlier ones being ruled out. The screens keep no copy of the test;
 * apart from whether the help is folded open, they draw what the hook reports and call test.again
 * or goTo.
 */
import './test.css';
import { ChevronDown, CircleAlert } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { clockTime } from '#shared/clockTime.ts';
import { capitalize } from '#shared/streamApps/index.ts';
import { Collapse, LogoMark } from '../../../../components/motion/index.ts';
import { BoldText } from '../../../../components/widgets/index.ts';
import { t, tp } from '../../../../i18n/index.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { testAudience } from '../../wording/audience.ts';
import { NumberedSteps, SetupStatusLine, SetupStepBody, StepBadge, VideoTile } from '../frame/index.ts';
import { checkWording, fixCount, ingestWording, isCheckRunning } from './checkWording.ts';
import { FeedNotice, isSilent } from './FeedNotice.tsx';
import { FixInObsList, LastTestFixes } from './Fixes.tsx';
import { type GoTo, NothingShowingHelp, type ObsRoad } from './NothingShowingHelp.tsx';
import { usePrivateTest } from './usePrivateTest.ts';

/** How long the relay waits in one test, as the streamer is told. */
const TEST_MIN = 5;

/**
 * Taken from the hook itself, so a change to what it returns shows up as type errors in these
 * screens.
 */
type Test = ReturnType<typeof usePrivateTest>;
interface StepProps {
  relay: RelayState;
  how: ObsRoad;
  goTo: GoTo;
  /**
   * Drawn under the waiting steps and under the result; the other screens leave it out.
   */
  extra?: ReactNode;
}

/** Opens by itself for whoever waits too long. */
function Help({ test, how, goTo }: { test: Test } & Pick<StepProps, 'how' | 'goTo'>) {
  const [isOpen, setOpen] = useState(test.isStuck);
  // Runs only when isStuck changes, so a streamer who folds the help by hand isn't overruled by
  // the next redraw. When isStuck turns false again, the help closes too.
  useEffect(() => setOpen(test.isStuck), [test.isStuck]);
  return (
    <div className="guide-fold">
      <button type="button" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        {t('Nothing showing up?')}
        <ChevronDown className="sd-chevron" size={15} aria-hidden="true" />
      </button>
      <Collapse show={isOpen}>
        <NothingShowingHelp status={test.status} how={how} goTo={goTo} />
      </Collapse>
    </div>
  );
}

/**
 * Being on air wins over the audience name, so a stream that viewers get is tagged as live even
 * while a check reads it.
 */
const tagOf = ({ status, isOnAir }: Test) => ({
  text: isOnAir ? t('Live') : testAudience(status).name,
  isLive: isOnAir,
});

/**
 * For screens where a stream comes in: the tile gets the real status. The waiting and wrong key
 * screens pass null to VideoTile instead and put their own content in it.
 */
const Picture = ({ test, children }: { test: Test; children?: ReactNode }) => (
  <VideoTile status={test.status} tag={tagOf(test)}>
    {children}
  </VideoTile>
);

function WrongKey({ test, how, goTo }: { test: Test } & StepProps) {
  const { kind, app } = ingestWording(test.status ?? {});
  // Both tests are needed: how only tells how OBS is set up, so it says nothing about a phone or
  // another app.
  const isPlugin = kind === 'obs' && how === 'plugin';
  const bold = (name: string) => `**${name}**`;
  // Three ways out. Another app or a phone takes its sentence from checkWording, OBS with the
  // plugin signs out and in again, and OBS with a pasted key copies that key once more.
  const text =
    kind !== 'obs'
      ? checkWording(test.status ?? {}).wrongKey
      : isPlugin
        ? t(
            'Open the {dock} dock, press {out}, then {in} with this same account. Then press {start} again.',
            {
              dock: bold('Docks → Sendaro'),
              out: bold('Sign out'),
              in: bold('Sign in with your browser'),
              start: bold('Start Streaming'),
            },
          )
        : t('Copy the stream key again, paste it into OBS, then press Start Streaming again.');
  // The plugin road shows a logo where the others get a button, since signing in again happens in
  // the dock and there is nothing to copy here.
  return (
    <SetupStepBody
      lead={<StepBadge tone="danger">{t('Wrong key')}</StepBadge>}
      title={t('{who} reached us with the wrong key', { who: capitalize(app) })}
      sub={<BoldText>{text}</BoldText>}
      panel={
        <VideoTile status={null}>
          {isPlugin ? (
            <LogoMark size={40} />
          ) : (
            <button type="button" className="ui-btn" onClick={() => goTo('paste')}>
              {kind === 'phone' ? t('Add the stream again') : t('Copy the server and key again')}
            </button>
          )}
        </VideoTile>
      }
    >
      <Help test={test} how={how} goTo={goTo} />
    </SetupStepBody>
  );
}

function waitingLine({ failure, expiries, run, waited }: Test) {
  if (failure) return failure;
  // Each wait that ran out adds another TEST_MIN, so two of them read as 5 × 2 = 10 minutes.
  if (expiries > 0) {
    return t('Still nothing after {minutes} minutes. The help on the left has the usual causes.', {
      minutes: TEST_MIN * expiries,
    });
  }
  // waited counts seconds and clockTime takes milliseconds: 75 becomes 75,000. Until a check runs
  // there is no time to count, so the line says it is getting ready.
  return isCheckRunning(run)
    ? t('Waiting {time} · This updates by itself', { time: clockTime(waited * 1000) })
    : t('Getting ready…');
}

/**
 * Stays on the page when the wait fails: the steps and the help remain, while the badge, the tile
 * and the line below it change, and a button to wait again appears.
 */
function Waiting({ test, how, goTo, extra }: { test: Test } & StepProps) {
  const { status, failure } = test;
  const { kind, who, start } = ingestWording(status ?? {});
  const audience = testAudience(status);
  // Only the button name is marked bold. The same values serve all the steps below, also those
  // that use just one of them.
  const press = { start: `**${start}**`, who };
  // All three lists are built and kind picks one, so a new kind needs its own entry here. One
  // shared closing step is added below, which makes three rows for each kind. The text is the key,
  // so the steps of one list must differ.
  const steps = {
    obs: [t('Open OBS on this computer.'), t('In OBS, press {start} (bottom right).', press)],
    phone: [t('Open your streaming app.'), t('Start streaming in your app.')],
    app: [t('Open {who}.', press), t('In {who}, press {start}.', press)],
  }[kind];
  return (
    <SetupStepBody
      top
      lead={
        failure ? (
          <StepBadge tone="danger">{t('Stopped waiting')}</StepBadge>
        ) : (
          <StepBadge>{audience.name}</StepBadge>
        )
      }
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
            {failure ? <CircleAlert size={34} aria-hidden="true" /> : <LogoMark size={44} />}
            <b>{failure ? t('Nothing arrived yet') : t('Your test shows up here')}</b>
          </VideoTile>
          {failure ? (
            <p className="relay-tone" data-tone="attention" role="alert">
              {failure}
            </p>
          ) : (
            <SetupStatusLine>{waitingLine(test)}</SetupStatusLine>
          )}
          {failure && (
            <button type="button" className="ui-btn" disabled={test.isStarting} onClick={test.again}>
              {t('Wait again')}
            </button>
          )}
        </>
      }
    >
      <NumberedSteps
        rows={[...steps, t('Your stream shows up in the box within a few seconds.')].map(text => (
          <BoldText key={text}>{text}</BoldText>
        ))}
      />
      <LastTestFixes status={status} />
      <Help test={test} how={how} goTo={goTo} />
      {extra}
    </SetupStepBody>
  );
}

/** A test would take the stream from its viewers. */
function OnAir({ test }: { test: Test }) {
  // Also drawn when the stream has dropped while the broadcast is still open. The button is then
  // left out, because no stream comes in that could be checked.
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
  // Settings to fix come before missing sound: a silent stream with two fixes gets the words about
  // the two fixes. canFix changes only the sentence below the title, from changing things by hand
  // to using the fix buttons.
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
  // Reached only with nothing to fix. Silence is read from the status and not from the finished
  // run, so these words can change while the result is on screen.
  return isSilent(test.status)
    ? {
        ...{ lead: <StepBadge tone="warning">{t('Check your sound')}</StepBadge>, sub },
        title: t('It works, but no sound is coming in'),
      }
    : {
        ...{ lead: <StepBadge tone="success">{t('Looks good')}</StepBadge>, sub },
        title: t('It works, and your settings look right'),
      };
}

/** Shows the streamer their own stream before anybody else sees it, and what to change first. */
export function PrivateTestStep(props: StepProps) {
  const { relay, extra } = props;
  // Must stay above the early returns below, as React needs the same hooks in the same order on
  // each render.
  const test = usePrivateTest(relay);
  const { status, run, isOnline, isDone } = test;
  // A wrong key counts only while no stream comes in. Once one arrives, an earlier refused attempt
  // no longer matters.
  if (!isOnline && run?.wrongKey) return <WrongKey test={test} {...props} />;
  // A finished check counts as read only while its stream still comes in. If a live stream drops
  // after its check, this turns false and the on air screen takes over from the result.
  const isRead = isOnline && isDone;
  // A live stream normally stops here. It passes while a check runs on it and once that check is
  // read, so the button on the on air screen can lead to the checking screen and then to the
  // result.
  if (test.isOnAir && !isCheckRunning(run) && !isRead) return <OnAir test={test} />;
  if (!isOnline) return <Waiting test={test} {...props} />;
  // From here on a stream comes in. The title shows at once, but the mark on the picture waits
  // until the run itself says it is checking.
  if (!isDone) {
    return (
      <SetupStepBody
        lead={<StepBadge>{testAudience(status).name}</StepBadge>}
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
  // isDone alone doesn't promise a result, so the state is tested as well. Past this block the run
  // exists and is finished, which fixCount and the fix list depend on. An empty error text falls
  // back to the general sentence.
  if (run?.state !== 'done') {
    return (
      <SetupStepBody
        lead={<StepBadge tone="neutral">{testAudience(status).name}</StepBadge>}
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
  const isFromObs = ingestWording(status ?? {}).kind === 'obs';
  // Fixing from here needs a stream from OBS and at least one entry in the list of possible fixes.
  // Without a status the count is 0, so the words ask for a change by hand.
  const canFix = isFromObs && (status?.obsFix.can.length ?? 0) > 0;
  return (
    <SetupStepBody
      top
      panelStart
      {...resultWords(test, fixCount(run), canFix)}
      panel={
        <FixInObsList
          relay={relay}
          run={run}
          note={t('Stop streaming in OBS and start again: the test checks the new settings by itself.')}
          again={{ isBusy: test.isStarting, onClick: test.again }}
        />
      }
    >
      <Picture test={test} />
      <FeedNotice status={status} />
      {extra}
    </SetupStepBody>
  );
}
