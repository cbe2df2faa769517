import { withName } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';

interface SimilarToggleProps {
  on: boolean;
  /** Which word it stands beside. */
  word?: string;
  onChange: (on: boolean) => void;
  /** Says it in a word too, and not by its sign alone. */
  labelled?: boolean;
}

/** Whether a rule also catches the tricks by which people get around it. */
export const SimilarToggle = ({ on, word = '', onChange, labelled = false }: SimilarToggleProps) => (
  <button
    type="button"
    className="sd-chip"
    aria-pressed={on}
    aria-label={withName(on ? t('Block similar versions: on') : t('Block similar versions: off'), word)}
    title={
      on
        ? t(
            'Block similar versions is on: also catches leetspeak (a$$), spaces inside (b a d), and trailing letters (badness). Click to require an exact match instead.',
          )
        : t(
            'Block similar versions is off: only matches the exact word with spaces on both sides. Click to catch tricks to get around the rule.',
          )
    }
    onClick={() => onChange(!on)}
  >
    <b>{on ? '≈' : '='}</b>
    {labelled && (on ? t('Similar') : t('Exact'))}
  </button>
);
