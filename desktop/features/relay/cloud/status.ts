/*
 * Turns what the service says of its relay into the full shapes that pages read. For each part a
 * sample object holds the blank values, and `completed` joins it with what came in. `wholeStatus`
 * does this for a whole status and treats apart the members whose absence means something: they
 * end up null, undefined or worked out from others instead of blank. Members that no sample names,
 * such as `youtubeLinked`, come through as they were sent. Nothing is remembered between calls.
 */
import { completed } from '#shared/completed.ts';
import type { BrbStatus } from '#shared/contract/brbClips.ts';
import type { CloudRefusal } from '#shared/contract/cloudRelay.ts';
import type { LastObsCheck, ObsCheckRun } from '#shared/contract/obsCheck.ts';
import type { RelayFeedStatus, RelayStatus, SimulcastAbilities } from '#shared/contract/relay.ts';
import type {
  AfterStreamReport,
  ReportHealth,
  ReportPlatform,
  ReportSummary,
} from '#shared/contract/relayReport.ts';
import type { VideoStatus } from '#shared/contract/video.ts';
import { USUAL_OUTPUT } from '#shared/relay/output.ts';
import type { RelayCheckItem } from '#shared/relay/rules/index.ts';
import { cut, isList, isObject, isText, itemsOf, type Members, own, toText } from '#shared/settings/rules.ts';
import type { Settings } from '../../../store/index.ts';

/** As the service tells it: an older one may leave anything out. */
export type CloudRelayStatus = Partial<RelayStatus> & {
  /** "phone" or "video" where the stream comes from no streaming program. */
  ingestSource?: string;
  /** The service is signed in to YouTube itself. */
  youtubeLinked?: boolean;
  /**
   * Its `protection` is overruled by the one of the status itself when the relay hands the
   * settings on.
   */
  settings?: Partial<Settings['relay']>;
  refused?: CloudRefusal | null;
};

/**
 * A feed filled in from this counts as no stream, since it is neither online nor held.
 */
const QUIET: RelayFeedStatus = {
  ready: false,
  online: false,
  since: 0,
  kbps: 0,
  tracks: [''],
  format: null,
  holdingSince: 0,
};
const NO_CLIP: BrbStatus = {
  name: '',
  at: 0,
  made: null,
  ready: false,
  stale: false,
  sourceKept: false,
  job: null,
  obsOutput: null,
};
const NOWHERE: RelayStatus['ingest'] = { server: '', main: '', vertical: '' };
const DESTINATION = {
  id: '',
  platform: '',
  label: '',
  name: '',
  state: '',
  feed: '',
  enabled: false,
  problems: [''],
};
/**
 * A check that came without its state is taken for one that is over, not for one still running.
 */
const OBS_CHECK: ObsCheckRun = {
  state: 'expired',
  test: false,
  startedAt: 0,
  until: 0,
  wrongKey: false,
  error: '',
  finishedAt: 0,
  feeds: {},
};
const LAST_OBS_CHECK: LastObsCheck = { at: 0, ok: false, fixes: 0, warnings: 0, summary: '' };
/**
 * The single entries show what an entry looks like. They are no defaults: an empty list from the
 * service stays empty.
 */
const VIDEOS = {
  library: [{ id: '', name: '', seconds: 0, playSeconds: 0 }],
  schedules: [{ id: '', ids: [''], days: [0], startAt: 0 }],
  target: USUAL_OUTPUT,
};
/**
 * What a service is taken to be able to do where it doesn't say so itself.
 */
const ABILITIES: SimulcastAbilities = {
  takePhones: true,
  pointObs: false,
  runAlone: true,
  playOwnFiles: false,
  tagTitles: false,
  sendOneCopy: true,
  hearEnds: true,
  clipMb: 100,
};
const STATUS = {
  can: ABILITIES,
  feeds: { main: QUIET, vertical: QUIET },
  brb: NO_CLIP,
  ingest: NOWHERE,
};

const PLATFORM: ReportPlatform = {
  id: '',
  platform: '',
  name: '',
  feed: 'main',
  color: '',
  liveMs: 0,
  drops: 0,
  reconnects: 0,
  failed: false,
  stoppedByHand: false,
  mb: 0,
  lastError: '',
};
/**
 * `health` and `viewers` are left out because `wholeReport` has to decide whether they are there
 * at all.
 */
const REPORT: Omit<AfterStreamReport, 'health' | 'viewers'> = {
  startedAt: 0,
  endedAt: 0,
  obsDrops: 0,
  heldMs: 0,
  source: '',
  videos: [''],
  platforms: [PLATFORM],
  ingest: { via: '', protocol: '', app: '', device: '', networks: [''], linksMax: 0, latencyMs: 0 },
  sender: '',
  findings: [{ tone: 'ok', kind: '', text: '' }],
};
const HEALTH: Omit<ReportHealth, 'samples' | 'events'> = {
  sampleMs: 0,
  frozenMs: 0,
  silentMs: 0,
  backupMs: 0,
  watched: false,
  pc: { seen: false, renderPct: 0, encodePct: 0, netPct: 0, cpu: 0 },
};
/**
 * Joined to `HEALTH` only for a report that brings samples; otherwise a summary would seem to have
 * an empty timeline.
 */
const TIMELINE = { samples: [{ t: 0, in: 0, out: {} }], events: [{ at: 0, type: '' }] };
const VIEWERS = { peak: 0, samples: [{ t: 0, n: 0, by: {} }] };

const ITEM = { level: 'info', id: '', title: '', detail: '', action: null };

/** A name has this room on this PC, too. */
const NAME_MAX = 60;
const MESSAGE_MAX = 300;

/**
 * An error that is no object becomes null, so whoever reads it has to tell only these two cases
 * apart. Name and message are cut because their length is up to the service.
 */
export function wholeDestination(destination: unknown): Members {
  const { name, ...rest }: Members = completed(destination, DESTINATION);
  const error = isObject(rest.error)
    ? { ...rest.error, message: cut(toText(rest.error.message), MESSAGE_MAX) }
    : null;
  return { ...rest, name: cut(toText(name), NAME_MAX), error };
}

/**
 * Keeps "there is none" apart from "there is one with gaps": a missing `obsCheck` gives null,
 * while an empty object gives a check in the state "expired".
 */
const ifAny = <Whole>(value: unknown, sample: Whole) => (isObject(value) ? completed(value, sample) : null);

function wholeReport(report: unknown): ReportSummary | null {
  if (!isObject(report)) return null;
  const { health, viewers } = report;
  return {
    ...completed<typeof REPORT, ReportSummary>(report, REPORT),
    // A summary comes without its timeline, and a stream that nobody watched over without any of it.
    ...(isObject(health) && {
      health: completed(health, { ...HEALTH, ...('samples' in health && TIMELINE) }),
    }),
    viewers: ifAny(viewers, VIEWERS),
  };
}

/**
 * The fallback to `plan` applies only where `schedules` is undefined, so an empty list from a
 * newer service is kept. A `plan` of null makes a list with null in it, which comes out of
 * `completed` as an empty one.
 */
function wholeVideo(video: unknown) {
  // Its page says so where the service has none.
  if (!isObject(video) || !isList(video.library)) return undefined;
  // An older one knows a single schedule.
  const { schedules = [video.plan] } = video;
  return completed<typeof VIDEOS, VideoStatus>({ ...video, schedules }, VIDEOS);
}

/**
 * Stands in for `direct` where the service sends no such list. With twitch at "by_obs" and kick at
 * "live", both enabled, it gives just twitch; one that is switched off is passed over.
 */
const sentByObs = ({ destinations }: Members) =>
  itemsOf(destinations)
    .filter(one => own(one, 'state') === 'by_obs' && own(one, 'enabled') === true)
    .map(one => toText(own(one, 'platform')));

/** The service may leave anything out: what pages count on is there all the same. */
export const wholeStatus = (status: Members): CloudRelayStatus => ({
  ...completed<typeof STATUS, CloudRelayStatus>(status, STATUS),
  where: 'cloud',
  destinations: itemsOf(status.destinations).filter(isObject).map(wholeDestination) as never,
  direct: isList(status.direct) ? status.direct.filter(isText) : sentByObs(status),
  obsCheck: ifAny(status.obsCheck, OBS_CHECK),
  lastObsCheck: ifAny(status.lastObsCheck, LAST_OBS_CHECK),
  lastReport: wholeReport(status.lastReport),
  video: wholeVideo(status.video),
});

/** What the service's check says of the stream. */
export const wholeCheck = (check: Members) =>
  completed(check, { ok: false, items: [ITEM], hidden: [''] }) as { ok: boolean; items: RelayCheckItem[] };

/**
 * An entry that is no object is dropped from the list, and the others keep their order. `current`
 * stays null while there is no such report.
 */
export const wholeReports = ({ reports, current }: Members) => ({
  reports: (isList(reports) ? reports : []).map(wholeReport).filter(report => report !== null),
  current: wholeReport(current),
});
