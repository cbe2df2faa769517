import { isList, isObject, isText, itemsOf, type Members, own, toText } from '#shared/settings/rules.ts';
import { hostVariables } from './requestKeys.ts';
import { counterparts, SECRET_MASK } from './secrets.ts';

/** Keys that travel to the address beside them, a password as an answer from which it can be guessed. */
const SENT_TO = new Map([
  ['apiKey', 'host'],
  ['supabaseKey', 'supabaseUrl'],
  ['password', 'host'],
  // Of the Hue bridge: the key to the lights.
  ['username', 'bridgeIp'],
]);

/** A friend's file that names an address of its own must not get this PC's key sent there. */
export function isLuredAway(name: string, incoming: Members, current: unknown) {
  const address = SENT_TO.get(name) ?? '';
  const brought = own(incoming, address);
  return Boolean(brought) && brought !== own(current, address);
}

/** Whether a save would have a stored key sent elsewhere: it brings an address, and leaves the key beside it. */
export function movesKeys(sent: unknown, stored: unknown): boolean {
  // Most of a section stays the same object.
  if (sent === stored) return false;
  if (isList(sent)) {
    const known = counterparts(stored);
    return sent.some((item, index) => movesKeys(item, known(item, index)));
  }
  if (!isObject(sent)) return false;
  /** What isn't a text is no key: the cleaning drops it, and the stored one stays. */
  function stays(name: string) {
    const [key, next] = [own(stored, name), own(sent, name)];
    return isText(key) && key !== '' && (!isText(next) || next === SECRET_MASK || next === key);
  }
  const isNew = (name: string) => own(sent, name) !== undefined && own(sent, name) !== own(stored, name);
  // Behind another port of this PC may be another user's program.
  if ([...SENT_TO].some(([name, address]) => stays(name) && (isNew(address) || isNew('port')))) return true;
  return Object.entries(sent).some(([name, value]) => movesKeys(value, own(stored, name)));
}

const stepsIn = (settings: unknown): Members[] =>
  itemsOf(own(own(settings, 'actions'), 'items'))
    .flatMap(action => itemsOf(own(action, 'events')))
    .filter(isObject);
/** What fills a variable that all viewers share. */
const fillingsIn = (settings: unknown) =>
  stepsIn(settings)
    .filter(({ type, scope }) => type === 'set_var' && scope !== 'user')
    .map(({ name, value }) => ({ name: toText(name).trim(), filling: JSON.stringify([name, value]) }));

/** Whether a save gives another value to a variable that names the website to which an action sends a key. */
export function movesRequests(sent: unknown, stored: unknown): boolean {
  const hosts = new Set(stepsIn(stored).flatMap(hostVariables));
  if (hosts.size === 0) return false;
  const valueIn = (settings: unknown, name: string) => own(own(own(settings, 'actions'), 'variables'), name);
  const isNew = (name: string) =>
    valueIn(sent, name) !== undefined && toText(valueIn(sent, name)) !== toText(valueIn(stored, name));
  const known = new Set(fillingsIn(stored).map(({ filling }) => filling));
  return (
    [...hosts].some(isNew) ||
    fillingsIn(sent).some(({ name, filling }) => hosts.has(name) && !known.has(filling))
  );
}
