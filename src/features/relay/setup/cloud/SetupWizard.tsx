/*
 * Walks a streamer through three steps, from picking platforms to going live, one screen at a
 * time. useFlow turns the relay's status into the kind of source and the way into OBS; routeOf
 * turns those two into an ordered list of screens, and useScreens keeps the place in it. The
 * screen shown then decides the body, the footer's button and the stepper's progress. The step
 * number belongs to the parent: a move reports it through setStep, and a step changed from outside
 * moves the screen in turn.
 */
import './cloud.css';
import { useEffect, useRef, useState } from 'react';
import { StatusPill } from '../../../../components/controls/index.ts';
import { ViewSwap } from '../../../../components/motion/index.ts';
import { BoldText, SiteLink } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import { useLatest } from '../../../../services/useLatest.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { AppStreamingPage } from '../apps/AppStreamingPage.tsx';
import {
  type Crumb,
  focusGuide,
  SetupFooter,
  SetupFrame,
  SetupStepBody,
  SetupStepper,
  type StepNumber,
} from '../frame/index.ts';
import { GuideHead } from '../GuideHead.tsx';
import { OpenObsSettings, PasteIntoObs } from '../obs/CustomServer.tsx';
import { ObsQualityTips } from '../obs/quality.tsx';
import { PlatformsBody } from '../PlatformsBody.tsx';
import { PhoneStreamingPage } from '../phone/PhoneStreamingPage.tsx';
import { SetupDialog } from '../pieces/index.ts';
import { doneSteps, stepTable } from '../steps.ts';
import { obsCheckOutcome, PrivateTestStep } from '../test/index.ts';
import type { Part } from '../useParts.ts';
import { useSkippedCheck } from '../useSkippedCheck.ts';
import { type FooterText, firstOf, footerOf, progressOf, routeOf, type Screen, stepOf } from './cloudFlow.ts';
import { GoLiveStep } from './GoLiveStep.tsx';
import {
  PluginHelpLinks,
  PluginInstallStep,
  PluginSignInStep,
  UsePluginNotice,
  VerticalPluginOffer,
} from './PluginSteps.tsx';
import { PhoneHandOffNotice, SourcePicker } from './SourcePicker.tsx';
import { TwitchQualityChoice } from './TwitchQualityChoice.tsx';
import { type Flow, useFlow } from './useFlow.ts';

/** A double click moves one screen. */
const AGAIN_MS = 450;

interface SetupWizardProps {
  relay: RelayState;
  step: StepNumber;
  setStep: (step: StepNumber) => void;
  onAdd: (platform: string) => void;
  /** Opens the choice of where the stream is sent from. */
  onSentFrom: () => void;
  onClose?: () => void;
  /** The screen to begin with, where there is one by that name. */
  open?: Screen;
  crumb?: Crumb;
}

/**
 * Functions, so that each text is looked up when the footer is drawn and not once when the module
 * loads.
 */
const FOOTER_TEXTS: Record<FooterText, () => string> = {
  next: () => t('Next'),
  privately: () => t('Not ready? Test privately first'),
  skipPlugin: () => t('Skip for now'),
  installed: () => t("I've installed it"),
  test: () => t('Next: test it'),
  anyway: () => t('Next anyway'),
  goLive: () => t('Next: go live'),
  skipTest: () => t('Skip the test for now'),
};

/**
 * The choice of Twitch quality needs the plugin way and a Twitch place; a place that is switched
 * off still counts, as enabled isn't looked at here.
 */
function TestExtras({ flow }: { flow: Flow }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      {flow.how === 'plugin' && flow.places.some(({ platform }) => platform === 'twitch') && (
        <TwitchQualityChoice relay={flow.relay} />
      )}
      <VerticalPluginOffer flow={flow} />
      <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => setOpen(true)}>
        {t('Recommended quality settings')}
      </button>
      <SetupDialog open={isOpen} onClose={() => setOpen(false)} title={t('Recommended OBS quality settings')}>
        <ObsQualityTips isCloud speed={<SiteLink to="/dashboard/speed">{t('Speed test')}</SiteLink>} />
      </SetupDialog>
    </>
  );
}

const withoutPlugin = ({ isPluginOffered }: Flow) =>
  isPluginOffered && (
    <StatusPill size="lg" dot={false}>
      {t('Without the plugin')}
    </StatusPill>
  );

/** Which screen is shown. The route may change under it: the place in it stays. */
function useScreens({ step, setStep, open }: SetupWizardProps, route: readonly Screen[]) {
  // Worked out once, on mounting. A screen asked for that isn't on this route, such as 'install'
  // on the phone route, falls back to the first screen of the step.
  const [index, setIndex] = useState(() =>
    open && route.includes(open) ? route.indexOf(open) : firstOf(route, step),
  );
  const movedAt = useRef(0);
  // The route can shrink while index stays: with index 4 on a six-screen OBS route, a change to
  // the four-screen phone route shows screen 3, 'live', and not undefined.
  const shown = Math.min(index, route.length - 1);
  const screen = route[shown]!;

  // Takes an index that is already within the route. The time is noted here, so a jump from the
  // stepper also holds back a move that follows at once.
  function show(next: number) {
    movedAt.current = Date.now();
    setIndex(next);
    setStep(stepOf(route[next]!));
    focusGuide();
  }
  // Somebody else chose another step.
  const [last, setLast] = useState(step);
  // React renders again at once when state is set during render; storing the step in last is what
  // ends that loop. After a move from in here the screen already belongs to the new step, so the
  // index stays. Otherwise, step 3 arriving while 'paste' is shown sets the index to 5, 'live'.
  if (last !== step) {
    setLast(step);
    if (stepOf(screen) !== step) setIndex(firstOf(route, step));
  }
  return {
    shown,
    screen,
    move(next: number) {
      if (Date.now() - movedAt.current < AGAIN_MS) return;
      show(Math.min(Math.max(next, 0), route.length - 1));
    },
    toStep: (next: StepNumber) => show(firstOf(route, next)),
  };
}

/** From no platform to a first stream, through Sendaro Cloud. */
export function SetupWizard(props: SetupWizardProps) {
  const { relay, onAdd, onSentFrom, onClose, crumb } = props;
  const flow = useFlow(relay);
  const { status, kind, how, isConnected, installState, signInState, places } = flow;
  const route = routeOf(kind, how);
  const { shown, screen, move, toStep } = useScreens(props, route);
  const step = stepOf(screen);
  // Reported by the phone and app pages through onPart. It counts on the connect screen alone,
  // where part 2 gives 3 of 4.
  const [connectPart, setConnectPart] = useState<Part>(1);
  const { isSkipped, skip } = useSkippedCheck(isConnected, true);
  const outcome = obsCheckOutcome(status?.obsCheck);
  const steps = stepTable(status);
  // Does nothing for a screen that this route lacks, such as 'paste' while how is 'plugin'.
  const goTo = (next: Screen) => route.includes(next) && move(route.indexOf(next));
  const back = () => move(shown - 1);

  // The plugin was found while the streamer waited for that.
  const [lastInstall, setLastInstall] = useState(installState);
  // The effect below calls this through the ref, so it can use the present index without running
  // again for each render.
  const onward = useLatest(() => move(shown + 1));
  useEffect(() => {
    // Moves on just for a change from 'missing' to 'ok' on the install screen. A first answer that
    // goes from '' to 'ok' doesn't count, nor does a plugin found on another screen; lastInstall
    // is still updated in those cases, so the change isn't acted on later.
    if (lastInstall === installState) return;
    setLastInstall(installState);
    if (screen === 'install' && lastInstall === 'missing' && installState === 'ok') onward.current();
  }, [screen, lastInstall, installState]);

  const connectPage = {
    ...{ relay, isConnected, onPart: setConnectPart, onBack: back },
    onNext(options?: { skipped: boolean }) {
      if (options?.skipped) skip();
      move(shown + 1);
    },
  };
  // Functions, so that each render builds the shown screen alone. The Record type makes a newly
  // added Screen fail to compile until it has an entry.
  const screens: Record<Screen, () => React.ReactNode> = {
    platforms: () => <PlatformsBody relay={relay} onAdd={onAdd} />,
    source: () => (
      <SetupStepBody
        panelStart
        top={kind === 'app'}
        title={t('What do you stream with?')}
        sub={t('Pick the app on your computer, or your phone.')}
        panel={<SourcePicker flow={flow} />}
      >
        <p className="sd-hint">{t('Not sure? Most streamers use OBS Studio. You can change this later.')}</p>
      </SetupStepBody>
    ),
    install: () => <PluginInstallStep flow={flow} />,
    signin: () => <PluginSignInStep flow={flow} />,
    open: () => (
      <SetupStepBody
        wide
        top
        lead={withoutPlugin(flow)}
        title={t("Open OBS's stream settings")}
        sub={t('Two clicks in OBS.')}
      >
        <OpenObsSettings relay={relay} />
        <UsePluginNotice flow={flow} />
      </SetupStepBody>
    ),
    paste: () => (
      <SetupStepBody
        wide
        top
        lead={withoutPlugin(flow)}
        title={t('Paste the server and key')}
        sub={t('Copy two lines from here into OBS.')}
      >
        <PasteIntoObs relay={relay} />
      </SetupStepBody>
    ),
    test: () => (
      <PrivateTestStep
        relay={relay}
        how={how}
        goTo={goTo}
        extra={isConnected && <TestExtras flow={flow} />}
      />
    ),
    // The key starts the app page afresh when another app is picked, so state kept for one app
    // isn't carried to the next.
    connect: () =>
      kind === 'phone' ? (
        <PhoneStreamingPage {...connectPage} />
      ) : (
        <AppStreamingPage key={flow.app.id} {...connectPage} />
      ),
    // Each target of onFix is on the matching route: 'connect' for a phone or another app,
    // 'signin' with the plugin, 'paste' without it. A name from another route would make goTo do
    // nothing.
    live: () => (
      <GoLiveStep
        flow={flow}
        onBack={back}
        onFix={() => goTo(kind !== 'obs' ? 'connect' : how === 'plugin' ? 'signin' : 'paste')}
        onClose={onClose}
      />
    ),
  };

  const footer = footerOf(screen, { places, installState, signInState, isConnected, outcome });
  function next() {
    if (footer?.text === 'skipTest') skip();
    move(shown + 1);
  }
  const hasHelp =
    screen === 'install' ? installState !== 'ok' : screen === 'signin' && signInState !== 'signed-in';
  const hint = hasHelp ? (
    <PluginHelpLinks flow={flow} />
  ) : (
    footer?.text === 'skipTest' && (
      <BoldText>{t('Skip it, and pressing Start Streaming in OBS goes live on your platforms.')}</BoldText>
    )
  );

  // Step 2 is marked as unfinished while the check is skipped, and also on the sign-in screen for
  // another account or on the test screen after a check with fixes. The view's key joins screen
  // and kind, so that a change of source within 'connect' counts as a new view too.
  return (
    <SetupFrame
      head={
        <GuideHead
          {...{ status, step, crumb, onClose, onSentFrom }}
          onApp={shown > 0 && screen !== 'source' ? () => goTo('source') : undefined}
          sentFrom="Sendaro Cloud"
        />
      }
      stepper={
        <SetupStepper
          steps={steps}
          step={step}
          done={doneSteps(status, isConnected)}
          warn={{
            2:
              isSkipped ||
              (screen === 'signin' && signInState === 'other') ||
              (screen === 'test' && outcome === 'fixes'),
          }}
          {...progressOf(route, screen, connectPart)}
          setStep={toStep}
        />
      }
      footer={
        footer && (
          <SetupFooter onBack={shown > 0 ? back : undefined} hint={hint}>
            <button type="button" className={footer.look} onClick={next}>
              {FOOTER_TEXTS[footer.text]()}
            </button>
          </SetupFooter>
        )
      }
    >
      {step === 2 && screen !== 'source' && <PhoneHandOffNotice flow={flow} />}
      <ViewSwap className="guide-view" viewKey={`${screen} ${kind}`}>
        {screens[screen]()}
      </ViewSwap>
    </SetupFrame>
  );
}
