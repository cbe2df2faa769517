/*
 * Walks the streamer through the setup one screen at a time, from choosing platforms to being
 * live. useFlow gathers the facts, routeOf turns them into an ordered list of screens, and
 * useScreens keeps an index into that list and hands out the ways to move. Guide then looks up the
 * component for the current screen in BODIES and puts the head, stepper and footer around it. The
 * route is worked out again on each render, so the index is always cut to what the route holds
 * now.
 */
import './plugin/plugin.css';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { ViewSwap } from '../../../components/motion/index.ts';
import { BoldText } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { windowMemory } from '../../../services/stored.ts';
import { useLatest } from '../../../services/useLatest.ts';
import type { RelayState } from '../state/useRelay.ts';
import { AppFormScreen, AppKeyScreen } from './apps/AppScreens.tsx';
import {
  type Crumb,
  focusGuide,
  SetupFooter,
  SetupFrame,
  SetupStepper,
  type StepNumber,
} from './frame/index.ts';
import { GuideHead } from './GuideHead.tsx';
import { LiveScreen } from './LiveScreen.tsx';
import { OpenObsScreen, PasteScreen } from './obs/CustomServer.tsx';
import { PlatformsBody } from './PlatformsBody.tsx';
import { ObsHereScreen, ObsModeScreen } from './pc/ObsHereScreens.tsx';
import { OtherPcScreen } from './pc/OtherPcScreen.tsx';
import { PhoneAppScreen, PhoneStreamScreen } from './phone/PhoneScreens.tsx';
import { PluginHelpLinks, PluginInstallStep, PluginSignInStep } from './plugin/PluginSteps.tsx';
import { SourceScreen } from './SourceScreen.tsx';
import { onwardFrom, progressOf, reach, routeOf, type Screen, stepOf } from './screens.ts';
import { firstOpenStep, stepTable } from './steps.ts';
import { TestScreen } from './test/index.ts';
import { type Flow, useFlow } from './useFlow.ts';
import { useSkippedCheck } from './useSkippedCheck.ts';

/** A double click moves one screen. */
const AGAIN_MS = 450;

interface BodyProps {
  flow: Flow;
  goTo: (screen: Screen) => void;
  onAdd: (platform: string) => void;
  isSkipped: boolean;
}

/**
 * The Record type makes the compiler ask for a component whenever a Screen is added. The keys also
 * serve firstScreen as the list of valid names when it reads back a remembered screen.
 */
const BODIES: Record<Screen, (props: BodyProps) => ReactNode> = {
  platforms: PlatformsBody,
  source: SourceScreen,
  install: PluginInstallStep,
  signin: PluginSignInStep,
  open: OpenObsScreen,
  paste: PasteScreen,
  mode: ObsModeScreen,
  obs: ObsHereScreen,
  otherPc: OtherPcScreen,
  form: AppFormScreen,
  key: AppKeyScreen,
  phoneApp: PhoneAppScreen,
  phoneStream: PhoneStreamScreen,
  test: TestScreen,
  live: LiveScreen,
};

/** What is still to do when the guide opens, and not what is left while the streamer reads it. */
function firstScreen({ status }: Flow, kept: string | null): Screen {
  const step = status ? firstOpenStep(status) : 1;
  // The remembered value is just a string, so it counts only if it matches a key of BODIES; null
  // or an unknown name gives undefined.
  const wasHere = Object.keys(BODIES).find(id => id === kept) as Screen | undefined;
  // The remembered screen is used only within step 2. If "paste" was kept and belongs to step 2,
  // the guide reopens there; a kept "platforms" leads to "source" instead.
  if (step === 2) return wasHere && stepOf(wasHere) === 2 ? wasHere : 'source';
  return step === 1 ? 'platforms' : 'live';
}

/** Which screen is shown. The route may change under it: the place in it stays. */
function useScreens(flow: Flow, open: Screen | undefined) {
  const place = `sendaro.guide.screen.${flow.relay.where}`;
  const route = routeOf(flow);
  // Runs once, on the first render: later changes of the status must not pull the streamer to
  // another screen. An explicit open wins over the remembered place.
  const [index, setIndex] = useState(() => {
    const wanted = open ?? firstScreen(flow, windowMemory.recall(place));
    return route.indexOf(stepOf(wanted) === 2 ? reach(wanted, flow) : wanted);
  });
  const movedAt = useRef(0);
  const deadEnd = route.indexOf('otherPc');
  // "otherPc" ends the way: while it is in the route, nothing behind it can be reached, even if
  // the route lists more.
  const last = deadEnd >= 0 ? deadEnd : route.length - 1;
  // The index itself is left alone when the route gets shorter. With index 4 and a route of three
  // screens, last is 2 and screen 2 is shown; if the route grows back, 4 counts again.
  const shown = Math.min(index, last);

  function show(next: number) {
    // Also catches the -1 of a lookup that found nothing, which then leads to the first screen.
    const at = Math.min(Math.max(next, 0), last);
    movedAt.current = Date.now();
    setIndex(at);
    windowMemory.keep(place, route[at]!);
    focusGuide();
  }
  // Moves that follow too soon are dropped: 300 ms after the last one nothing happens, at 450 ms
  // it goes through. movedAt starts at 0, so the first move passes. toStep calls show directly and
  // isn't held back.
  const move = (next: number) => Date.now() - movedAt.current >= AGAIN_MS && show(next);
  return {
    screen: route[shown]!,
    back: shown > 0 ? () => move(shown - 1) : undefined,
    // Counts from the shown screen and not from index, which may lie beyond the end of a shortened
    // route.
    next: () => move(shown + 1),
    goTo: (screen: Screen) => move(route.indexOf(reach(screen, flow))),
    toStep: (step: StepNumber) => show(route.findIndex(id => stepOf(id) === step)),
  };
}

/** What leaving the test out means. */
function SkipHint({ flow: { kind, words } }: { flow: Flow }) {
  if (kind === 'phone') return t('Skip it, and starting the stream in your app goes live on your platforms.');
  return (
    <BoldText>
      {t('Skip it, and pressing {start} in {who} goes live on your platforms.', {
        start: `**${words.start}**`,
        who: words.who,
      })}
    </BoldText>
  );
}

interface GuideProps {
  relay: RelayState;
  onAdd: (platform: string) => void;
  onClose?: () => void;
  /** Back to the overview, for whoever came from there. */
  crumb?: Crumb;
  /** Where to begin; otherwise with what is still to do. */
  open?: Screen;
}

/** From no platform to a first stream, whatever it comes from and wherever it is sent from. */
export function Guide({ relay, onAdd, onClose, crumb, open }: GuideProps) {
  const flow = useFlow(relay, open === 'install');
  const { status, kind, isConnected, installState, signInState, outcome } = flow;
  const { screen, back, next, goTo, toStep } = useScreens(flow, open);
  const { isSkipped, skip } = useSkippedCheck(flow);
  const step = stepOf(screen);
  const onward = onwardFrom(screen, flow);
  const Body = BODIES[screen];

  // The plugin was found while the streamer waited for that.
  const [lastInstall, setLastInstall] = useState(installState);
  const onFound = useLatest(next);
  // Moves on only at the change from "missing" to "ok" while the install screen is open. A plugin
  // that was there from the start doesn't skip the screen. Storing the new state first makes the
  // next run return early, so one find gives one move.
  useEffect(() => {
    if (lastInstall === installState) return;
    setLastInstall(installState);
    if (screen === 'install' && lastInstall === 'missing' && installState === 'ok') onFound.current();
  }, [screen, lastInstall, installState]);

  function goOn() {
    if (onward?.skipsTest) skip();
    // The live screen is the end, so its button closes the guide. The footer draws it there only
    // if there is an onClose.
    if (screen === 'live') onClose?.();
    else next();
  }
  const needsHelp =
    screen === 'install' ? installState !== 'ok' : screen === 'signin' && signInState !== 'signed-in';
  // Help with the plugin comes first, then what skipping the test means, then the reason why the
  // button is disabled.
  const hint = needsHelp ? (
    <PluginHelpLinks flow={flow} />
  ) : onward?.skipsTest ? (
    <SkipHint flow={flow} />
  ) : (
    onward?.why && t(onward.why)
  );
  // The view key holds the kind as well as the screen, so a change of source swaps the view even
  // when the screen keeps its name.
  return (
    <SetupFrame
      head={
        <GuideHead
          flow={flow}
          step={step}
          crumb={crumb}
          onClose={onClose}
          onApp={step > 1 && screen !== 'source' ? () => goTo('source') : undefined}
        />
      }
      stepper={
        <SetupStepper
          steps={stepTable(status)}
          step={step}
          done={{ 1: flow.places.length > 0, 2: isConnected, 3: flow.isLive }}
          warn={{
            2:
              isSkipped ||
              (screen === 'signin' && signInState === 'other') ||
              (screen === 'test' && outcome === 'fixes'),
          }}
          {...progressOf(screen, flow)}
          setStep={toStep}
        />
      }
      footer={
        <SetupFooter onBack={back} hint={hint}>
          {onward && (screen !== 'live' || onClose) && (
            <button type="button" className={onward.look} disabled={Boolean(onward.why)} onClick={goOn}>
              {t(onward.text)}
            </button>
          )}
        </SetupFooter>
      }
    >
      <ViewSwap className="guide-view" viewKey={`${screen} ${kind}`}>
        <Body flow={flow} goTo={goTo} onAdd={onAdd} isSkipped={isSkipped} />
      </ViewSwap>
    </SetupFrame>
  );
}
