/*
 * Follows how well picture, sound and computer do, and writes it into the recording it is given:
 * summed times, worst values and pairs of on and off events. followHealth runs at each status and
 * obsFigures only when a sample is due. Both pass through turn, which keeps the start of each
 * condition in the recording, so an event is noted only when a condition changes.
 */
import type { HealthSample } from '#shared/contract/relayReport.ts';
import { noteEvent, type ObsCounters, type Recording, type ReportedStatus } from './recording.ts';

export type Condition = 'frozen' | 'silent' | 'backup' | 'pc' | 'upload';

/**
 * The findings look events up by these strings, so a new name here needs the same change there.
 */
const EVENTS: Record<Condition, [on: string, off: string]> = {
  frozen: ['frozen', 'unfrozen'],
  silent: ['silent', 'sound'],
  backup: ['backup_on', 'backup_off'],
  pc: ['pc_behind', 'pc_ok'],
  upload: ['upload_behind', 'upload_ok'],
};
/** Of its frames, in percent. */
const BEHIND = 5;

/**
 * A start of 0 means the condition is off. Turned on at 1000 and off at 4000, it notes the off
 * event with 3000 ms; a repeated state notes nothing.
 */
function turn(recording: Recording, condition: Condition, isOn: boolean, at: number, fields: object) {
  const since = recording.conditions[condition] ?? 0;
  const [on, off] = EVENTS[condition];
  if (isOn === since > 0) return;
  recording.conditions[condition] = isOn ? at : 0;
  noteEvent(recording, isOn ? { at, type: on, ...fields } : { at, type: off, ...fields, ms: at - since });
}

/** Whether picture and sound of the main feed were well, where somebody watched them. */
export function followHealth(recording: Recording, status: ReportedStatus, at: number, passed: number) {
  const { health, conditions } = recording;
  if (status.watching) health.watched = true;
  const { frozenSince, silentSince, backupSince } = status.feeds.main ?? {};
  const seen = [
    ['frozen', 'frozenMs', frozenSince],
    ['silent', 'silentMs', silentSince],
    ['backup', 'backupMs', backupSince],
  ] as const;
  for (const [condition, sum, since] of seen) {
    // Adds the time before the turn, so a stretch counts by the state it began with. Noticed at 10
    // s and gone at 12 s, a freeze adds 2 seconds.
    if (conditions[condition]) health[sum] += passed;
    turn(recording, condition, Boolean(since), at, { feed: 'main' });
  }
}

const oneDecimal = (value: number) => Math.round(value * 10) / 10;
const amount = (value: unknown) => (Number.isFinite(value) ? Number(value) : 0);

/** What share of its frames OBS missed since the last sample. Its counters begin anew with each stream. */
function missed(now: ObsCounters, before: ObsCounters): [render: number, encode: number, net: number] | null {
  // The counters run on, so only differences tell of this sample: lagged from 10 to 16 while the
  // total goes from 1000 to 1120 is 6 of 120, or 5%.
  const pairs = [
    [now.render.lagged, now.render.total, before.render.lagged, before.render.total],
    [now.encode.skipped, now.encode.total, before.encode.skipped, before.encode.total],
    [now.net.dropped, now.net.total, before.net.dropped, before.net.total],
  ].map(([lost, total, lostBefore, totalBefore]) => ({
    lost: amount(lost) - amount(lostBefore),
    total: amount(total) - amount(totalBefore),
  }));
  // A total that went down means the counters restarted, and no share can be told from that pair.
  if (pairs.some(({ total }) => total < 0)) return null;
  return pairs.map(({ lost, total }) => (total > 0 ? oneDecimal((Math.max(0, lost) * 100) / total) : 0)) as [
    number,
    number,
    number,
  ];
}

/** What OBS says of itself, for one sample. */
export function obsFigures(
  recording: Recording,
  pc: ObsCounters | undefined,
  at: number,
): Partial<HealthSample> {
  if (!pc?.render) return {};
  const worst = recording.health.pc;
  const before = recording.obsBefore;
  // Replaced even when no shares come of it, so the next sample compares with the newest counters.
  // The first sample only sets this base.
  recording.obsBefore = pc;
  worst.seen = true;
  const shares = before && missed(pc, before);
  const figures: Partial<HealthSample> = {};
  if (shares) {
    const [pr, pe, pn] = shares;
    Object.assign(figures, { pr, pe, pn });
    worst.renderPct = Math.max(worst.renderPct, pr);
    worst.encodePct = Math.max(worst.encodePct, pe);
    worst.netPct = Math.max(worst.netPct, pn);
    const slow = Math.max(pr, pe);
    turn(recording, 'pc', slow >= BEHIND, at, slow >= BEHIND ? { detail: `${slow}% of frames missed` } : {});
    turn(recording, 'upload', pn >= BEHIND, at, pn >= BEHIND ? { detail: `${pn}% of frames dropped` } : {});
  }
  if (Number.isFinite(pc.cpu)) {
    figures.cpu = Math.round(pc.cpu!);
    worst.cpu = Math.max(worst.cpu, figures.cpu);
  }
  if (amount(pc.fps) > 0) figures.fps = oneDecimal(pc.fps!);
  return figures;
}
