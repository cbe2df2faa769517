import {
  isList,
  isObject,
  isText,
  itemsOf,
  type Members,
  membersOf,
  own,
  toText,
} from '#shared/settings/rules.ts';
import { namesHost } from '../lib/viewersWords.ts';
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
/** What changes a variable. An increment does, too: "192.168.1.5" becomes a number, which is an address as well. */
const fillingsIn = (settings: unknown) =>
  stepsIn(settings)
    .filter(({ type }) => type === 'set_var' || type === 'increment_var')
    .map(({ type, scope, name, value, by }) => ({
      name: `${scope === 'user' ? 'user.' : ''}var.${toText(name).trim()}`,
      template: type === 'set_var' ? toText(value) : '',
      filling: JSON.stringify([type, name, value, by]),
    }));

const VARIABLE = /\{\s*((?:user\.)?var\.[^{}"]*)\}/g;

/** The variables that name the website to which an action sends a key, be it by way of another one. */
export function variablesOfHosts(settings: unknown): ReadonlySet<string> {
  const fillings = fillingsIn(settings);
  const names = new Set(
    stepsIn(settings)
      .flatMap(hostVariables)
      .map(name => `var.${name}`),
  );
  // What is found on the way is gone through as well.
  for (const filled of names) {
    for (const { template } of fillings.filter(({ name }) => name === filled)) {
      for (const { 1: name = '', index } of template.matchAll(VARIABLE)) {
        if (!namesHost(template.slice(0, index))) names.add(name.trimEnd());
      }
    }
  }
  return names;
}

/** Whether a save gives another value to a variable that names the website to which an action sends a key. */
export function movesRequests(sent: unknown, stored: unknown): boolean {
  const hosts = variablesOfHosts(stored);
  if (hosts.size === 0) return false;
  const [now, before] = [own(sent, 'actions'), own(stored, 'actions')];
  const isNew = (name: string, values: unknown, known: unknown) =>
    own(values, name) !== undefined && toText(own(values, name)) !== toText(own(known, name));
  function isSet(host: string) {
    const name = host.replace(/^(?:user\.)?var\./, '');
    if (host.startsWith('var.')) return isNew(name, own(now, 'variables'), own(before, 'variables'));
    const viewers = Object.entries(membersOf(own(now, 'userVariables')));
    return viewers.some(([viewer, values]) => isNew(name, values, own(own(before, 'userVariables'), viewer)));
  }
  const known = new Set(fillingsIn(stored).map(({ filling }) => filling));
  return (
    [...hosts].some(isSet) ||
    fillingsIn(sent).some(({ name, filling }) => hosts.has(name) && !known.has(filling))
  );
}
