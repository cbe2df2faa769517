import { isList, isObject, itemsOf, type Members, notFalse, own, toText } from '#shared/settings/rules.ts';
import { backup } from '../../../store/index.ts';
import { staysHere } from '../staysHere.ts';

/** They send data off this PC, or play a file that only it has. */
const PC_ONLY = new Set(['http', 'discord_webhook', 'discord_embed', 'play_sound']);
const ACTIONS_MAX = 500;
const STEPS_MAX = 200;

const recordsOf = (list: unknown, most: number) => itemsOf(list).filter(isObject).slice(0, most);
const isPcOnly = (step: Members) => PC_ONLY.has(toText(step.type));
/** In place of a step that another PC or the website can move and delete, and no more. */
const lock = ({ id, type }: Members) => ({ id: toText(id), type, pcOnly: true });
/** The mark is ours: nobody else sets it. */
const unlocked = ({ pcOnly: _, ...step }: Members) => step;

/** Of the rest of the section, such as connections and counters, nothing goes. */
const switchesOf = (section: Members) => ({
  ...(own(section, 'enabled') !== undefined && { enabled: notFalse(section.enabled) }),
  ...(isObject(own(section, 'groupMeta')) && { groupMeta: section.groupMeta }),
});

/** The actions as the website and other PCs see them. */
export function forWeb(section: unknown): unknown {
  if (!isObject(section)) return section;
  const items = recordsOf(section.items, ACTIONS_MAX).map(action => ({
    ...action,
    events: recordsOf(action.events, STEPS_MAX).map(step => (isPcOnly(step) ? lock(step) : unlocked(step))),
  }));
  return { items, ...switchesOf(section) };
}

/** A patch of the section that takes what was changed elsewhere. What only this PC has stays whole. */
export function fromWeb(here: unknown, web: unknown): Members {
  if (!isObject(web)) return {};
  if (!isList(web.items)) return switchesOf(web);
  const known = itemsOf(own(here, 'items')).filter(isObject);
  const keyOf = (step: Members) => `${step.type} ${toText(step.id)}`;
  // Several may have one id: an action that was shared keeps those of its steps.
  const ownSteps = Map.groupBy(
    known.flatMap(({ id, events }) =>
      recordsOf(events, Number.POSITIVE_INFINITY)
        .filter(isPcOnly)
        .map(step => ({ step, actionId: id })),
    ),
    ({ step }) => keyOf(step),
  );
  const taken = new Set<unknown>();

  function take(step: Members, actionId: unknown): Members[] {
    if (!isPcOnly(step)) return [unlocked(step)];
    const mine = ownSteps.get(keyOf(step));
    const left = mine?.filter(one => !taken.has(one));
    const found = left?.find(one => one.actionId === actionId) ?? left?.[0];
    const place = `${actionId} ${keyOf(step)}`;
    // A copy of the placeholder copies no step, and nobody else makes one.
    if (!found && (mine || step.pcOnly !== true || taken.has(place))) return [];
    taken.add(found ?? place);
    // Another PC's own step waits here for its return.
    return [found?.step ?? lock(step)];
  }

  const sent = recordsOf(web.items, ACTIONS_MAX);
  // What is beyond the limits was never seen elsewhere, and stays.
  const items = backup.keepCurrentSecrets(sent, known, staysHere).map(action => {
    const mine = known.find(({ id }) => id === action.id);
    const events = recordsOf(action.events, STEPS_MAX).flatMap(step => take(step, action.id));
    return { ...mine, ...action, events: [...events, ...itemsOf(mine?.events).slice(STEPS_MAX)] };
  });
  const ids = new Set(sent.map(({ id }) => id));
  const unseen = known.slice(ACTIONS_MAX).filter(({ id }) => !ids.has(id));
  return { items: [...items, ...unseen], ...switchesOf(web) };
}
