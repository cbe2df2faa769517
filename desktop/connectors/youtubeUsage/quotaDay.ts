const HOUR_MS = 3_600_000;

const pacific = new Intl.DateTimeFormat('en-US', {
  timeZone: 'America/Los_Angeles',
  hourCycle: 'h23',
  year: 'numeric',
  month: 'numeric',
  day: 'numeric',
  hour: 'numeric',
});
const there = (time: number) =>
  Object.fromEntries(pacific.formatToParts(time).map(({ type, value }) => [type, Number(value)]));

/** When YouTube's allowance of the day ends and the next one begins: at midnight Pacific time. */
export function quotaResetAt(time: number): number {
  const { year = 0, month = 0, day = 0 } = there(time);
  const summer = Date.UTC(year, month - 1, day + 1, 7);
  return there(summer).hour === 0 ? summer : summer + HOUR_MS;
}
