import { Plus, X } from 'lucide-react';
import { CONDITION_MANIFEST, conditionKey } from '#shared/conditions.ts';
import type { TipRule } from '#shared/settings/carrousel.ts';
import { IconButton, SelectMenu, tellIfFull } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';

type Term = TipRule['terms'][number];

const MOST_TERMS = 20;
const FIRST: Term = { type: 'always', arg: '' };
const conditionOf = (type: string) =>
  CONDITION_MANIFEST.find(({ id }) => id === type) ?? CONDITION_MANIFEST[0]!;

/** Whether a condition holds at this moment. */
function Answer({ type, arg }: Term) {
  const answer = useLive('flags', flags => flags[conditionKey(type, arg)]);
  const words =
    answer === undefined ? t('Not known yet') : answer ? t('True right now') : t('Not true right now');
  return (
    <span className="tip-answer" role="img" aria-label={words} title={words} data-answer={String(answer)} />
  );
}

interface ConditionEditorProps {
  rule: TipRule;
  onChange: (rule: TipRule) => void;
}

/** When a tip shows: one condition, or several with "and" or "or" between them. */
export function ConditionEditor({ rule, onChange }: ConditionEditorProps) {
  const terms = rule.terms.length > 0 ? rule.terms : [FIRST];
  const isAnd = rule.op !== 'or';
  const change = (index: number, fields: Partial<Term>) =>
    onChange({ ...rule, terms: terms.map((term, at) => (at === index ? { ...term, ...fields } : term)) });

  return (
    <div className="tip-rule">
      {terms.map((term, index) => {
        const condition = conditionOf(term.type);
        return (
          <div key={index} className="tip-term">
            {index > 0 && (
              <button
                type="button"
                className="tip-operator"
                title={
                  isAnd
                    ? t('Click to flip to OR across all conditions')
                    : t('Click to flip to AND across all conditions')
                }
                onClick={() => onChange({ ...rule, terms, op: isAnd ? 'or' : 'and' })}
              >
                {isAnd ? t('AND') : t('OR')}
              </button>
            )}
            <div className="tip-condition">
              <Answer {...term} />
              <SelectMenu
                ariaLabel={t('Condition')}
                value={condition.id}
                options={CONDITION_MANIFEST.map(({ id, label }) => ({ value: id, label: t(label) }))}
                onChange={type => change(index, { type, arg: conditionOf(type).needsArg ? term.arg : '' })}
              />
              {terms.length > 1 && (
                <IconButton
                  small
                  icon={X}
                  iconSize={13}
                  title={t('Remove this condition')}
                  onClick={() => onChange({ ...rule, terms: terms.filter((_, at) => at !== index) })}
                />
              )}
            </div>
            {condition.needsArg && (
              <input
                className="ui-input"
                aria-label={t(condition.label)}
                placeholder={t(condition.argPlaceholder)}
                maxLength={500}
                value={term.arg}
                onChange={({ target }) => change(index, { arg: target.value })}
              />
            )}
          </div>
        );
      })}
      <button
        type="button"
        className="ui-btn-ghost ui-btn-sm"
        onClick={() => {
          if (!tellIfFull(terms, MOST_TERMS)) onChange({ ...rule, terms: [...terms, FIRST] });
        }}
      >
        <Plus size={13} aria-hidden="true" />
        {t('Add condition')}
      </button>
    </div>
  );
}
