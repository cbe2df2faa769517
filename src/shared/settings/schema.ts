/**
 * The defaults as a schema: a saved value is brought to the type of its default, and what the defaults don't
 * declare is dropped. Objects stay partial, since a save of one key must leave its neighbours alone.
 */
import { clamp, cut, isList, isObject, isText, type Members, own, TEXT_MAX, toNumber } from './rules.ts';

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
  // Half a picture is no picture: refused, the stored one stays.
  if (value.length > TEXT_MAX && value.startsWith('data:')) return undefined;
  return cut(value, TEXT_MAX);
}

export function sanitizeValue(value: unknown, schema: unknown): unknown {
  if (isObject(schema)) return sanitizeAgainstSchema(value, schema);
  if (!isList(schema)) return coerceScalar(value, typeof schema);
  if (!isList(value)) return undefined;
  // An empty default is a list of texts. Lists of records have rules of their own.
  const itemType = schema.length ? typeof schema[0] : 'string';
  return value
    .slice(0, ARRAY_MAX_LEN)
    .map(item => coerceScalar(item, itemType))
    .filter(item => item !== undefined);
}

export function sanitizeAgainstSchema(value: unknown, schema: object): Members | undefined {
  if (!isObject(value)) return undefined;
  const clean: Members = {};
  for (const [name, declared] of Object.entries(schema)) {
    if (!Object.hasOwn(value, name)) continue;
    const kept = sanitizeValue(own(value, name), declared);
    if (kept !== undefined) clean[name] = kept;
  }
  return clean;
}
