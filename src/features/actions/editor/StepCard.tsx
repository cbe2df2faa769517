/*
 * Draws one step as a card that opens onto its fields, its switches and the choice of where to go
 * next. StepCard keeps whether it is open and leaves the frame to PartCard. Fields takes the
 * parameters of the step's type and drops those that don't count at the moment, and Jumps adds
 * selects for the types that can branch. An edit passes up a copy of the whole step with one key
 * changed, so the values of hidden fields stay stored.
 */
import { useState } from 'react';
import type { ActionStep } from '#shared/settings/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import { engineFor } from '#shared/speechCatalog.ts';
import { Notice, SavedKeyHint, TogglePill } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { type JumpTarget, stepLabel, stepType } from '../sentences.ts';
import { SILENT_STEP } from '../starters.ts';
import { fieldOf, JUMP_FIELDS } from './fields.ts';
import { JumpSelect } from './JumpSelect.tsx';
import { useStepObstacle } from './obstacles.ts';
import { type CardPlace, PartCard } from './PartCard.tsx';
import { RandomBranches } from './RandomBranches.tsx';
import { OF_VIEWER, StepField } from './StepField.tsx';
import { stepBrief } from './stepBrief.ts';
import { groupColor } from './stepGroups.ts';

interface StepProps {
  step: ActionStep;
  targets: readonly JumpTarget[];
  onChange: (step: ActionStep) => void;
}

/** Where the action goes on after this step, if it has a say in that. */
function Jumps({ step, targets, onChange }: StepProps) {
  // Ties a JumpSelect to one key of the step: jump('targetId') reads step.targetId and writes the
  // picked id back there.
  const jump = (field: string) => ({
    targets,
    value: toText(step[field]),
    onChange: (id: string) => onChange({ ...step, [field]: id }),
  });
  switch (step.type) {
    case 'if':
      return (
        <div className="step-fields">
          <JumpSelect {...jump('thenJumpToId')} label={t('If so')} none={t('The next step')} allowEnd />
          <JumpSelect {...jump('elseJumpToId')} label={t('If not')} none={t('The next step')} allowEnd />
        </div>
      );
    case 'goto':
      return <JumpSelect {...jump('targetId')} label={t('Go to')} none={t('The next step')} allowEnd />;
    // The end of the action isn't offered, as the repeated part has to stop at a later step. With
    // the loop as step 2 and step 5 picked, steps 3 and 4 lie between and are repeated. The notice
    // stays until the stored id is among the targets.
    case 'loop_n':
      return (
        <>
          <JumpSelect
            {...jump('untilId')}
            label={t('Repeat the steps before')}
            hint={t('Everything between this step and the one you pick here is repeated.')}
            none={t('Nothing yet')}
          />
          {!targets.some(({ id }) => id === step.untilId) && (
            <Notice role="note">
              {t('Pick where the repeated steps end. To repeat the last ones too, add a Comment after them.')}
            </Notice>
          )}
        </>
      );
    case 'random_branch':
      return (
        <RandomBranches
          step={step}
          targets={targets}
          onChange={branches => onChange({ ...step, branches })}
        />
      );
    default:
      return null;
  }
}

/** It can be moved and deleted here, and is edited where it was made. */
const Locked = () => (
  <Notice role="note">
    {t('This step is kept on the PC where you made it, and runs there only. Edit it on that PC.')}
  </Notice>
);

function Fields({ step, targets, onChange }: StepProps) {
  // Depends on the live settings as well as on the step, so a change of settings can show or hide
  // the voice field without an edit here.
  const speaker = useLive('settings', settings => engineFor(toText(step.engine), settings));
  // True for a field that another choice makes pointless: left when the condition asks about the
  // viewer, body when the method is GET or not set, voice with two of the engines. The method is
  // compared in capitals, so "get" hides the body, too.
  const isUnread = (key: string) =>
    (key === 'left' && OF_VIEWER.has(step.op)) ||
    (key === 'body' && ['', 'GET'].includes(toText(step.method).toUpperCase())) ||
    (key === 'voice' && (speaker === 'native' || speaker === 'talkmodachi'));
  // An unknown type has no parameters and shows no fields. Jump fields are left out because Jumps
  // draws them with its own selects.
  const params = (stepType(step.type)?.params ?? []).filter(
    ({ key }) => !JUMP_FIELDS.has(key) && !isUnread(key),
  );
  const fields = params.filter(({ type }) => type !== 'bool');
  // A switch is on if its value as text is "true" or "1". The default counts only where nothing is
  // stored, so a stored false wins over a default of true.
  const switches = params.filter(({ type }) => type === 'bool');
  return (
    <>
      {step.type === 'play_sound' && <Notice role="note">{t(SILENT_STEP)}</Notice>}
      {fields.length > 0 && (
        <div className="step-fields">
          {fields.map(param => (
            <StepField
              key={param.key}
              step={step}
              param={param}
              onChange={value => onChange({ ...step, [param.key]: value })}
            />
          ))}
        </div>
      )}
      <SavedKeyHint texts={fields.map(({ key }) => toText(step[key]))} />
      {switches.length > 0 && (
        <div className="step-switches">
          {switches.map(param => (
            <TogglePill
              key={param.key}
              label={t(fieldOf(step.type, param).label)}
              checked={['true', '1'].includes(toText(step[param.key] ?? param.default))}
              onChange={on => onChange({ ...step, [param.key]: on })}
            />
          ))}
        </div>
      )}
      <Jumps step={step} targets={targets} onChange={onChange} />
    </>
  );
}

interface StepCardProps extends StepProps, CardPlace {
  /**
   * Counted from 1, so it changes when steps are moved.
   */
  number: number;
  indent: number;
}

/** One step of an action. */
export function StepCard({ step, targets, onChange, number, indent, ...place }: StepCardProps) {
  // isNew counts on mounting only: a card just added starts open and stays as it is when another
  // one is added. The list keys cards by step id, so a moved card keeps its state.
  const [isOpen, setOpen] = useState(place.isNew);
  const brief = stepBrief(step);
  // Hooks must run on every render, so this is called for a locked step as well, and its result is
  // then dropped.
  const obstacle = useStepObstacle(step);
  return (
    <PartCard
      {...place}
      obstacle={step.pcOnly ? null : obstacle}
      label={stepLabel(step.type)}
      color={groupColor(stepType(step.type)?.group)}
      number={number}
      indent={indent}
      isOpen={isOpen}
      onToggle={() => setOpen(!isOpen)}
      words={{
        up: t('Move event up'),
        down: t('Move event down'),
        open: t('Expand event options'),
        close: t('Collapse event options'),
        delete: t('Delete event'),
        confirm: t('Click again to delete this event'),
      }}
      brief={brief && <span translate="no">{brief}</span>}
    >
      {step.pcOnly ? <Locked /> : <Fields step={step} targets={targets} onChange={onChange} />}
    </PartCard>
  );
}
