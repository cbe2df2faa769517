import { isRoleTrigger } from '#shared/actions/triggerTypes.ts';
import type { Action, ActionTrigger } from '#shared/settings/actions.ts';
import { isObject, itemsOf } from '#shared/settings/rules.ts';
import type { Store } from '../../store/index.ts';

/** An action with those of its triggers that matter. */
export interface Candidate {
  action: Action;
  triggers: ActionTrigger[];
}

const withTriggers = (actions: readonly Action[], keep: (trigger: ActionTrigger) => boolean): Candidate[] =>
  actions
    .map(action => ({
      action,
      triggers: (itemsOf(action.triggers) as ActionTrigger[]).filter(one => isObject(one) && keep(one)),
    }))
    .filter(({ triggers }) => triggers.length > 0);

export type StartedBy = 'trigger' | 'hand' | 'test';

/** The streamer's actions as they are saved now. */
export function createSaved(store: Pick<Store, 'settings'>) {
  let from: unknown;
  let known = read([]);

  function read(items: unknown) {
    const all = (itemsOf(items) as Action[]).filter(isObject);
    const on = all.filter(({ enabled }) => enabled !== false);
    return {
      all,
      forLines: withTriggers(on, ({ type }) => isRoleTrigger(type)),
      forEvents: withTriggers(on, ({ type }) => !isRoleTrigger(type)),
    };
  }

  /** Every save brings a new list. Chat asks far more often. */
  function now() {
    const { items } = store.settings.actions;
    if (items !== from) known = read(items);
    from = items;
    return known;
  }

  const find = (wanted: string) => now().all.find(({ id }) => id === wanted);
  const isOn = () => store.settings.actions.enabled !== false;

  return {
    all: () => now().all,
    find,
    isOn,
    /**
     * The action as it is now, unless it is switched off or gone. The streamer's own hand needs no switch of all
     * actions, and a test not even the action's own.
     */
    mayRun(id: string, by: StartedBy): Action | undefined {
      const action = find(id);
      if (by === 'test') return action;
      return action?.enabled !== false && (by === 'hand' || isOn()) ? action : undefined;
    },
    /** What chat lines can set off, of the actions that are switched on. */
    forLines: () => now().forLines,
    /** What all else can. */
    forEvents: () => now().forEvents,
    /** By the type of the trigger, for what starts actions in a way of its own. */
    triggersOf: (wanted: string) =>
      now().forEvents.flatMap(({ action, triggers }) =>
        triggers.filter(({ type }) => type === wanted).map(trigger => ({ action, trigger })),
      ),
  };
}
export type Saved = ReturnType<typeof createSaved>;
