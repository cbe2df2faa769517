import { type Goal, hasStopped, sanitizeGoalItems } from '#shared/settings/goals.ts';
import { isObject, itemsOf, type Members, notFalse, own, toNumber, toText } from '#shared/settings/rules.ts';
import { sanitizeTimerItems } from '#shared/settings/timers.ts';

export const LIVE_KEYS = ['goals', 'timers'] as const;
export type LiveKey = (typeof LIVE_KEYS)[number];
export const isLive = (key: string): key is LiveKey => LIVE_KEYS.some(live => live === key);

const MOST = { goals: sanitizeGoalItems.most, timers: sanitizeTimerItems.most };
/** Where an item stands now. It changes many times a second, and belongs to this PC. */
const LIVE = {
  goals: ['current', 'completedAt', 'targetBefore'],
  timers: ['state', 'endsAt', 'remainingMs'],
};

const itemsIn = (section: unknown) =>
  itemsOf(own(section, 'items')).filter((item): item is Members => isObject(item) && toText(item.id) !== '');
const without = (item: Members, names: readonly string[]) =>
  Object.fromEntries(Object.entries(item).filter(([name]) => !names.includes(name)));

/** As the streamer has set it: what a goal does once it is reached holds on this PC, and for this stream. */
const asSet = (key: LiveKey, item: Members): Members =>
  key === 'goals'
    ? {
        ...item,
        ...(toNumber(item.targetBefore) > 0 && { target: item.targetBefore }),
        ...(hasStopped(item as unknown as Goal) && { enabled: true }),
      }
    : item;

/** What goals or timers are, without where they stand. */
export function forWeb(key: LiveKey, section: unknown): unknown {
  if (!isObject(section)) return section;
  return {
    items: itemsIn(section)
      .slice(0, MOST[key])
      .map(item => without(asSet(key, item), LIVE[key])),
    ...(section.enabled !== undefined && { enabled: notFalse(section.enabled) }),
    ...(isObject(section.overlay) && { overlay: section.overlay }),
  };
}

const targetOf = (item: Members) => Math.max(1, toNumber(item.target) || 1);
const lengthOf = (item: Members) => Math.max(1, Math.floor(toNumber(item.durationSec)) || 300) * 1000;

function newItem(key: LiveKey, item: Members, now: number): Members {
  const createdAt = toNumber(item.createdAt) || now;
  return key === 'goals'
    ? { ...item, current: 0, completedAt: null, createdAt }
    : { ...item, state: 'idle', endsAt: 0, remainingMs: lengthOf(item), createdAt };
}

function changedGoal(mine: Members, web: Members, now: number): Members {
  const before = asSet('goals', mine);
  const isChanged = (name: string) => web[name] !== undefined && web[name] !== before[name];
  const item = { ...mine, ...web };
  if (isChanged('target')) item.targetBefore = 0;
  else item.target = mine.target;
  if (!isChanged('enabled')) item.enabled = mine.enabled;
  // Another target can complete a goal, or take that back.
  const isReached = toNumber(item.current) >= targetOf(item);
  // One that is switched off by hand would else be taken for one that has stopped by itself.
  const isOff = item.onReached === 'stop' && item.enabled === false && item.enabled === web.enabled;
  return { ...item, completedAt: isReached && !isOff ? (item.completedAt ?? now) : null };
}

function changedItem(key: LiveKey, mine: Members, web: Members, now: number): Members {
  if (key === 'goals') return changedGoal(mine, web, now);
  const item: Members = { ...mine, ...web };
  const isNewLength = toNumber(web.durationSec) > 0 && web.durationSec !== mine.durationSec;
  return { ...item, ...(isNewLength && item.state === 'idle' && { remainingMs: lengthOf(item) }) };
}

/** The whole section with what was changed elsewhere. Each item goes on where it stands here. */
export function fromWeb(key: LiveKey, here: unknown, web: unknown, now = Date.now()): unknown {
  if (!isObject(web)) return here;
  const mine = new Map(itemsIn(here).map(item => [toText(item.id), item]));
  const sent = itemsIn(web).slice(0, MOST[key]);
  const items = sent.map(item => {
    const known = mine.get(toText(item.id));
    const plain = without(item, LIVE[key]);
    return known ? changedItem(key, known, plain, now) : newItem(key, plain, now);
  });
  return {
    ...(here as Members),
    items,
    ...(web.enabled !== undefined && { enabled: notFalse(web.enabled) }),
    ...(isObject(web.overlay) && { overlay: { ...(own(here, 'overlay') as Members), ...web.overlay } }),
  };
}

const STATES = ['idle', 'running', 'paused', 'finished'];

/** Where everything stands, for the website to show while the app is closed. */
export function snapshot(settings: unknown, now: number) {
  const timeLeft = ({ state, endsAt, remainingMs }: Members) =>
    Math.max(0, (state === 'running' ? toNumber(endsAt) - now : toNumber(remainingMs)) || 0);
  const byId = (key: LiveKey, view: (item: Members) => object) =>
    Object.fromEntries(itemsIn(own(settings, key)).map(item => [toText(item.id), view(item)]));
  return {
    at: now,
    goals: byId('goals', ({ current, completedAt }) => ({
      current: toNumber(current) || 0,
      completedAt: completedAt || null,
    })),
    timers: byId('timers', timer => ({
      state: STATES.includes(toText(timer.state)) ? timer.state : 'idle',
      remainingMs: timeLeft(timer),
    })),
  };
}
