/*
 * Walks the streamer through three steps: adding platforms, connecting the streaming program and
 * going live from this PC. The parent owns the current step, while the part within step 2 is kept
 * here, as reported by the connect step, and feeds the stepper. The relay's status decides which
 * steps count as done and whether the OBS steps or those for another program appear. A skipped
 * check is carried from step 2 into the stepper's warning and the last step.
 */
import { useState } from 'react';
import { streamAppById } from '#shared/streamApps/index.ts';
import { ViewSwap } from '../../../../components/motion/index.ts';
import { t } from '../../../../i18n/index.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { isAppConnected } from '../connected.ts';
import { type Crumb, focusGuide, SetupFrame, SetupStepper, type StepNumber } from '../frame/index.ts';
import { GuideHead } from '../GuideHead.tsx';
import { doneSteps, stepTable } from '../steps.ts';
import type { Part } from '../useParts.ts';
import { useSkippedCheck } from '../useSkippedCheck.ts';
import { ObsConnectStep, OtherAppConnectStep } from './connect.tsx';
import { PC_GUIDE } from './frame.ts';
import { PcGoLiveStep } from './GoLiveStep.tsx';
import { PlatformsStep } from './PlatformsStep.tsx';

interface PcSetupGuideProps {
  relay: RelayState;
  step: StepNumber;
  setStep: (step: StepNumber) => void;
  onAdd: (platform: string) => void;
  /** Opens the choice of where the stream is sent from. */
  onSentFrom: () => void;
  onClose?: () => void;
  /** Back to the overview, for whoever came from there. */
  crumb?: Crumb;
  startPart?: Part | 0;
}

/** From no platform to a first stream, through the relay on this PC. */
export function PcSetupGuide(props: PcSetupGuideProps) {
  const { relay, step, setStep, onAdd, onSentFrom, onClose, crumb, startPart = 0 } = props;
  const { status } = relay;
  // A copy for the stepper of what the connect step reports through onPart. Outside step 2 the
  // stepper gets 0 instead, so an old value doesn't show.
  const [part, setPart] = useState<Part>(1);
  const isConnected = isAppConnected(status, false);
  const { isSkipped, skip } = useSkippedCheck(isConnected, false);
  const steps = stepTable(status);
  const app = streamAppById(status?.ingestApp);

  // Steps are changed through here, by the stepper as well as the buttons, so that the guide gets
  // the focus whenever its content is swapped.
  function go(next: StepNumber) {
    setStep(next);
    focusGuide(PC_GUIDE);
  }
  const connect = {
    ...{ relay, startPart, onPart: setPart },
    onBack: () => go(1),
    // A plain onNext() just moves on to step 3. With { skipped: true } the skip is recorded first,
    // which puts the warning on step 2.
    onNext(options?: { skipped: boolean }) {
      if (options?.skipped) skip();
      go(3);
    },
  };
  // The view's key joins step and program, so changing the program within step 2 also swaps the
  // view, although the step number stays the same.
  return (
    <SetupFrame
      id={PC_GUIDE}
      head={
        <GuideHead
          {...{ status, step, crumb, onClose, onSentFrom }}
          onApp={step > 1 ? () => go(2) : undefined}
          sentFrom={t('This PC')}
        />
      }
      stepper={
        <SetupStepper
          steps={steps}
          step={step}
          done={doneSteps(status, isConnected)}
          warn={{ 2: isSkipped }}
          part={step === 2 ? part : 0}
          total={step === 2 ? 3 : 0}
          setStep={go}
        />
      }
    >
      <ViewSwap className="guide-view" viewKey={`${step} ${app.id}`}>
        {step === 1 && (
          <PlatformsStep relay={relay} nextTitle={steps[1]!.title} onAdd={onAdd} onNext={() => go(2)} />
        )}
        {step === 2 &&
          (app.id === 'obs' ? (
            <ObsConnectStep {...connect} />
          ) : (
            <OtherAppConnectStep {...connect} app={app} />
          ))}
        {step === 3 && (
          <PcGoLiveStep relay={relay} skipped={isSkipped} onBack={() => go(2)} onFix={() => go(2)} />
        )}
      </ViewSwap>
    </SetupFrame>
  );
}
