/**
 * The words in which settings are cleaned and everything from outside is read.
 *
 * A rule takes whatever came in and answers what is kept; given nothing, it answers its default. One table of
 * rules is therefore a record's type, its defaults and its cleaning at once:
 *
 *   const readTimer = group({ name: text(80, 'Timer'), minutes: whole(1, 1440, 10) });
 *   const { name, minutes } = readTimer(body);
 *
 * A rule that refuses a value answers undefined: the member or list item is then left out.
 */
export type Rule<T> = (value: unknown) => T;
/** What a rule keeps, once it keeps anything. */
export type Kept<R extends Rule<unknown>> = NonNullable<ReturnType<R>>;

export type Members = Record<string, unknown>;
type Table = Record<string, Rule<unknown>>;
type Whole<T extends Table> = { [K in keyof T]: ReturnType<T[K]> };
type Carried<T extends Table> = { [K in keyof T]?: Exclude<ReturnType<T[K]>, undefined> };

/** The longest text that any setting holds: a picture written out as a data address. */
export const TEXT_MAX = 2_000_000;

// Readers

export const isText = (value: unknown): value is string => typeof value === 'string';
export const isNumber = (value: unknown): value is number => typeof value === 'number';
export const isSwitch = (value: unknown): value is boolean => typeof value === 'boolean';
export const isList = (value: unknown): value is unknown[] => Array.isArray(value);
export const isObject = (value: unknown): value is Members =>
  typeof value === 'object' && value !== null && !isList(value);

/** An object's own member. Names from outside may be `constructor` or `__proto__`, which every object inherits. */
export const own = (value: unknown, name: string): unknown =>
  isObject(value) && Object.hasOwn(value, name) ? value[name] : undefined;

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

/** Lets a rule see only values that pass the test, and refuses the others. */
export const when =
  <T>(test: (value: unknown) => boolean, rule: Rule<T>): Rule<T | undefined> =>
  value =>
    test(value) ? rule(value) : undefined;

// Rules for objects and lists

const read = <T extends Table>(table: T, value: unknown) =>
  Object.fromEntries(Object.entries(table).map(([name, rule]) => [name, rule(own(value, name))])) as Whole<T>;

/** Every member of the table; what isn't an object counts as an empty one. */
export const group =
  <T extends Table>(table: T): Rule<Whole<T>> =>
  value =>
    read(table, value);

/** An item of a list: refused when it isn't an object, or when `keep` says so. */
export const record =
  <T extends Table>(table: T, keep: (item: Whole<T>) => boolean = () => true): Rule<Whole<T> | undefined> =>
  value => {
    if (!isObject(value)) return undefined;
    const item = read(table, value);
    return keep(item) ? item : undefined;
  };

/** Only the members that came in, so that a partial save never resets the rest. */
export const carried =
  <T extends Table>(table: T): Rule<Carried<T> | undefined> =>
  value =>
    isObject(value)
      ? (Object.fromEntries(
          Object.entries(table)
            .filter(([name]) => own(value, name) !== undefined)
            .map(([name, rule]) => [name, rule(value[name])])
            .filter(([, kept]) => kept !== undefined),
        ) as Carried<T>)
      : undefined;

/** The first `max` items, less those that the rule refuses. What isn't a list gives an empty one. */
export const list =
  <T>(max: number, rule: Rule<T>): Rule<Exclude<T, undefined>[]> =>
  value =>
    isList(value)
      ? value
          .slice(0, max)
          .map(item => rule(item))
          .filter((item): item is Exclude<T, undefined> => item !== undefined)
      : [];

/** The same switches as `defaults`, each as sent or else its default. */
export const switches =
  <T extends Record<string, boolean>>(defaults: T): Rule<T> =>
  value => ({ ...defaults, ...sentSwitches(defaults)(value) });

/** Of the switches that `defaults` names, those that came in. */
export const sentSwitches =
  <T extends Record<string, boolean>>(defaults: T): Rule<Partial<T>> =>
  value =>
    Object.fromEntries(
      Object.keys(defaults)
        .filter(name => isObject(value) && Object.hasOwn(value, name))
        .map(name => [name, Boolean(own(value, name))]),
    ) as Partial<T>;
