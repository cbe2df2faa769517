import { renameSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { AfterStreamReport, ReportSummary } from '#shared/contract/relayReport.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import { countEvents } from '#shared/relay/eventTone.ts';
import { wasTroubled } from '#shared/relay/reportTrouble.ts';
import type { Stream } from '../../hub/index.ts';
import { readJson, writeJson } from '../../lib/files.ts';
import { guard } from '../../lib/guard.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { createReport, type Recording, type ReportedStatus, summary } from './report/index.ts';

const MOST = 30;

interface Deps {
  folder: string;
  /** The one that runs, or the last one. */
  stream: () => Pick<Stream, 'id' | 'isOver'> | null;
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
export function createKeptReports({ folder, stream, isPrivate, notify, onKept, t, tp }: Deps) {
  const file = join(folder, 'reports.json');
  /** Of a stream that may still go on after a restart. */
  const openFile = join(folder, 'open-report.json');
  const left = readJson(openFile, 'relay') as Recording | null;
  const mayGoOn = (id = 0) => id > 0 && stream()?.id === id && !stream()!.isOver;
  const report = createReport(left, ({ streamId }) => !isPrivate() && mayGoOn(streamId));
  /** Its picture has ended, and the streamer hears of it once the stream is over. */
  let untold = left;
  let kept: AfterStreamReport[] = [];
  let last: ReportSummary | null = null;

  function keep(list: AfterStreamReport[]) {
    kept = list.slice(0, MOST);
    const [newest] = kept;
    if (!newest) return;
    const { samples: _samples, events, ...health } = newest.health;
    last = { ...newest, health: { ...health, counts: countEvents(events) } };
  }

  /** What can't be read is set aside: the next save would destroy it. */
  async function load() {
    try {
      const saved = JSON.parse(await readFile(file, 'utf8'));
      if (Array.isArray(saved)) keep([...kept, ...saved]);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return;
      const aside = `${file}.corrupt-${Date.now()}`;
      console.warn(`[relay] the reports can't be read (${messageOf(error)}), they are kept as ${aside}`);
      guard('relay', 'setting the reports aside', () => renameSync(file, aside));
    }
  }
  const loaded = load();
  let saved = loaded;

  const others = (startedAt = 0) => kept.filter(one => one.startedAt !== startedAt);

  function tellWhenOver() {
    if (!untold || mayGoOn(untold.streamId)) return;
    const { startedAt } = untold;
    untold = null;
    void saved.then(() => {
      const finished = kept.find(one => one.startedAt === startedAt);
      if (!finished) return;
      const isTroubled = finished.platforms.some(wasTroubled);
      notify(summary(finished, { t, tp }), isTroubled ? 'error' : 'info');
      onKept();
    });
  }

  /** Each state of the relay, as long as it runs. */
  function follow(status: ReportedStatus, at?: number) {
    const finished = guard('relay', 'report', () => report.update(status, at));
    // The same stream is back.
    if (untold && report.current()?.startedAt === untold.startedAt) untold = null;
    const ended = report.last();
    if (ended) ended.streamId ??= isPrivate() ? 0 : (stream()?.id ?? 0);
    if (finished) {
      untold = ended;
      saved = saved.then(async () => {
        keep([finished, ...others(finished.startedAt)]);
        await guard('relay', 'saving the report', () => writeJson(file, kept, { temporary: `${file}.tmp` }));
      });
    }
    tellWhenOver();
  }

  return {
    follow,
    all() {
      const current = report.current();
      return { reports: others(current?.startedAt), current };
    },
    /** Without one whose stream may go on. */
    complete: () => others((report.current() ?? untold)?.startedAt),
    /** Without its timeline: every page is sent it, several times a second. */
    last: () => last,
    /** Once the last one is on disk. */
    saved: () => saved,
    /** At the quit: the next start may find the same stream. */
    async end() {
      if (report.current()) follow({ feeds: {}, destinations: [] });
      await saved;
      const ended = report.last();
      const open = untold ?? (mayGoOn(ended?.streamId) ? ended : null);
      if (open || left) await guard('relay', 'saving the open report', () => writeJson(openFile, open));
    },
  };
}
export type Reports = ReturnType<typeof createKeptReports>;
