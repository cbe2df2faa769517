/**
 * Sections of the settings. Each is one table whose members are plain defaults or rules: a saved value is brought
 * to the type of its default, and lists of records or maps with free names have a rule of their own. What the
 * table doesn't name is never stored.
 */
import {
  clamp,
  cut,
  defaultOf,
  isList,
  isObject,
  isText,
  type Members,
  type Rule,
  strict,
  toNumber,
} from './rules.ts';

/** Room for a picture written out as a data address. */
export const STRING_MAX_LEN = 2_000_000;
export const ARRAY_MAX_LEN = 200;
export const NUMBER_MIN = -100_000;
export const NUMBER_MAX = 100_000;

type Scalar = string | number | boolean;

export function coerceScalar(value: unknown, expectedType: string): Scalar | undefined {
  if (expectedType === 'boolean') return Boolean(value);
  if (expectedType === 'number') {
    const number = toNumber(value);
    return Number.isFinite(number) ? clamp(number, NUMBER_MIN, NUMBER_MAX) : undefined;
  }
  if (expectedType !== 'string' || !isText(value)) return undefined;
  // Half a picture is no picture: refused, so that the stored one stays.
  if (value.length > STRING_MAX_LEN && value.startsWith('data:')) return undefined;
  return cut(value, STRING_MAX_LEN);
}

/** `schema` is a default, or a rule. Answers undefined for what is refused. */
function sanitizeValue(value: unknown, schema: unknown): unknown {
  if (typeof schema === 'function') return schema(value);
  if (isObject(schema)) return sanitizeAgainstSchema(value, schema);
  if (!isList(schema)) return coerceScalar(value, typeof schema);
  if (!isList(value)) return undefined;
  const itemType = schema.length ? typeof schema[0] : 'string';
  return value
    .slice(0, ARRAY_MAX_LEN)
    .map(item => coerceScalar(item, itemType))
    .filter(item => item !== undefined);
}

/** Only members that came in: a save of one key must leave its neighbours alone. */
function sanitizeAgainstSchema(value: unknown, schema: object): Members | undefined {
  if (!isObject(value)) return undefined;
  const clean: Members = {};
  for (const [name, declared] of Object.entries(schema)) {
    if (!Object.hasOwn(value, name) || value[name] === undefined) continue;
    const kept = sanitizeValue(value[name], declared);
    if (kept !== undefined) clean[name] = kept;
  }
  return clean;
}

/** Any part of `T`, to any depth. A list is always sent whole. */
export type Part<T> = T extends readonly unknown[]
  ? T
  : T extends object
    ? { [K in keyof T]?: Part<T[K]> }
    : T;

/** The defaults that a table of plain values and rules stands for. */
export type Defaults<T> = T extends { readonly defaults: infer D }
  ? D
  : T extends Rule<infer D>
    ? D
    : T extends readonly unknown[]
      ? T
      : T extends object
        ? { [K in keyof T]: Defaults<T[K]> }
        : T;

function defaultsOf(schema: unknown): unknown {
  if (typeof schema === 'function') return defaultOf(schema as Rule<unknown>);
  if (!isObject(schema)) return structuredClone(schema);
  return Object.fromEntries(
    Object.entries(schema)
      .map(([name, member]) => [name, defaultsOf(member)])
      .filter(([, value]) => value !== undefined),
  );
}

/** An object that is saved in parts. */
export const section = <T extends Members>(table: T) =>
  strict<Part<Defaults<T>>, Defaults<T>>(
    value => sanitizeAgainstSchema(value, table) as Part<Defaults<T>> | undefined,
    defaultsOf(table) as Defaults<T>,
  );
