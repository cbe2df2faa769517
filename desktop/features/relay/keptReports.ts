import { renameSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { AfterStreamReport, ReportSummary } from '#shared/contract/relayReport.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import { countEvents } from '#shared/relay/eventTone.ts';
import { wasTroubled } from '#shared/relay/reportTrouble.ts';
import { writeJson } from '../../lib/files.ts';
import { guard } from '../../lib/guard.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { createReport, type ReportedStatus, summary } from './report/index.ts';

const MOST = 30;

interface Deps {
  folder: string;
  /** Tells the streamer. */
  notify(text: string, tone: 'error' | 'info'): void;
  /** Another report is there. */
  onKept(): void;
  t: Translate;
  tp: TranslateCount;
}

/** How the last streams went, the newest first. */
export function createKeptReports({ folder, notify, onKept, t, tp }: Deps) {
  const file = join(folder, 'reports.json');
  const report = createReport();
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

  return {
    /** Each state of the relay, as long as it runs. */
    follow(status: ReportedStatus, at?: number) {
      const finished = guard('relay', 'report', () => report.update(status, at));
      if (!finished) return;
      saved = loaded.then(async () => {
        keep([finished, ...kept]);
        await guard('relay', 'saving the report', () => writeJson(file, kept, { temporary: `${file}.tmp` }));
      });
      const isTroubled = finished.platforms.some(wasTroubled);
      notify(summary(finished, { t, tp }), isTroubled ? 'error' : 'info');
      void saved.then(onKept);
    },
    all: () => ({ reports: kept, current: report.current() }),
    /** Without its timeline: every page is sent it, several times a second. */
    last: () => last,
    /** Once the last one is on disk. */
    saved: () => saved,
  };
}
export type Reports = ReturnType<typeof createKeptReports>;
