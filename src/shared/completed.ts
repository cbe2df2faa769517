import {
  isList,
  isNumber,
  isObject,
  isSwitch,
  isText,
  itemsOf,
  membersOf,
  own,
  toText,
} from './settings/rules.ts';

/**
 * What came from outside, made whole: each member of the sample is there, and of its kind. A list is read by the sample's
 * first item; null stands for whatever may be missing. All that the sample doesn't name stays as it came.
 */
export function completed<Sample, Whole = Sample>(value: unknown, sample: Sample): Whole;
export function completed(value: unknown, sample: unknown): unknown {
  if (isList(sample)) {
    if (sample.length === 0) return itemsOf(value);
    const [one] = sample;
    return itemsOf(value)
      .filter(item => isObject(item) === isObject(one))
      .map(item => completed(item, one));
  }
  if (isObject(sample)) {
    const parts = Object.entries(sample).map(([name, part]) => [name, completed(own(value, name), part)]);
    return { ...membersOf(value), ...Object.fromEntries(parts) };
  }
  if (isText(sample)) return toText(value) || sample;
  if (isNumber(sample)) return isNumber(value) ? value : sample;
  return isSwitch(sample) ? (isSwitch(value) ? value : sample) : (value ?? sample);
}
