/*
 * Draws one run as a button with its outcome, source and duration, over a list that folds out with
 * a line per step. The wording and the colours come from the helpers in runs.ts; kept here are the
 * signs of the lines and whether the entry is open. It is memoised on its props, so a run should
 * stay the same object for as long as nothing about it changes.
 */
import { Check, ChevronDown, Minus, X } from 'lucide-react';
import { memo, useState } from 'react';
import type { ActionRun, RunLine } from '#shared/contract/actions.ts';
import { msg } from '#shared/msg.ts';
import { MutedText, StatusPill } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { lineLabel, lineText, outcomeOf, sourceLabel } from './runs.ts';

/**
 * Looked up by the outcome of a line. An outcome with no entry here would make Line throw when it
 * takes the icon out of undefined.
 */
const SIGNS = {
  failed: { Icon: X, title: msg('Failed') },
  skipped: { Icon: Minus, title: msg('Skipped') },
  done: { Icon: Check, title: msg('Done') },
};

function Line({ line }: { line: RunLine }) {
  // A line without an outcome gets the check mark of a done one, but no data-outcome attribute, so
  // styles can still tell the two apart.
  const { Icon, title } = SIGNS[line.outcome ?? 'done'];
  return (
    <li data-outcome={line.outcome}>
      <Icon size={14} aria-label={t(title)} />
      {line.type && <span title={line.type}>{lineLabel(line.type)}</span>}
      <span translate="no">{lineText(line)}</span>
    </li>
  );
}

interface RunEntryProps {
  run: ActionRun;
  /** In words. */
  age: string;
  /**
   * Read on the first draw only. To show another run opened, the caller has to give a new key, as
   * ActionRuns does.
   */
  startsOpen?: boolean;
}

/** One run, which opens to what each step had to say. Some actions run with every line of chat: only what changes is drawn. */
export const RunEntry = memo(({ run, age, startsOpen = false }: RunEntryProps) => {
  const [isOpen, setOpen] = useState(startsOpen);
  const outcome = outcomeOf(run);
  return (
    <div className="run">
      <button type="button" className="run-head" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        <span className="sd-dot" data-tone={outcome.tone} title={t(outcome.title)} />
        <b translate="no" dir="auto">
          {run.actionName || t('(unknown)')}
        </b>
        <span className="run-source">
          {sourceLabel(run)}
          {run.user && (
            <>
              {' - '}
              <span translate="no">{run.user}</span>
            </>
          )}
        </span>
        {outcome.badge && <StatusPill tone={outcome.tone}>{t(outcome.badge)}</StatusPill>}
        <span className="run-time">{age}</span>
        <span className="run-time">{t('{n}ms', { n: run.durationMs })}</span>
        <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
      </button>
      <Collapse show={isOpen}>
        {run.steps.length === 0 ? (
          <MutedText className="run-lines">{t('No events recorded.')}</MutedText>
        ) : (
          <ol className="run-lines">
            {run.steps.map((line, index) => (
              <Line key={index} line={line} />
            ))}
          </ol>
        )}
      </Collapse>
    </div>
  );
});
