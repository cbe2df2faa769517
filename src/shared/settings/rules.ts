/**
 * The words in which settings are cleaned and everything from outside is read.
 *
 * A rule takes whatever came in and answers what is kept; given nothing, it answers its default. One table of
 * rules is therefore a record's type, its defaults and its cleaning at once:
 *
 *   const readTimer = group({ name: text(80, 'Timer'), minutes: whole(1, 1440, 10) });
 *   const { name, minutes } = readTimer(body);
 */
import { PLATFORM_IDS } from '../platforms/ids.ts';

export type Rule<T> = (value: unknown) => T;

/** A rule that refuses the wrong kind of value: it answers undefined, and what was there before stays. */
export interface Strict<T, Sent = T> {
  (value: unknown): Sent | undefined;
  readonly defaults: T;
}

/** What a rule keeps, once it keeps anything. */
export type Kept<R> = R extends { readonly defaults: infer T }
  ? T
  : R extends Rule<infer T>
    ? NonNullable<T>
    : never;

export type Members = Record<string, unknown>;
/** By platform or event type. */
export type Switches = Record<string, boolean>;

export const everyPlatform = (on: boolean): Switches => Object.fromEntries(PLATFORM_IDS.map(id => [id, on]));

// Readers

export const isText = (value: unknown): value is string => typeof value === 'string';
export const isNumber = (value: unknown): value is number => typeof value === 'number';
export const isSwitch = (value: unknown): value is boolean => typeof value === 'boolean';
export const isList = (value: unknown): value is unknown[] => Array.isArray(value);
export const isObject = (value: unknown): value is Members =>
  typeof value === 'object' && value !== null && !isList(value);

/** The items of a list and the members of an object; what is neither has none. */
export const itemsOf = (value: unknown): unknown[] => (isList(value) ? value : []);
export const membersOf = (value: unknown): Members => (isObject(value) ? value : {});

/** An object's own member. Names from outside may be `constructor` or `__proto__`, which every object inherits. */
export const own = (value: unknown, name: string): unknown =>
  isObject(value) && Object.hasOwn(value, name) ? value[name] : undefined;

/** Makes an own member under any name: viewers may be called "__proto__". */
export function put(target: object, name: string, value: unknown) {
  Object.defineProperty(target, name, { value, writable: true, enumerable: true, configurable: true });
}

const LEVELS_MAX = 32;

/**
 * Nothing of ours is nested so deep. In the settings file each level is indented further: a few kilobytes of brackets
 * from a stranger would fill the disk.
 */
export const isTooDeep = (value: unknown, levels = LEVELS_MAX): boolean =>
  typeof value === 'object' &&
  value !== null &&
  (levels === 0 || Object.values(value).some(inner => isTooDeep(inner, levels - 1)));

export const clamp = (value: number, min: number, max: number): number => Math.min(max, Math.max(min, value));

/** The first characters of a text, never half of an emoji. */
export const cut = (value: string, max: number): string =>
  value.length <= max ? value : value.slice(0, max).replace(/[\uD800-\uDBFF]$/, '');

/** Numeric text counts as its number; null, false and empty text as 0. Lists and objects are no numbers. */
export function toNumber(value: unknown): number {
  if (isNumber(value)) return value;
  return value === null || isText(value) || isSwitch(value) ? Number(value) : Number.NaN;
}

/** Numbers and switches as their text; lists and objects have none. */
export const toText = (value: unknown): string =>
  isText(value) || isNumber(value) || isSwitch(value) ? String(value) : '';

/** Null where there is none; a 0 is one. */
export const textOrNull = (value: unknown): string | null => toText(value) || null;

/** "cmd_" and seven random characters, for records that arrive without an id. */
export const newId = (prefix: string): string =>
  prefix + Array.from(crypto.getRandomValues(new Uint8Array(7)), byte => (byte % 36).toString(36)).join('');

// Rules for one value

export const notFalse: Rule<boolean> = value => value !== false;
export const onlyTrue: Rule<boolean> = value => value === true;
export const truthy: Rule<boolean> = value => Boolean(value);

/** Text, cut; anything else gives the fallback. */
export const text =
  (max: number, fallback = ''): Rule<string> =>
  value =>
    isText(value) ? cut(value, max) : fallback;

/** Text, cut and then trimmed; blank text gives the fallback too. */
export const trimmed =
  (max: number, fallback = ''): Rule<string> =>
  value =>
    text(max)(value).trim() || fallback;

/** Any value as text; what counts as false (also 0) gives the fallback. */
export const asText =
  (max: number, fallback = ''): Rule<string> =>
  value =>
    cut((value ? toText(value) : '') || fallback, max);

/** Any value as a number; what is no number or 0 gives the fallback. */
export const asNumber =
  (min: number, max: number, fallback: number): Rule<number> =>
  value =>
    clamp(toNumber(value) || fallback, min, max);

/** Any value as a whole number. Unlike `asNumber`, 0 stays 0. */
export const whole =
  (min: number, max: number, fallback: number): Rule<number> =>
  value => {
    const number = toNumber(value);
    return Number.isFinite(number) ? clamp(Math.floor(number), min, max) : fallback;
  };

/** One of the choices; anything else gives the fallback, by default the first choice. */
export const oneOf =
  <const T extends string | number>(choices: readonly T[], fallback: NoInfer<T> = choices[0]!): Rule<T> =>
  value =>
    choices.find(choice => choice === value) ?? fallback;

/** An id that is safe in addresses and file names: letters, digits, "_" and "-". */
export const plainId: Rule<string> = value => cut(toText(value), 64).replace(/[^A-Za-z0-9_-]/g, '');

// Rules that refuse

export const strict = <Sent, T = Sent>(rule: Rule<Sent | undefined>, defaults: NoInfer<T>): Strict<T, Sent> =>
  Object.assign((value: unknown) => rule(value), { defaults });

/** Only values that pass the test reach the rule. */
export const when = <T>(test: (value: unknown) => boolean, rule: Rule<T>): Strict<T> =>
  strict(value => (test(value) ? rule(value) : undefined), rule(undefined));

/** A number, held to its bounds. */
export const within = (min: number, max: number, initial: number): Strict<number> =>
  strict(value => {
    const number = toNumber(value);
    return Number.isFinite(number) ? clamp(number, min, max) : undefined;
  }, initial);

/** "#rrggbb" and its kin, or the text that stands for none. `url(…)` would make a style sheet load a picture. */
export const color = (initial = ''): Strict<string> =>
  strict(
    value =>
      isText(value) && (value === initial || /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.test(value))
        ? value
        : undefined,
    initial,
  );

/** A real true or false; no other value counts as one. */
export const onOff = (initial: boolean): Strict<boolean> =>
  strict(value => (isSwitch(value) ? value : undefined), initial);

/** Of the switches that `defaults` names, those that came in. */
export const sentSwitches = (defaults: Switches): Strict<Switches> =>
  strict(
    value =>
      isObject(value)
        ? Object.fromEntries(
            Object.keys(defaults)
              .filter(name => Object.hasOwn(value, name))
              .map(name => [name, Boolean(value[name])]),
          )
        : undefined,
    defaults,
  );

/** The same switches as `defaults`, each as sent or else its default. */
export const switches = (defaults: Switches): Rule<Switches> => {
  const sent = sentSwitches(defaults);
  return value => ({ ...defaults, ...sent(value) });
};

/** The first `most` items, less those that the rule refuses. Pages ask for `most` before they add one. */
export const list = <T>(most: number, rule: Rule<T>, defaults: Exclude<T, undefined>[] = []) =>
  Object.assign(
    strict<Exclude<T, undefined>[]>(
      value =>
        isList(value)
          ? value
              .slice(0, most)
              .map(item => rule(item))
              .filter((item): item is Exclude<T, undefined> => item !== undefined)
          : undefined,
      defaults,
    ),
    { most },
  );

/** The first `max` members of an object with free names, each as `keep` answers it. */
export const mapOf = <T>(
  max: number,
  keep: (value: unknown, name: string) => T | undefined,
  defaults: Record<string, T> = {},
) =>
  strict<Record<string, T>>(
    value =>
      isObject(value)
        ? Object.fromEntries(
            Object.entries(value)
              .slice(0, max)
              .map(([name, member]) => [name, keep(member, name)] as const)
              .filter((entry): entry is [string, T] => entry[1] !== undefined),
          )
        : undefined,
    defaults,
  );

// Rules for objects

type Table = Record<string, Rule<unknown>>;
type Whole<T extends Table> = {
  [K in keyof T]: T[K] extends { readonly defaults: infer D } ? D : ReturnType<T[K]>;
};

/** A fresh copy, since settings are changed in place and a default must never follow. */
export const defaultOf = (rule: Rule<unknown>): unknown =>
  'defaults' in rule ? structuredClone(rule.defaults) : rule(undefined);

/** Every member of the table, each as its rule keeps it or else its default. What is no object counts as empty. */
export const group = <T extends Table>(table: T): Rule<Whole<T>> => {
  const rules = Object.entries(table);
  return value => {
    const kept: Members = {};
    for (const [name, rule] of rules) {
      const member = rule(own(value, name)) ?? defaultOf(rule);
      if (member !== undefined) kept[name] = member;
    }
    return kept as Whole<T>;
  };
};

/** The same for an object that is always saved whole, such as an item of a list; `keep` may drop it. */
export const record = <T extends Table>(table: T, keep: (item: Whole<T>) => boolean = () => true) => {
  const read = group(table);
  return strict<Whole<T>>(value => {
    const item = isObject(value) ? read(value) : undefined;
    return item && keep(item) ? item : undefined;
  }, read({}));
};
