/*
 * Edits the ways out of a random step, one row for each with its weight, its share and the step it
 * leads to. The branches are read from the step on each render, and each edit hands the whole list
 * back as JSON text, so no state is kept here.
 */
import { Plus, X } from 'lucide-react';
import type { ActionStep } from '#shared/settings/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import { Field, IconButton, Notice, NumberBox } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { type Branch, readBranches, runsOn, shares, weightOf } from '../branches.ts';
import type { JumpTarget } from '../sentences.ts';
import { JumpSelect } from './JumpSelect.tsx';

interface RandomBranchesProps {
  step: ActionStep;
  /**
   * Gets JSON text, even if the step held a list until now.
   */
  onChange: (branches: string) => void;
  targets: readonly JumpTarget[];
}

/** The ways that a random step may take, and how likely each is. */
export function RandomBranches({ step, onChange, targets }: RandomBranchesProps) {
  const branches = readBranches(step.branches);
  // Each share is rounded by itself, so they needn't add up to 100: three weights of 1 show 33, 33
  // and 33. If all weights are 0, each share is 0.
  const percents = shares(branches);
  const save = (next: Branch[]) => onChange(JSON.stringify(next));
  // A branch has no id, so its position picks it out. Fields that aren't edited here are carried
  // over from the old branch.
  const change = (index: number, fields: Branch) =>
    save(branches.map((branch, at) => (at === index ? { ...branch, ...fields } : branch)));
  return (
    <>
      {branches.length === 0 && (
        <Notice tone="warning" role="note">
          {t("Add at least two branches, or this step won't do anything.")}
        </Notice>
      )}
      {runsOn(branches, targets) && (
        <Notice role="note">
          {t('Put a "Stop" step behind the steps of each branch. Without it, the next branch runs, too.')}
        </Notice>
      )}
      {branches.map((branch, index) => (
        <div key={index} className="branch-row">
          <Field label={t('Weight')}>
            <NumberBox
              min={0}
              value={weightOf(branch)}
              onChange={({ target }) => change(index, { weight: target.valueAsNumber || 0 })}
            />
          </Field>
          <span className="branch-share">{`${percents[index]}%`}</span>
          <JumpSelect
            label={t('Go to')}
            value={toText(branch.jumpToId)}
            onChange={jumpToId => change(index, { jumpToId })}
            targets={targets}
            none={t('The next step')}
            allowEnd
          />
          <IconButton
            icon={X}
            title={t('Remove branch')}
            onClick={() => save(branches.toSpliced(index, 1))}
          />
        </div>
      ))}
      <button
        type="button"
        className="ui-btn-secondary ui-btn-sm"
        onClick={() => save([...branches, { weight: 1, jumpToId: '' }])}
      >
        <Plus size={14} aria-hidden="true" />
        {t('Add branch')}
      </button>
    </>
  );
}
