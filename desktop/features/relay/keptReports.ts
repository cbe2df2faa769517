import type { AfterStreamReport, ReportSummary } from '#shared/contract/relayReport.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import { countEvents } from '#shared/relay/eventTone.ts';
import { wasTroubled } from '#shared/relay/reportTrouble.ts';
import { isList, isObject, itemsOf, own, toNumber } from '#shared/settings/rules.ts';
import type { Stream } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import type { Keeper } from '../../lib/keeper.ts';
import { createReport, type Recording, type ReportedStatus, recordingOf, summary } from './report/index.ts';

const MOST = 30;
/** As much of a report as a crash may cost. */
const NOTE_MS = 10_000;
const NOTHING: ReportedStatus = { feeds: {}, destinations: [] };

type Running = Pick<Stream, 'id' | 'startedAt' | 'isOver'>;

/** Older versions finished the report at each quit, also of a stream that goes on. */
const filedTooSoon = (newest: AfterStreamReport | undefined, stream: Running | null) =>
  newest?.health && stream && !stream.isOver && newest.endedAt > stream.startedAt
    ? recordingOf(newest, stream.id)
    : null;

/** Whoever reads half a part would fail over it, at each start. Older versions lack whole ones. */
const isWhole = (saved: unknown): saved is AfterStreamReport =>
  isObject(saved) &&
  toNumber(saved.startedAt) > 0 &&
  (!saved.platforms || (isList(saved.platforms) && saved.platforms.every(isObject))) &&
  (!saved.health ||
    (isList(own(saved.health, 'events')) && itemsOf(own(saved.health, 'events')).every(isObject)));

const isRecording = (saved: unknown) =>
  isWhole(saved) &&
  isList(saved.platforms) &&
  isList(own(saved.health, 'samples')) &&
  isObject(saved.viewers) &&
  isObject(saved.ingest);

interface Deps {
  keeper: Keeper;
  /** The one that runs, or the last one. */
  stream: () => Running | null;
  /** What comes in now is a private test. */
  isPrivate: () => boolean;
  /** Tells the streamer. */
  notify(text: string, tone: 'error' | 'info'): void;
  /** Another report is complete. */
  onKept(): void;
  t: Translate;
  tp: TranslateCount;
}

/** How the last streams went, the newest first. */
export function createKeptReports({ keeper, stream, isPrivate, notify, onKept, t, tp }: Deps) {
  const file = keeper.file({
    name: 'relay/reports.json',
    area: 'relay',
    subject: 'streams',
    asideAs: at => `.corrupt-${at}`,
    holds: 'list',
    content: () => kept,
  });
  let kept: readonly AfterStreamReport[] = itemsOf(file.load()).filter(isWhole);
  /** Of a stream that may still go on after a restart. */
  const openFile = keeper.file({
    name: 'relay/open-report.json',
    area: 'relay',
    holds: 'object or null',
    content: () => report.saved() ?? untold ?? (mayGoOn(report.last()?.streamId) ? report.last() : null),
  });
  const open: unknown = openFile.load();
  const left: Recording | null = isRecording(open) ? (open as Recording) : filedTooSoon(kept[0], stream());
  /** When the running one was noted there; 0 while none runs. */
  let notedAt = 0;
  const mayGoOn = (id = 0) => id > 0 && stream()?.id === id && !stream()!.isOver;
  const report = createReport(left, ({ streamId }) => mayGoOn(streamId));
  /** Its picture has ended, and the streamer hears of it once the stream is over. */
  let untold = left;
  let last: ReportSummary | null = null;

  function keep(list: readonly AfterStreamReport[]) {
    kept = list.slice(0, MOST);
    const [newest] = kept;
    if (!newest) return;
    // Those of older versions have none.
    const { samples: _samples, events, ...health } = newest.health ?? { events: [] };
    last = { ...newest, health: { ...health, counts: countEvents(events) } };
  }

  keep(kept);
  let saved = Promise.resolve();

  const others = (...starts: readonly (number | undefined)[]) =>
    kept.filter(({ startedAt }) => !starts.includes(startedAt));

  function tellWhenOver() {
    if (!untold || mayGoOn(untold.streamId)) return;
    const { startedAt } = untold;
    untold = null;
    openFile.changed();
    void saved.then(() => {
      const finished = kept.find(one => one.startedAt === startedAt);
      if (!finished) return;
      const isTroubled = finished.platforms.some(wasTroubled);
      notify(summary(finished, { t, tp }), isTroubled ? 'error' : 'info');
      onKept();
    });
  }

  function take(status: ReportedStatus, at: number) {
    const before = report.startedAt();
    const finished = guard('relay', 'report', () => report.update(status, at));
    const startedAt = finished?.startedAt ?? report.startedAt();
    // What broke off earlier was kept by the old clock.
    if (before && startedAt && startedAt !== before)
      keep(kept.map(one => (one.startedAt === before ? { ...one, startedAt } : one)));
    // The same stream is back.
    if (untold && report.startedAt() === untold.startedAt) untold = null;
    const ended = report.last();
    if (ended) ended.streamId ??= stream()?.id ?? 0;
    if (finished) {
      untold = ended;
      keep([finished, ...others(finished.startedAt)]);
      saved = file.saveNow();
    }
    const isRunning = report.isRunning();
    if (isRunning ? at - notedAt < NOTE_MS : notedAt === 0) return;
    notedAt = isRunning ? at : 0;
    openFile.changed();
  }
  if (left && !left.endedAt) {
    const lost = t(
      'Sendaro closed or crashed in the middle of your stream, so your viewers lost the picture.',
    );
    take({ ...NOTHING, senderTrouble: { relay_lost: lost } }, left.lastAt);
  }

  /** Each state of the relay, as long as it runs. */
  function follow(status: ReportedStatus, at = Date.now()) {
    // The stream begins once viewers have it.
    take(isPrivate() ? NOTHING : status, at);
    tellWhenOver();
  }

  return {
    follow,
    all() {
      const current = report.current();
      return { reports: others(current?.startedAt), current };
    },
    /** Without one whose stream may go on. */
    complete: () => others(report.startedAt(), untold?.startedAt),
    /** Without its timeline: every page is sent it, several times a second. */
    last: () => last,
    /** Once the last one is on disk. */
    saved: () => saved,
    /** At the quit: the next start may find the same stream. */
    async end() {
      if (report.isRunning()) follow(NOTHING);
      await saved;
      if (openFile.isWaiting()) await openFile.saveNow();
    },
  };
}
export type Reports = ReturnType<typeof createKeptReports>;
