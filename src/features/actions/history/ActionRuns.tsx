/*
 * Draws a strip of buttons for the latest runs of one action and, below it, either the run that
 * was picked or a warning about the newest. Only the key of the pick is kept as state, and the run
 * behind it is looked up anew at each draw. The runs have to come newest first, since the first
 * one left after filtering is taken for the newest.
 */
import { useState } from 'react';
import type { ActionRun } from '#shared/contract/actions.ts';
import { MutedText, Notice } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { timeAgo } from '../../../i18n/times.ts';
import { RunEntry } from './RunEntry.tsx';
import { isFailed, keyedRuns, lineText, outcomeOf, sourceLabel } from './runs.ts';

const SHOWN = 8;

interface ActionRunsProps {
  runs: readonly ActionRun[];
  actionId: string;
}

/** How the last runs of one action went. */
export function ActionRuns({ runs, actionId }: ActionRunsProps) {
  const [chosen, setChosen] = useState<string | null>(null);
  // Filtering comes before the cut: had 30 newer runs of other actions come in, cutting first
  // would leave nothing of this one.
  const own = keyedRuns(runs.filter(run => run.actionId === actionId).slice(0, SHOWN));
  // A picked run that newer ones have pushed out of the strip is no longer found, so its details
  // close by themselves.
  const open = own.find(([key]) => key === chosen);
  const newest = own[0]?.[1];
  // An aborted newest run gives no warning, even with a failed step in it. Otherwise its first
  // failed step supplies the reason.
  const failure = newest && !newest.aborted ? newest.steps.find(isFailed) : undefined;
  return (
    <div className="sd-list">
      <div className="sd-line">
        <span className="ui-label">{t('Recent runs')}</span>
        {own.length === 0 && <MutedText>{t('No firings yet. Use Run below to test this action.')}</MutedText>}
        {own.map(([key, run]) => {
          const { tone, title, chip } = outcomeOf(run);
          const time = timeAgo(run.at, true);
          const facts = [t(title), sourceLabel(run), run.user, `${run.durationMs}ms`];
          return (
            <button
              key={key}
              type="button"
              className="sd-chip"
              aria-pressed={key === chosen}
              aria-label={`${time}: ${t(title)}`}
              title={facts.filter(Boolean).join(' · ')}
              onClick={() => setChosen(key === chosen ? null : key)}
            >
              <span className="sd-dot" data-tone={tone} />
              {time}
              {chip && (
                <span className="run-outcome" data-tone={tone}>
                  {t(chip)}
                </span>
              )}
            </button>
          );
        })}
      </div>
      {open && <RunEntry key={open[0]} run={open[1]} age={timeAgo(open[1].at)} startsOpen />}
      {!open && failure && (
        <Notice tone="warning">{t("Last run didn't finish: {reason}", { reason: lineText(failure) })}</Notice>
      )}
    </div>
  );
}
