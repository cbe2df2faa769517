/*
 * Brings saved data and the service's answers into one shape with bounded fields, so that a report
 * from disk and one from the network pass through the same reader.
 */
import { asNumber, asText, type Kept, list, record, toText, truthy } from '#shared/settings/rules.ts';

const count = asNumber(0, Number.MAX_SAFE_INTEGER, 0);
const messages = list(
  Number.MAX_SAFE_INTEGER,
  record({
    id: count,
    fromOwner: truthy,
    body: asText(4000),
    // A time may be a number or text: a number stays as it is, and the rest becomes text.
    at: value => (typeof value === 'number' ? value : toText(value)),
  }),
);
export const readReport = record({
  id: count,
  at: count,
  tried: asText(300),
  message: asText(300),
  status: asText(40, 'open'),
  fixIn: asText(40),
  note: asText(4000),
  fixedAt: count,
  /** The streamer knows that it is fixed. */
  told: truthy,
  messages,
  waiting: asText(40),
  /** The newest question that was announced. */
  heard: count,
});
export const readMessages = (value: unknown) => messages(value) ?? [];
export const readReports = (value: unknown, max: number) => list(max, readReport)(value) ?? [];
export type Report = Kept<typeof readReport>;
