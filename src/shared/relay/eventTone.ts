import type { ReportEvent } from '../contract/relayReport.ts';

export type EventTone = 'bad' | 'warn' | 'ok' | 'info';

/** Some say in a field of their own how it went. */
const FIELDS = new Map([
  ['link', 'what'],
  ['closed', 'how'],
  ['platform_health', 'status'],
]);

const TONES: Record<Exclude<EventTone, 'info'>, readonly string[]> = {
  bad: [
    ...['obs_dropped', 'relay_dropped', 'platform_dropped', 'platform_failed', 'pc_behind', 'upload_behind'],
    ...['link timed_out', 'closed timed_out', 'closed silent', 'closed error', 'platform_health bad'],
  ],
  warn: ['try_refused', 'frozen', 'backup_on', 'silent', 'link struggled'],
  ok: [
    ...['obs_back', 'relay_back', 'platform_back', 'pc_ok', 'upload_ok', 'unfrozen', 'backup_off', 'sound'],
    ...['platform_health good', 'platform_health ok'],
  ],
};

/** What one thing that happened during a stream meant for it. */
export function eventTone(event: ReportEvent): EventTone {
  const field = FIELDS.get(event.type);
  const told = field ? `${event.type} ${event[field]}` : event.type;
  return (['bad', 'warn', 'ok'] as const).find(tone => TONES[tone].includes(told)) ?? 'info';
}

/** What a closed timeline says of itself. */
export const countEvents = (events: readonly ReportEvent[]) => ({
  events: events.length,
  problems: events.filter(event => eventTone(event) === 'bad').length,
});
