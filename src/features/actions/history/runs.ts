import { withRun } from '#shared/actions/keptRuns.ts';
import type { ActionRun, RunLine } from '#shared/contract/actions.ts';
import { msg } from '#shared/msg.ts';
import { plainStepError } from '#shared/plainError/index.ts';
import { keyed } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { usePanel } from '../../../live/panel.ts';
import { useTick } from '../../../overlay/useTick.ts';
import { apiRequest } from '../../../services/api.ts';
import { stepLabel, stepType, triggerLabel, triggerText } from '../sentences.ts';

/** Pages tell how old the runs are. */
const AGES_EVERY_MS = 10_000;

/** What actions have done, the newest run first. */
export function useRuns() {
  useTick(AGES_EVERY_MS);
  const { value, error, set } = usePanel<readonly ActionRun[]>(
    async () => (await apiRequest('GET /api/actions/history')).history,
    {
      actionHistory: (runs, { entry }) => withRun(runs, entry),
      actionHistoryClear: () => [],
    },
  );
  // Null only for the moment before the first answer.
  return { runs: value ?? (error && []), forget: () => set([]) };
}

export const isFailed = ({ outcome }: RunLine) => outcome === 'failed';

/** What a step did, or why it didn't. */
export function lineText({ outcome, text }: Pick<RunLine, 'outcome' | 'text'>): string {
  return outcome ? plainStepError(text) : text;
}

/** How a run went: its colour, and the words for it. */
export const OUTCOMES = {
  aborted: { tone: 'danger', title: msg('Stopped'), badge: msg('Aborted'), chip: msg('stopped') },
  failed: { tone: 'warning', title: msg('A step failed'), badge: msg('Errors'), chip: msg('failed') },
  fine: { tone: 'success', title: msg('Ran fine'), badge: '', chip: '' },
} as const;

export function outcomeOf({ aborted, steps }: ActionRun) {
  if (aborted) return OUTCOMES.aborted;
  return steps.some(isFailed) ? OUTCOMES.failed : OUTCOMES.fine;
}

/** Why it never ran, behind what would have set it off. */
const HELD_BACK = new Map([
  ['cooldown', msg('{trigger} (cooldown)')],
  ['queue full', msg('{trigger} (queue full)')],
]);

/** What set it off, or would have. */
export function sourceLabel({
  triggerSource: source,
  command,
}: Pick<ActionRun, 'triggerSource' | 'command'>): string {
  const [, triggerSource = '', why = ''] = /^(.+) \((.+)\)$/.exec(source) ?? [];
  const words = HELD_BACK.get(why);
  if (words) return t(words, { trigger: sourceLabel({ triggerSource, command }) });
  if (source === 'manual') return t('test');
  if (command) return triggerText({ type: source, params: { command } });
  return stepType(source) ? stepLabel(source) : triggerLabel(source);
}

/** Lines of the engine itself belong to no step. */
const OWN_LINES = new Map([
  ['cooldown_skip', msg('Cooldown')],
  ['cooldown_reply', msg('Reply during a cooldown')],
  ['queue_full', msg('Queue')],
]);
export const lineLabel = (type: string) => {
  const own = OWN_LINES.get(type);
  return own ? t(own) : stepLabel(type);
};

/** Each run with a name that it keeps when newer ones come, also where two ended in the same moment. */
export const keyedRuns = (runs: readonly ActionRun[]) =>
  keyed(runs.toReversed(), ({ at, actionId }) => `${at} ${actionId}`).toReversed();
