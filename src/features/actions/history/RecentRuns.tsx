/*
 * Draws the card with the newest runs of all actions, each as an entry that can be opened, with a
 * button to clear them. The list is cut to the limit, given keys and handed on in the order it
 * came, so the caller has to pass the newest first. With no runs it explains itself and shows
 * made-up ones drawn by the same entry component, and the count and the clear button stay away.
 */
import type { ActionRun } from '#shared/contract/actions.ts';
import { verbatim } from '#shared/msg.ts';
import { ConfirmButton, MutedText } from '../../../components/controls/index.ts';
import { Sample } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { timeAgo } from '../../../i18n/times.ts';
import { RunEntry } from './RunEntry.tsx';
import { keyedRuns } from './runs.ts';

/**
 * With no steps and nothing aborted, such a run counts as fine, and opening it says that no events
 * were recorded.
 */
const sample = (actionId: string, actionName: string, triggerSource: string): ActionRun => ({
  actionId,
  actionName,
  triggerSource,
  at: Date.now(),
  user: 'robin',
  platform: 'twitch',
  durationMs: 120,
  steps: [],
  aborted: false,
});
/**
 * Built once when the module loads, so their ages count from then and not from when the card is
 * drawn. The ids serve as React keys and have to differ.
 */
const SAMPLES = [
  sample('1', verbatim('Raid shoutout'), 'twitch_raid'),
  sample('2', verbatim('!discord'), 'chat_command'),
  sample('3', verbatim('Thanks for the sub'), 'twitch_sub'),
  sample('4', verbatim('Confetti'), 'twitch_cheer'),
  sample('5', verbatim('Be right back'), 'hotkey'),
  sample('6', verbatim('Next question'), 'twitch_redeem'),
];

interface RecentRunsProps {
  runs: readonly ActionRun[];
  onClear: () => void;
  limit?: number;
}

/** The newest runs of all actions. */
export function RecentRuns({ runs, onClear, limit = 8 }: RecentRunsProps) {
  // The count in the header is of this cut list: 30 runs with a limit of 8 are told as 8.
  const shown = keyedRuns(runs.slice(0, limit));
  return (
    <section className="ui-card runs">
      <header>
        <h2 className="ui-section-title">{t('Recent runs')}</h2>
        {shown.length > 0 && (
          <>
            <span className="sd-hint">{t('{count}, newest first', { count: shown.length })}</span>
            <ConfirmButton
              className="ui-btn-secondary ui-btn-sm"
              title={t('Clear history')}
              confirmTitle={t('Click again to clear the history')}
              confirmContent={t('Click again to clear')}
              onConfirm={onClear}
            >
              {t('Clear')}
            </ConfirmButton>
          </>
        )}
      </header>
      {shown.length === 0 ? (
        <>
          <MutedText>{t('Nothing has run yet. Actions show up here as they fire.')}</MutedText>
          <Sample>
            {SAMPLES.map(run => (
              <RunEntry key={run.actionId} run={run} age={timeAgo(run.at)} />
            ))}
          </Sample>
        </>
      ) : (
        shown.map(([key, run]) => <RunEntry key={key} run={run} age={timeAgo(run.at)} />)
      )}
    </section>
  );
}
