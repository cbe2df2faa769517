/*
 * Holds the latest action runs in memory and broadcasts each new entry as it is added. Finished
 * and skipped runs take the same path through add, so both have one shape. Only a finished run can
 * also raise a notice, and that happens after its entry is in the list.
 */
import { withRun } from '#shared/actions/keptRuns.ts';
import type { ActionRun, RunLine } from '#shared/contract/actions.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { plainStepError } from '#shared/plainError/index.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Action } from '#shared/settings/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';
import type { Notifications } from '../../notices/notifications.ts';
import type { Cause, Happening, Run } from './run.ts';

const LINES_MAX = 50;
const NOTICE_EVERY_MS = 60 * 60_000;

interface Deps {
  broadcast: Broadcast;
  notifications: Pick<Notifications, 'add'>;
  t: Translate;
}

/** The first lines of a run, among them why it failed. */
function keptOf(lines: readonly RunLine[]): RunLine[] {
  const kept = lines.slice(0, LINES_MAX);
  const isFailed = ({ outcome }: RunLine) => outcome === 'failed';
  const failure = kept.some(isFailed) ? undefined : lines.find(isFailed);
  return failure ? [...kept.slice(0, -1), failure] : kept;
}

/** What actions did lately, and a notice for the streamer when one of them can't do its work. */
export function createHistory({ broadcast, notifications, t }: Deps) {
  // Replaced as a whole on each change; callers of list get a copy, so sorting or cutting theirs
  // changes nothing here.
  let runs: ActionRun[] = [];

  function add(
    { id, name }: Run['action'],
    { user, platform }: Happening,
    more: Pick<ActionRun, 'triggerSource' | 'command' | 'durationMs' | 'steps' | 'aborted'>,
  ) {
    const entry: ActionRun = {
      at: Date.now(),
      actionId: id,
      actionName: toText(name),
      user: toText(user) || null,
      platform: platform || null,
      ...more,
    };
    runs = withRun(runs, entry);
    broadcast('actionHistory', { entry });
  }

  // The first failure gives the text and the others are only counted: three failed steps read as
  // the first one's error and "+2 more step errors". Without a failure nothing is sent.
  function notify({ id: actionId, name }: Run['action'], [first, ...others]: RunLine[]) {
    if (!first) return;
    const text = plainStepError(first.text);
    const n = others.length;
    const more =
      n === 1
        ? t('{text} · +{n} more step error', { text, n })
        : t('{text} · +{n} more step errors', { text, n });
    // The key holds the action's id, so repeated failures of one action share it while another
    // action's notice has its own.
    notifications.add({
      kind: 'actionFailed',
      type: 'action_failure',
      category: 'alert',
      title: t('Action failed: {name}', { name: toText(name) || actionId || t('(unnamed)') }),
      body: n > 0 ? more : text,
      link: { tab: 'triggers', actionId },
      dedupKey: `action_fail:${actionId}`,
      cooldownMs: NOTICE_EVERY_MS,
    });
  }

  return {
    list: () => [...runs],
    clear() {
      runs = [];
      broadcast('actionHistoryClear', {});
    },
    finished({ action, message, triggerType, command, lines, aborted }: Run, durationMs: number) {
      add(action, message, {
        triggerSource: triggerType || 'trigger',
        command,
        durationMs,
        steps: keptOf(lines),
        aborted,
      });
      // Whoever tries an action looks at it: a notice would hide the same failure on stream.
      if (message.simulated) return;
      // Looks through all lines instead of the shortened steps, so failures beyond the limit are
      // counted too.
      const failed = lines.filter(({ outcome }) => outcome === 'failed');
      guard('actions', 'notice', () => notify(action, failed));
    },
    /** There was no run, and why. */
    skipped(
      action: Pick<Action, 'id' | 'name'>,
      message: Happening,
      { triggerType, command }: Cause,
      why: string,
      line: Pick<RunLine, 'type' | 'text'>,
    ) {
      // The outcome stands behind the spread, so it is "skipped" whatever the caller passes.
      const steps: RunLine[] = [{ at: Date.now(), ...line, outcome: 'skipped' }];
      // A chat command that had to rest shows as "chat_command (cooldown)".
      const triggerSource = `${triggerType || 'trigger'} (${why})`;
      add(action, message, { triggerSource, command, durationMs: 0, steps, aborted: true });
    },
  };
}
export type History = ReturnType<typeof createHistory>;
