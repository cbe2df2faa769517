import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { EngineEvent, PlatformEvent } from '#shared/records.ts';
import { type Goal, hasStopped, sanitizeGoalItems } from '#shared/settings/goals.ts';
import { clamp, toNumber } from '#shared/settings/rules.ts';
import { dueTo, type Emit } from '../../../hub/index.ts';
import { newId } from '../../../lib/newId.ts';
import { normalize } from '../../../platforms/index.ts';
import type { Store } from '../../../store/index.ts';
import { readGoalPatch } from './patch.ts';
import { platformOf, worthOf } from './worth.ts';

const MOST = 100_000_000;

interface Deps {
  store: Pick<Store, 'settings' | 'persist' | 'persistSoon'>;
  broadcast: Broadcast;
  emit: Emit;
  /** Runs one of the streamer's actions at once. */
  runAction: (id: string, event: EngineEvent) => void;
}

type Viewer = ReturnType<typeof dueTo>;

const targetOf = ({ target }: Goal) => Math.max(1, target);
/** Ten tips of 0.10 are 1, which plain sums of fractions never reach. */
const inCents = (amount: number) => Math.round(amount * 100) / 100;
const lower = (text: string) => text.trim().toLowerCase();

/** What the streamer's actions learn of a goal. */
const about = ({ id, title, type, current, target }: Goal) => ({
  platform: 'goal',
  goalId: id,
  goalTitle: title,
  goalType: type,
  current,
  target,
});

/**
 * The counters that viewers watch fill up. Their records live in the settings, where a restore or the account may put
 * new ones at any time: they are looked up at every call and changed in place.
 */
export function createGoals({ store, broadcast, emit, runAction }: Deps) {
  const items = () => store.settings.goals.items;
  const counting = () => (store.settings.goals.enabled ? items().filter(({ enabled }) => enabled) : []);
  const find = (id: string) => items().find(goal => goal.id === id);
  /** By platform, as last told. */
  const viewers = new Map<string, number>();

  const show = (goal: Goal) => broadcast('goalUpdate', { goal });

  /** True when the goal has just been reached or lost. */
  function judge(goal: Goal): boolean {
    const isReached = goal.current >= targetOf(goal);
    if (isReached === Boolean(goal.completedAt)) return false;
    goal.completedAt = isReached ? Date.now() : null;
    return true;
  }

  /** Answers whether this reached the goal. */
  function count(goal: Goal, current: number): boolean {
    goal.current = current;
    const turned = judge(goal);
    if (turned) store.persist();
    else store.persistSoon();
    show(goal);
    return turned && Boolean(goal.completedAt);
  }

  /** No action answers to a change that nobody's support made. */
  function changed(goal: Goal) {
    store.persist();
    show(goal);
    return goal;
  }
  const startOver = (goal: Goal) => changed(Object.assign(goal, { current: 0, completedAt: null }));

  function announce(type: string, goal: Goal, delta: number, viewer: Viewer) {
    const percent = Math.min(100, Math.round((100 * goal.current) / targetOf(goal)));
    emit({ type, ...viewer, ...about(goal), percent, delta });
  }

  function complete(goal: Goal, delta: number, viewer: Viewer) {
    announce('goal_complete', goal, delta, viewer);
    if (!goal.onReachedActionId) return;
    runAction(goal.onReachedActionId, { kind: 'event', type: 'goal_complete', ...about(goal) });
  }

  function goOn(goal: Goal) {
    switch (goal.onReached) {
      case 'reset':
        return startOver(goal);
      case 'increase':
        goal.targetBefore ||= goal.target;
        goal.target = Math.min(MOST, targetOf(goal) + Math.max(1, goal.onReachedValue));
        goal.completedAt = null;
        return changed(goal);
      case 'stop':
        goal.enabled = false;
        return changed(goal);
    }
  }

  /** As the streamer has set it, whatever became of it in the last stream. */
  function setBack(goal: Goal) {
    goal.enabled ||= hasStopped(goal);
    if (goal.enabled) goal.target = goal.targetBefore || goal.target;
  }

  function advance(goal: Goal, by: number, viewer: Viewer) {
    const amount = inCents(by);
    if (!amount || !Number.isFinite(amount)) return;
    const current = clamp(inCents(goal.current + amount), 0, Number.MAX_SAFE_INTEGER);
    const reached = count(goal, current);
    announce('goal_progress', goal, amount, viewer);
    if (!reached) return;
    complete(goal, amount, viewer);
    goOn(goal);
  }

  return {
    /** Real events only; a test never comes here. */
    processEvent(message: ShownMessage) {
      if (message.kind !== 'event') return;
      const event = normalize(message) as PlatformEvent;
      for (const goal of counting()) advance(goal, worthOf(event, goal), dueTo(event));
    },
    /** `given`: what the last stream's counts hold of the new one already. */
    beginStream(given: readonly ShownMessage[]) {
      const events = given.map(message => normalize(message) as PlatformEvent);
      if (!store.settings.goals.enabled) return;
      for (const goal of items()) {
        if (goal.resetOnStreamOnline) setBack(goal);
        if (!goal.enabled) continue;
        goal.targetBefore = 0;
        if (!goal.resetOnStreamOnline) continue;
        startOver(goal);
        const amount = inCents(events.reduce((sum, event) => sum + worthOf(event, goal), 0));
        if (!amount || !count(goal, amount)) continue;
        complete(goal, amount, dueTo());
        goOn(goal);
      }
    },

    /** What a goal does next is left out: the next count would undo it. */
    setViewerCount(platform: string, viewerCount: number) {
      const from = lower(platform);
      if (!from) return;
      viewers.set(from, clamp(viewerCount || 0, 0, MOST));
      const total = [...viewers.values()].reduce((sum, some) => sum + some, 0);
      for (const goal of counting()) {
        if (goal.type !== 'viewers') continue;
        const platform = platformOf(goal);
        const now = platform === 'any' ? total : (viewers.get(platform) ?? 0);
        if (now !== goal.current && count(goal, now)) complete(goal, 0, dueTo());
      }
    },

    /** Null when there is no room for another one. */
    create(sent: unknown): Goal | null {
      if (items().length >= sanitizeGoalItems.most) return null;
      const fields = { ...readGoalPatch.defaults, ...readGoalPatch(sent), enabled: true };
      const goal: Goal = {
        id: newId('g'),
        ...fields,
        targetBefore: 0,
        completedAt: null,
        createdAt: Date.now(),
      };
      judge(goal);
      items().push(goal);
      return changed(goal);
    },
    /** This and those below answer null, or false, when there is no such goal. */
    update(id: string, sent: unknown): Goal | null {
      const goal = find(id);
      if (!goal) return null;
      const { target } = goal;
      const stoppedItself = hasStopped(goal);
      Object.assign(goal, readGoalPatch(sent));
      if (goal.target !== target) goal.targetBefore = 0;
      judge(goal);
      // One that is switched off by hand would else come back with the next stream.
      if (hasStopped(goal) && !stoppedItself) goal.completedAt = null;
      return changed(goal);
    },
    remove(id: string): boolean {
      const at = items().findIndex(goal => goal.id === id);
      if (at < 0) return false;
      items().splice(at, 1);
      store.persist();
      broadcast('goalRemove', { goalId: id });
      return true;
    },
    /** Moves a goal by hand or for an action, also a paused one, found by its id or its title. */
    adjust(idOrTitle: string, by: unknown, message?: Readonly<Record<string, unknown>>): Goal | null {
      const wanted = lower(idOrTitle);
      const goal = find(idOrTitle.trim()) ?? items().find(({ title }) => wanted && lower(title) === wanted);
      if (!goal) return null;
      const amount = toNumber(by);
      advance(goal, Number.isNaN(amount) ? 1 : amount, dueTo(message));
      return goal;
    },
    reset(id: string): Goal | null {
      const goal = find(id);
      return goal ? startOver(goal) : null;
    },
  };
}
export type Goals = ReturnType<typeof createGoals>;
