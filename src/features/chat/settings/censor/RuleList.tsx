import { X } from 'lucide-react';
import { type FocusEvent, memo, useCallback, useMemo, useRef } from 'react';
import { compareRules } from '#shared/censor/index.ts';
import type { CensorRule } from '#shared/settings/censor.ts';
import { IconButton, MutedText } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { SimilarToggle } from './SimilarToggle.tsx';

interface RuleEdits {
  onChange: (rule: CensorRule, next: CensorRule) => void;
  onRemove: (rule: CensorRule) => void;
  /** The streamer is done with a word: the list may sort itself. */
  onLeave: () => void;
}

interface RuleRowProps extends RuleEdits {
  rule: CensorRule;
  replaces: boolean;
}

/** Hundreds of them stand in a list, and typing changes one. */
const RuleRow = memo(({ rule, replaces, onChange, onRemove, onLeave }: RuleRowProps) => {
  const { blockSimilar, ...words } = rule;
  const word = useRef<HTMLInputElement>(null);
  const visited = useRef(false);

  function onBlur({ target, relatedTarget, currentTarget }: FocusEvent) {
    if (target === word.current) visited.current = true;
    // Sorted any earlier, the row would slip away on the way to its replacement.
    if (!visited.current || currentTarget.contains(relatedTarget)) return;
    visited.current = false;
    onLeave();
  }

  return (
    <li
      onBlur={onBlur}
      // Its buttons take no focus, which they never have in Safari: there, the row would seem to be left.
      onMouseDown={event => event.target instanceof HTMLInputElement || event.preventDefault()}
      data-usage-ignore
    >
      <div className="censor-row">
        <input
          ref={word}
          className="ui-input"
          placeholder={t('word')}
          aria-label={t('Word to match')}
          maxLength={200}
          value={rule.from}
          onChange={event => onChange(rule, { ...rule, from: event.target.value })}
        />
        <SimilarToggle
          on={blockSimilar !== false}
          word={rule.from}
          onChange={on => onChange(rule, on ? words : { ...rule, blockSimilar: false })}
        />
        <IconButton
          small
          icon={X}
          title={t('Remove rule')}
          ariaLabel={t('Remove rule {word}', { word: rule.from })}
          onClick={() => onRemove(rule)}
        />
      </div>
      {replaces && (
        <div className="censor-row">
          <span aria-hidden="true">→</span>
          <input
            className="ui-input"
            placeholder={t('replacement')}
            aria-label={t('Replacement')}
            maxLength={200}
            value={rule.to}
            onChange={event => onChange(rule, { ...rule, to: event.target.value })}
          />
        </div>
      )}
    </li>
  );
});

interface RuleListProps {
  rules: readonly CensorRule[];
  replaces: boolean;
  edit: (change: (rules: readonly CensorRule[]) => readonly CensorRule[]) => void;
}

/** The words of a list, in the order of the alphabet. */
export function RuleList({ rules, replaces, edit }: RuleListProps) {
  // A rule has no id of its own, but its row has to stay the same one while it is edited and sorted.
  const keys = useRef({ given: 0, of: new WeakMap<CensorRule, number>() }).current;
  const keyOf = useCallback(
    (rule: CensorRule) => {
      const key = keys.of.get(rule) ?? ++keys.given;
      keys.of.set(rule, key);
      return key;
    },
    [keys],
  );
  const edits: RuleEdits = useMemo(
    () => ({
      onChange(rule, next) {
        keys.of.set(next, keyOf(rule));
        edit(all => all.map(one => (one === rule ? next : one)));
      },
      onRemove: rule => edit(all => all.filter(one => one !== rule)),
      onLeave: () => edit(all => [...all].sort(compareRules)),
    }),
    [edit, keys, keyOf],
  );

  if (rules.length === 0) return <MutedText center>{t('No rules in this preset. Add one above.')}</MutedText>;
  return (
    <ul className="censor-rules">
      {rules.map(rule => (
        <RuleRow key={keyOf(rule)} rule={rule} replaces={replaces} {...edits} />
      ))}
    </ul>
  );
}
