/*
 * Draws the cleanup rules as switches in two groups, split by whether a rule drops the whole
 * message or only tidies it. The rows come from CLEANUP_RULES, and a few get a number box that is
 * looked up by the rule's id. No state is kept here: values are read from `rules`, and each
 * control hands `change` a small patch with the settings it edits.
 */
import type { ReactNode } from 'react';
import { SegmentedControl } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { CLEANUP_RULES, type CleanupRule, type Rules } from './cleanup.ts';
import { InlineNumber, SwitchDetails } from './parts.tsx';

interface RulesPanelProps {
  rules: Rules;
  /**
   * Gets only the settings that changed, so the receiver has to merge them into the rest.
   */
  change: (patch: Rules) => void;
}

function Length({ rules, change }: RulesPanelProps) {
  // Settings that lack a length show 2 and 200; the 200 is also what scoreOf in cleanup.ts
  // assumes. The box for the longest message sets no minimum of its own, so it takes 0, which
  // stands for no limit.
  const { minLength = 2, maxLength = 200, truncateLong } = rules;
  return (
    <>
      <b className="ui-label">{t('Length [letters]')}</b>
      <InlineNumber
        sentence={t('Skip if shorter than {x} letters')}
        min={1}
        max={50}
        value={minLength}
        onChange={value => change({ minLength: value })}
      />
      <div className="sd-line">
        <InlineNumber
          sentence={t('If longer than {x} letters:')}
          max={2000}
          value={maxLength}
          onChange={value => change({ maxLength: value })}
        />
        <SegmentedControl
          ariaLabel={t('Longer messages')}
          value={truncateLong ? 'cut' : 'skip'}
          options={[
            { value: 'skip', label: t('Skip') },
            { value: 'cut', label: t('Cut short') },
          ]}
          onChange={value => change({ truncateLong: value === 'cut' })}
        />
      </div>
      <p className="sd-hint">{t('0 means no limit.')}</p>
    </>
  );
}

/** Every rule by itself. */
export function RulesPanel({ rules, change }: RulesPanelProps) {
  // Keyed by rule id, so a renamed id in CLEANUP_RULES would lose its number box without a type
  // error. For `rep`, a stored 0 means off, and `||` turns it into 3 where `??` would show 0.
  const details: Partial<Record<string, ReactNode>> = {
    dup: (
      <InlineNumber
        sentence={t('Same message again within {x} sec')}
        min={5}
        max={600}
        value={rules.duplicateWindowSec ?? 60}
        onChange={duplicateWindowSec => change({ duplicateWindowSec })}
      />
    ),
    rep: (
      <InlineNumber
        sentence={t('Keep {x} of the same letter in a row')}
        min={1}
        max={10}
        value={rules.collapseRepeats || 3}
        onChange={collapseRepeats => change({ collapseRepeats })}
      />
    ),
  };
  const row = ({ id, label, isOn, patch }: CleanupRule) => {
    // With links skipped, no message with a link is left to take one out of. The switch is
    // disabled but still shows its stored value, which counts again once links are allowed.
    const isNeedless = id === 'url' && rules.skipLinks === true;
    return (
      <SwitchDetails
        key={id}
        label={t(label)}
        note={isNeedless ? t('Not needed: messages with links are skipped') : undefined}
        disabled={isNeedless}
        checked={isOn(rules)}
        onChange={on => change(patch(on))}
      >
        {details[id]}
      </SwitchDetails>
    );
  };

  return (
    <div className="sd-well sd-stack rules-panel">
      <div>
        <b className="ui-label">{t('Skip the message if it')}</b>
        {CLEANUP_RULES.filter(({ skips }) => skips).map(row)}
        <Length rules={rules} change={change} />
      </div>
      <div>
        <b className="ui-label">{t('Tidy what gets read')}</b>
        {CLEANUP_RULES.filter(({ skips }) => !skips).map(row)}
        <hr />
        <SwitchDetails
          label={t('Say who sent it first')}
          note={t('Not part of the levels above')}
          checked={rules.readUsername === true}
          onChange={readUsername => change({ readUsername })}
        />
      </div>
    </div>
  );
}
