/*
 * Draws the editor for the steps that repeat offenders go through, with the ladder's switch and
 * forgiveness time around them. The values come from the bot settings through useBot, and the
 * boxes hold no state of their own. A box reports a whole step, the ladder puts it at that box's
 * index, and patchIn writes the resulting escalation object. Each write starts from the newest
 * settings, not the rendered ones, so quick edits don't undo one another.
 */
import { escalationSteps } from '#shared/settings/sendaroBot/autoMod.ts';
import { CollapsibleCard, MutedText, SelectMenu, tellIfFull } from '../../../components/controls/index.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { optionsOf, STEPS } from '../parts/choices.ts';
import { RemoveButton } from '../parts/EntryCard.tsx';
import { ReplyInput } from '../parts/ReplyInput.tsx';
import { BotRow, NumberRow } from '../parts/rows.tsx';
import { WARNING_TOKENS } from '../parts/tokens.ts';
import { useBot } from '../useBot.ts';
import type { AutoMod } from './filters.ts';

type Ladder = AutoMod['escalation'];
type Step = Ladder['steps'][number];

/**
 * Adding two steps puts this same object in the list twice. That works because StepBox spreads a
 * step into a new one and never writes to it.
 */
const NEW_STEP: Step = { action: 'timeout', timeoutSec: 600, message: '@{user}: {rule}.' };

/**
 * number counts from 1 while the callbacks are bound to the array index, so box 3 edits steps[2].
 * onChange expects the complete step, not just the changed field.
 */
interface StepBoxProps {
  step: Step;
  number: number;
  onChange: (step: Step) => void;
  onRemove: () => void;
}

/**
 * data-step stops at 4, so a sixth box is headed #6 but carries 4. Another action hides the
 * seconds but keeps them in the step, so going back to timeout shows the old figure. A missing or
 * zero figure shows as 600.
 */
const StepBox = ({ step, number, onChange, onRemove }: StepBoxProps) => (
  <li className="bot-step" data-step={Math.min(number, 4)}>
    <header>
      <span className="sd-dot" />
      <h3>{t('Offense #{n}', { n: number })}</h3>
      <RemoveButton title={t('Remove offense step')} onRemove={onRemove} />
    </header>
    <BotRow label={t('Action')}>
      <SelectMenu
        size="md"
        value={step.action}
        options={optionsOf(STEPS)}
        onChange={action => onChange({ ...step, action })}
      />
    </BotRow>
    {step.action === 'timeout' && (
      <NumberRow
        label={t('Timeout (seconds)')}
        min={1}
        max={86_400}
        step={30}
        // A step that had another action before holds none.
        value={step.timeoutSec || 600}
        onChange={timeoutSec => onChange({ ...step, timeoutSec })}
      />
    )}
    <BotRow
      wide
      label={t('Message')}
      hint={t('Posted to chat. Blank = none. {rule} = the filter, {offense} = which offense.')}
    >
      <ReplyInput
        value={step.message}
        tokens={WARNING_TOKENS}
        samples={{ offense: String(number), rule: viewerWords.t('banned words') }}
        maxLength={300}
        onChange={message => onChange({ ...step, message })}
      />
    </BotRow>
  </li>
);

/** Each offense of a viewer costs more than the one before. */
export function EscalationLadder() {
  const { bot, patchIn } = useBot();
  const { enabled, decayMinutes, steps } = bot.autoMod.escalation;
  // next returns just the fields to change, and they are spread over the newest escalation.
  // Without that inner spread, setting decayMinutes would drop enabled and steps.
  const change = (next: (newest: Ladder) => Partial<Ladder>) =>
    patchIn('autoMod', ({ escalation }) => ({ escalation: { ...escalation, ...next(escalation) } }));

  // A step's position is both its key and its address: removing the second of three makes the
  // third the second. A truthy result of tellIfFull ends the click before anything is appended.
  return (
    <CollapsibleCard
      id="modLadder"
      title={t('Escalation ladder')}
      toggle={{ name: t('Use the ladder'), isOn: enabled, turn: on => change(() => ({ enabled: on })) }}
      beforehand={t(
        'Cheering counts like a slur: LETS GOOOOO, ??????? and NOOOOOOOOO are three offenses while the filters against them are on, unless those have their own action.',
      )}
      hintInline={t(
        "Gets stricter each time the same viewer breaks a rule: the first offense uses the first step, the second the next, and the last step repeats. While it is on, it replaces each filter's own action. !pardon resets a viewer.",
      )}
    >
      <NumberRow
        label={t('Forgive after (min)')}
        hint={t('A viewer who stays clean this long starts again at the first step.')}
        min={1}
        max={1440}
        value={decayMinutes}
        onChange={minutes => change(() => ({ decayMinutes: minutes }))}
      />
      {steps.length === 0 && (
        <MutedText>{t('No steps yet, so each filter uses its own action. Add one below.')}</MutedText>
      )}
      <ol className="sd-list">
        {steps.map((step, index) => (
          <StepBox
            key={index}
            step={step}
            number={index + 1}
            onChange={next => change(newest => ({ steps: newest.steps.with(index, next) }))}
            onRemove={() => change(newest => ({ steps: newest.steps.toSpliced(index, 1) }))}
          />
        ))}
      </ol>
      <button
        type="button"
        className="ui-btn-secondary"
        onClick={() =>
          tellIfFull(steps, escalationSteps.most) ||
          change(newest => ({ steps: [...newest.steps, NEW_STEP] }))
        }
      >
        {t('+ Add offense step')}
      </button>
    </CollapsibleCard>
  );
}
