import type { Action, ActionStep, ActionTrigger } from '#shared/settings/actions.ts';
import {
  isObject,
  isText,
  isTooDeep,
  itemsOf,
  type Members,
  membersOf,
  newId,
  own,
  toText,
} from '#shared/settings/rules.ts';
import { readBranches } from './branches.ts';

/** Of an action, a trigger, a step or a webhook. */
export const newActionId = () => newId('a-');

/** With it, and the trigger's own slug, another app may start the action. Pages see it only when it is made. */
export const newWebhookSecret = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), byte => byte.toString(16).padStart(2, '0')).join('');

const partsOf = (list: unknown) =>
  itemsOf(list)
    .filter(isObject)
    .map(part => ({ ...part, id: toText(part.id) || newActionId(), type: toText(part.type) }));

const readAction = (action: Members): Action => ({
  ...action,
  id: toText(action.id) || newActionId(),
  name: toText(action.name),
  group: toText(action.group),
  triggers: partsOf(action.triggers).map(
    trigger => ({ ...trigger, params: membersOf(own(trigger, 'params')) }) as ActionTrigger,
  ),
  events: partsOf(action.events) as ActionStep[],
});

/** What was read stays the same object, so that only what has changed is drawn again. */
const known = new WeakMap<object, Action>();

/** Stored and pasted actions may lack what the pages rely on. */
export const readActions = (items: unknown): Action[] =>
  itemsOf(items)
    .filter(isObject)
    .map(stored => {
      const action = known.get(stored) ?? readAction(stored);
      known.set(stored, action).set(action, action);
      return action;
    });

/** Where a step names another one of its action. */
const JUMPS = ['thenJumpToId', 'elseJumpToId', 'untilId', 'targetId'];

/** Copies of the actions with ids of their own. Whatever names another step or action among them goes on doing so. */
export function withNewIds(actions: readonly Action[]): Action[] {
  const newIds = (list: readonly { id: string }[]) => new Map(list.map(({ id }) => [id, newActionId()]));
  const actionIds = newIds(actions);
  return actions.map(action => {
    const stepIds = newIds(action.events);
    const renamed = (ids: ReadonlyMap<string, string>, id: unknown) => ids.get(toText(id)) ?? id;
    const events = action.events.map(step => {
      const copy: ActionStep = { ...step, id: stepIds.get(step.id)! };
      for (const field of JUMPS) if (field in copy) copy[field] = renamed(stepIds, copy[field]);
      if (step.type === 'run_action') copy.actionId = renamed(actionIds, step.actionId);
      if (step.type === 'random_branch') {
        const branches = readBranches(step.branches).map(branch => ({
          ...branch,
          jumpToId: renamed(stepIds, branch.jumpToId),
        }));
        copy.branches = isText(step.branches) ? JSON.stringify(branches) : branches;
      }
      return copy;
    });
    const triggers = action.triggers.map(trigger => ({
      ...trigger,
      id: newActionId(),
      // The old one is hidden from pages, or somebody else's.
      params:
        trigger.type === 'webhook_in' ? { ...trigger.params, secret: newWebhookSecret() } : trigger.params,
    }));
    return { ...action, id: actionIds.get(action.id)!, triggers, events };
  });
}

const SCHEMA = 'sendaro/actions/v1';

/** As text for another copy of the app. Links that start an action stay private. */
export function exportText(actions: readonly Action[]): string {
  const items = actions.map(action => ({
    ...action,
    triggers: action.triggers.map(({ params: { secret: _, ...params }, ...trigger }) => ({
      ...trigger,
      params,
    })),
  }));
  return JSON.stringify({ schema: SCHEMA, items }, null, 2);
}

/** A reward's id is that of the channel where it was made. On any other one its title finds it. */
const byRewardTitle = (action: Action): Action => ({
  ...action,
  triggers: action.triggers.map(({ params: { rewardId, ...params }, ...trigger }) => ({
    ...trigger,
    // Without either, every reward would set it off.
    params: params.rewardTitle || rewardId === undefined ? params : { ...params, rewardId },
  })),
});

/** The actions in an exported text, ready to be added; null for a text that is none. */
export function importedFrom(text: string): Action[] | null {
  try {
    const read: unknown = JSON.parse(text);
    if (isTooDeep(read)) return null;
    return withNewIds(readActions(Array.isArray(read) ? read : own(read, 'items'))).map(byRewardTitle);
  } catch {
    return null;
  }
}
