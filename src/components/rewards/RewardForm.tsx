/*
 * Draws the fields of a reward draft that the caller owns. Nothing is stored here: each input
 * builds a whole new draft and hands it to onChange, and the new value shows once the caller
 * passes it back down. RewardBasics can stand alone, while RewardForm puts it in a group and adds
 * behaviour, limits and, on request, status. Typed numbers pass through typedCost and typedLimit
 * on their way into the draft, so it holds cleaned values at each keystroke.
 */
import './rewards.css';
import { type ReactNode, useId } from 'react';
import { t } from '../../i18n/index.ts';
import { PLATFORM_COLORS } from '../../theme/tokens.ts';
import { ColorField, Field, FieldColumn, NumberBox, SwitchRow } from '../controls/index.ts';
import { COST_MAX, PROMPT_MAX, type RewardDraft, TITLE_MAX, typedCost, typedLimit } from './fields.ts';

/**
 * The id from useId names the section by its heading, and stays unique when several groups or
 * forms stand on one page.
 */
function Group({ title, hint, children }: { title: string; hint?: string; children: ReactNode }) {
  const id = useId();
  return (
    <section className="sd-stack reward-group" aria-labelledby={id}>
      <h3 id={id}>{title}</h3>
      {hint && <span className="sd-hint">{hint}</span>}
      {children}
    </section>
  );
}

interface RewardFormProps {
  draft: RewardDraft;
  onChange: (draft: RewardDraft) => void;
  /** For a reward that exists: whether viewers see it, and may redeem it. */
  withStatus?: boolean;
}

/**
 * Without these two the prompt has no hint and the usual length. A promptMax above PROMPT_MAX also
 * turns the single line into a box of three rows.
 */
interface RewardBasicsProps extends Pick<RewardFormProps, 'draft' | 'onChange'> {
  promptHint?: string;
  promptMax?: number;
}

/** What viewers see of a reward: its name, price, text and colour. */
export function RewardBasics({ draft, onChange, promptHint, promptMax = PROMPT_MAX }: RewardBasicsProps) {
  // Starts from the draft of this render, so put all fields of one event into a single call: a
  // second call would start from the same old draft and undo the first.
  const set = (fields: Partial<RewardDraft>) => onChange({ ...draft, ...fields });
  // Shared by the input and the textarea below. The handler asks only for a target with a value,
  // so its type fits the change events of both.
  const prompt = {
    className: 'ui-input',
    maxLength: promptMax,
    placeholder: t('What does this reward do?'),
    value: draft.prompt,
    onChange: ({ target }: { target: { value: string } }) => set({ prompt: target.value }),
  };
  return (
    <>
      <Field label={t('Title')} hintInline={`${draft.title.length}/${TITLE_MAX}`}>
        <input
          className="ui-input"
          maxLength={TITLE_MAX}
          placeholder={t('Reward name')}
          value={draft.title}
          onChange={({ target }) => set({ title: target.value })}
        />
      </Field>
      <Field
        label={t('Prompt')}
        hint={promptHint}
        hintInline={t('optional · shown to viewers when redeeming')}
      >
        {promptMax > PROMPT_MAX ? <textarea {...prompt} rows={3} /> : <input {...prompt} />}
      </Field>
      <div className="reward-row">
        <Field label={t('Cost')}>
          <span className="reward-cost">
            <NumberBox
              aria-label={t('Cost in channel points')}
              min={1}
              max={COST_MAX}
              value={draft.cost}
              onChange={({ target }) => set({ cost: typedCost(target.value) })}
            />
            {t('pts')}
          </span>
        </Field>
        <Field label={t('Color')}>
          <ColorField
            value={draft.backgroundColor}
            placeholder={PLATFORM_COLORS.twitch}
            onChange={backgroundColor => set({ backgroundColor })}
          />
        </Field>
      </div>
    </>
  );
}

/** The fields of a channel-point reward. Whoever shows them sends the draft, with buttons and words of its own. */
export function RewardForm({ draft, onChange, withStatus = false }: RewardFormProps) {
  // The same rule as in RewardBasics: one call per event, as each one replaces the whole draft.
  const set = (fields: Partial<RewardDraft>) => onChange({ ...draft, ...fields });
  // The props that tie a SwitchRow to one yes-or-no field. The name serves for reading and for
  // writing, so the two can't drift apart.
  const toggle = (name: 'requireInput' | 'skipQueue' | 'isEnabled' | 'isPaused') => ({
    checked: draft[name],
    onChange: (on: boolean) => set({ [name]: on }),
  });
  // A limit has two states that look alike to viewers but not to the code: blank stays '' and
  // shows the dash, while 0 is a number. typedLimit keeps them apart, and changedReward relies on
  // it. A typed 12.7 becomes 12, and -3 becomes 0.
  const limit = (name: 'maxPerStream' | 'maxPerUserPerStream' | 'globalCooldownSec', label: string) => (
    <FieldColumn label={label}>
      <NumberBox
        min={0}
        placeholder="-"
        value={draft[name]}
        onChange={({ target }) => set({ [name]: typedLimit(target.value) })}
      />
    </FieldColumn>
  );

  // The draft has isEnabled and isPaused even when the status group is not drawn; they then keep
  // the values that it came with.
  return (
    <div className="reward-form">
      <Group title={t('Basics')}>
        <RewardBasics draft={draft} onChange={onChange} />
      </Group>
      <Group title={t('Behavior')}>
        <SwitchRow
          {...toggle('requireInput')}
          label={t('Require viewer to type a message')}
          hintInline={t('Adds a text input to the redeem dialog. Available as {redeemInput} in actions.')}
        />
        <SwitchRow
          {...toggle('skipQueue')}
          label={t('Skip the reward request queue')}
          hintInline={t(
            'Auto-fulfill instead of holding redemptions for approval. Refund-on-failure (used by song requests, etc.) needs this OFF.',
          )}
        />
      </Group>
      <Group title={t('Limits')} hint={t('blank or 0 = unlimited')}>
        <div className="reward-row">
          {limit('maxPerStream', t('Max per stream'))}
          {limit('maxPerUserPerStream', t('Max per user / stream'))}
          {limit('globalCooldownSec', t('Global cooldown (seconds)'))}
        </div>
      </Group>
      {withStatus && (
        <Group title={t('Status')}>
          <SwitchRow
            {...toggle('isEnabled')}
            label={t('Enabled')}
            hintInline={t('Visible in the channel points shop. Disable to hide entirely.')}
          />
          <SwitchRow
            {...toggle('isPaused')}
            label={t('Paused')}
            hintInline={t("Visible in the shop but greyed out: viewers can't redeem until unpaused.")}
          />
        </Group>
      )}
    </div>
  );
}
