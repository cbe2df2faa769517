import type { Action, ActionStep, ActionTrigger } from '#shared/settings/actions.ts';
import { isObject, itemsOf, toText } from '#shared/settings/rules.ts';

/** Actions are stored as they were sent: an older or hand-written one may lack a list or a type. */
const typed = (items: unknown) =>
  itemsOf(items)
    .filter(isObject)
    .map(item => ({ ...item, type: toText(item.type) }));

export const readActions = (items: unknown): Action[] =>
  itemsOf(items)
    .filter(isObject)
    .map(action => ({
      ...(action as unknown as Action),
      name: toText(action.name),
      triggers: typed(action.triggers) as unknown as ActionTrigger[],
      events: typed(action.events) as unknown as ActionStep[],
    }));
