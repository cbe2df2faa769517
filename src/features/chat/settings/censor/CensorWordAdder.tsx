/*
 * Holds the small form that puts one word into a censor list. The fields are local state until
 * submit. `onAdd` then decides whether the list takes the word, and its answer either empties the
 * fields or becomes a warning below them.
 */
import { type FormEvent, useState } from 'react';
import { type CensorRule, MOST_RULES } from '#shared/settings/censor.ts';
import { fullText, Notice } from '../../../../components/controls/index.ts';
import { Collapse } from '../../../../components/motion/index.ts';
import { t } from '../../../../i18n/index.ts';
import type { AddedRule } from './lists.ts';
import { SimilarToggle } from './SimilarToggle.tsx';

interface CensorWordAdderProps {
  /** Words are swapped for others, so a new one may bring its replacement. */
  replaces: boolean;
  /** The list that the word joins. */
  rules: readonly CensorRule[];
  onAdd: (rule: CensorRule) => AddedRule;
}

/**
 * An empty string means there is nothing to tell: the word was added, or it was blank. Once
 * 'empty' and 'full' are ruled out, the type narrows to the 'covered' case, the only one that
 * carries `by`.
 */
function refusalOf(added: AddedRule) {
  if (added.ok || added.reason === 'empty') return '';
  if (added.reason === 'full') return fullText(MOST_RULES);
  const { from: rule, blockSimilar } = added.by;
  // A rule without `blockSimilar` counts as having it on, so only an explicit false picks the
  // shorter text.
  return blockSimilar === false
    ? t('Already covered by "{rule}".', { rule })
    : t('Already covered by "{rule}" (block similar versions is on for that rule).', { rule });
}

/** Adds one word to the list, and says so when chat is censored for it already. */
export function CensorWordAdder({ replaces, rules, onAdd }: CensorWordAdderProps) {
  const [word, setWord] = useState('');
  const [to, setTo] = useState('');
  const [similar, setSimilar] = useState(true);
  // `by` is the very array that the refusal was about. The notice compares it with the current
  // `rules` by identity, so a new array hides the warning without an effect to reset it.
  const [refused, setRefused] = useState({ by: rules, why: '' });

  function add(event: FormEvent) {
    event.preventDefault();
    // Spreading `false` adds nothing, so `blockSimilar` is absent from the rule unless the toggle
    // is off.
    const added = onAdd({ from: word, to, ...(!similar && { blockSimilar: false }) });
    setRefused({ by: rules, why: refusalOf(added) });
    // A refused word stays in its field to be corrected. After a success the toggle keeps its
    // position for the next word.
    if (!added.ok) return;
    setWord('');
    setTo('');
  }

  return (
    <form className="censor-adder" onSubmit={add}>
      <span className="ui-label">{t('Add keyword')}</span>
      <div className="censor-row">
        <input
          className="ui-input"
          placeholder={t('word')}
          aria-label={t('Word to censor')}
          maxLength={200}
          autoComplete="off"
          value={word}
          onChange={event => {
            setWord(event.target.value);
            // The warning was about the word as it stood before this keystroke.
            setRefused({ by: rules, why: '' });
          }}
        />
        <SimilarToggle on={similar} onChange={setSimilar} labelled />
        <button type="submit" className="ui-btn" disabled={!word.trim()}>
          {t('Add')}
        </button>
      </div>
      <Collapse show={replaces}>
        <div className="censor-row">
          <span aria-hidden="true">→</span>
          <input
            className="ui-input"
            placeholder={t('replacement (optional)')}
            aria-label={t('Replacement')}
            maxLength={200}
            autoComplete="off"
            value={to}
            onChange={event => setTo(event.target.value)}
          />
        </div>
      </Collapse>
      {/* Another list, or this one after a change, may take the word. */}
      {refused.why && refused.by === rules && <Notice tone="warning">{refused.why}</Notice>}
    </form>
  );
}
