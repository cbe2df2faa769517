import { isNumber, isObject } from '#shared/settings/rules.ts';
import { BLIP_MS, RESUME_GRACE_MS } from './signs.ts';

/** What is still to come, and how far ahead at most. */
const TO_COME = new Map([
  ['overAt', RESUME_GRACE_MS],
  ['offAt', BLIP_MS],
]);
/** The PC's clock may have been put back: then nothing has happened later than now. */
export const byClock = <Known extends object>(known: Known, now: number): Known =>
  Object.fromEntries(
    Object.entries(known).map(([name, value]) => {
      if (isObject(value)) return [name, byClock(value, now)];
      const isTime = isNumber(value) && name !== 'id';
      return [name, isTime ? Math.min(value, now + (TO_COME.get(name) ?? 0)) : value];
    }),
  ) as Known;
