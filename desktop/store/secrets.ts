import { SECRET_MASK } from '#shared/secretMask.ts';
import { isList, isObject, isText, type Members, membersOf, own, toText } from '#shared/settings/rules.ts';
import { maskText, unmaskKeys } from './requestKeys.ts';
import { isMasked } from './secretNames.ts';

export { SECRET_MASK };

/**
 * Answers a value to put in a member's place, or undefined to look inside it. `parent` is the name under which
 * the holder stands, `path` the names on the way to the member. The items of a list have no name.
 */
export type Change = (value: unknown, name: string, parent: string, path: string) => unknown;

/** List items are named by their id, so that a reordered list keeps its paths. */
export const itemName = (item: unknown, index: string) => toText(own(item, 'id')) || index;

/** What stays as it was stays the same object: a settings tree is megabytes, its secrets are a few. */
export function replaceMembers<T>(node: T, parent: string, path: string, change: Change): T {
  if (typeof node !== 'object' || node === null) return node;
  const inList = isList(node);
  let copy: Members | null = null;
  for (const name of Object.keys(node)) {
    const value = (node as Members)[name];
    const here = `${path}.${inList ? itemName(value, name) : name}`;
    const changed = change(value, inList ? '' : name, parent, here);
    const next =
      changed === undefined ? replaceMembers(value, inList ? parent : name, here, change) : changed;
    if (next === value) continue;
    copy ??= (inList ? [...node] : { ...node }) as Members;
    copy[name] = next;
  }
  return (copy ?? node) as T;
}

/** Streamers tell this one by its ends: they may have several. */
const SHOWN_IN_PART = 'signApiKey';
const DOTS = '••••';

const inPart = (secret: string) =>
  secret.length > 14
    ? secret.slice(0, 6) + DOTS + DOTS + secret.slice(-4)
    : secret.slice(0, 4) + '•'.repeat(Math.max(DOTS.length, secret.length - 4));

/** What a page was shown comes back unchanged, perhaps from before the secret was replaced. */
const isShown = (value: unknown, name: string) =>
  value === SECRET_MASK || (name === SHOWN_IN_PART && isText(value) && value.includes(DOTS));

export const maskMember: Change = (value, name, parent) => {
  if (!isText(value) || value === '' || !isMasked(name, parent)) return maskText(value, name, parent);
  return name === SHOWN_IN_PART ? inPart(value) : SECRET_MASK;
};

/** Shares all that holds no secret with the stored tree: for sending, not for changing. */
export const maskSecrets = <T>(node: T, parent = ''): T => replaceMembers(node, parent, '', maskMember);

const without = (section: unknown, name: string) => {
  const { [name]: _removed, ...rest } = membersOf(section);
  return rest;
};
const isSet = (value: unknown) => isText(value) && value !== '';

/**
 * The settings less the secrets that pages don't even see masked, and less what grows with the audience. Pages get a
 * flag where they need one, and ask for the viewers that they show.
 */
export function withoutHidden<T extends object>(settings: T): T {
  const safe: Members = {
    ...settings,
    analytics: {
      ...without(own(settings, 'analytics'), 'claudeApiKey'),
      claudeApiKeyConfigured: isSet(own(own(settings, 'analytics'), 'claudeApiKey')),
    },
  };
  const bot = own(settings, 'sendaroBot');
  const autoMod = own(bot, 'autoMod');
  const ai = own(autoMod, 'ai');
  if (isObject(ai)) {
    const safeAi = { ...without(ai, 'apiKey'), aiApiKeyConfigured: isSet(ai.apiKey) };
    safe.sendaroBot = { ...(bot as Members), autoMod: { ...(autoMod as Members), ai: safeAi } };
  }
  if (isObject(safe.chatShare)) safe.chatShare = without(safe.chatShare, 'key');
  if (isObject(safe.actions)) safe.actions = without(safe.actions, 'userVariables');
  return safe as T;
}

/** Finds the stored item that a sent one speaks of: by id where it has one, since pages reorder their lists. */
export function counterparts(stored: unknown): (item: unknown, index: number) => unknown {
  if (!isList(stored)) return () => undefined;
  const byId = new Map(stored.map(item => [own(item, 'id'), item]));
  return (item, index) => {
    const id = own(item, 'id') ?? null;
    return id === null ? stored[index] : byId.get(id);
  };
}

/** Puts the stored secrets back where a page sent the mask. Where nothing is stored, the mask becomes empty. */
export function unmaskSecrets<T>(patch: T, cur: unknown, alt?: unknown, parent = '', root = cur): T {
  if (isList(patch)) {
    const inCur = counterparts(cur);
    const inAlt = counterparts(alt);
    return patch.map((item, index) => {
      const stored = inCur(item, index);
      return unmaskSecrets(unmaskKeys(item, '', parent, stored), stored, inAlt(item, index), parent, root);
    }) as T;
  }
  if (!isObject(patch)) return patch;

  const stored = (name: string) => {
    const found = [own(cur, name), own(alt, name)].find(isText) ?? '';
    return found === SECRET_MASK ? '' : found;
  };
  const members = Object.entries(patch).map(([name, value]) => {
    if (isShown(value, name)) return [name, stored(name)];
    // A profile's overrides mirror the settings: one made from them takes their secrets along.
    const fallback = parent === 'chatProfiles' && name === 'overrides' ? root : own(alt, name);
    const here = own(cur, name);
    return [name, unmaskSecrets(unmaskKeys(value, name, parent, here), here, fallback, name, root)];
  });
  return Object.fromEntries(members) as T;
}

/** For routes that take one secret from a page. */
export const unmaskValue = <T>(value: T, stored: unknown): T | string =>
  value === SECRET_MASK ? (isText(stored) ? stored : '') : value;
