/*
 * Draws the controls for a rule's exemptions and its punishment. It keeps no state: it shows the
 * rule it is given and passes each change up as a single field, which the caller must merge. The
 * action is offered when no ladder decides or the rule overrides it, so with a ladder and override
 * off, just the exemption and the switch remain.
 */
import { SelectMenu } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { EXEMPTIONS, optionsOf, PENALTIES } from '../parts/choices.ts';
import { BotRow, NumberRow, SwitchLine } from '../parts/rows.tsx';
import type { AutoMod } from './filters.ts';

/**
 * Taken from blockRepeat, but a rule of another filter fits as well if it has these four fields,
 * since TypeScript compares shapes.
 */
type Penalized = Pick<AutoMod['blockRepeat'], 'exempt' | 'override' | 'action' | 'timeoutSec'>;

interface PenaltyProps {
  rule: Penalized;
  /** The escalation ladder decides, unless the rule has an action of its own. */
  hasLadder: boolean;
  exemptHint: string;
  /**
   * Shown only while hasLadder is true, beside the override switch.
   */
  ownHint: string;
  onChange: (fields: Partial<Penalized>) => void;
}

/** Whom a rule spares, and what it does to the others. */
export const Penalty = ({ rule, hasLadder, exemptHint, ownHint, onChange }: PenaltyProps) => (
  <>
    <BotRow label={t('Exempt')} hint={exemptHint}>
      <SelectMenu
        size="md"
        value={rule.exempt}
        options={optionsOf(EXEMPTIONS)}
        onChange={exempt => onChange({ exempt })}
      />
    </BotRow>
    {hasLadder && (
      <SwitchLine
        label={t('Own action')}
        description={ownHint}
        checked={rule.override}
        onChange={override => onChange({ override })}
      />
    )}
    {(!hasLadder || rule.override) && (
      <>
        <BotRow label={t('Action')}>
          <SelectMenu
            size="md"
            value={rule.action}
            options={optionsOf(PENALTIES)}
            onChange={action => onChange({ action })}
          />
        </BotRow>
        {rule.action === 'timeout' && (
          <NumberRow
            label={t('Timeout (seconds)')}
            min={1}
            max={86_400}
            step={30}
            value={rule.timeoutSec}
            onChange={timeoutSec => onChange({ timeoutSec })}
          />
        )}
      </>
    )}
  </>
);
