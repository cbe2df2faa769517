import { open, readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isList, own, toText } from '#shared/settings/rules.ts';
import { readDayFileName } from '../lib/dayFiles.ts';
import { orElse } from '../lib/guard.ts';
import { redact } from './privacy.ts';

const MAX_CHARACTERS = 60_000;
const MAX_LINES = 200;
const LINES_READ = 600;
const CRASHES = 10;

/** Cleaned before it is cut: the first half of a key no longer looks like one. */
const clean = (value: unknown, max: number) => redact(toText(value)).slice(0, max);

/** "01-31 18:04:59", in UTC. */
const timeOf = (record: unknown) => {
  const iso = toText(own(record, 'iso'));
  return `${iso.slice(5, 10)} ${iso.slice(11, 19)}`;
};

const parse = (text: string): unknown => orElse(null, () => JSON.parse(text));

/** Read from the end: a busy day's file is far larger than what is wanted of it. */
async function lastLines(path: string, wanted: number): Promise<string[]> {
  const file = await open(path);
  try {
    let { size: start } = await file.stat();
    let lines: string[] = [];
    let tail: Buffer = Buffer.alloc(0);
    // The first line of a tail may be half a line, so one more than wanted is needed.
    for (let chunk = 128 * 1024; start > 0 && lines.length <= wanted; chunk *= 2) {
      const length = Math.min(chunk, start);
      start -= length;
      const { buffer } = await file.read(Buffer.alloc(length), 0, length, start);
      tail = Buffer.concat([buffer, tail]);
      lines = tail.toString('utf8').split('\n').filter(Boolean);
    }
    return lines.slice(-wanted);
  } finally {
    await file.close();
  }
}

/** The last records of a channel, out of its two newest day files. */
async function lastRecords(folder: string, channel: string, wanted: number): Promise<unknown[]> {
  const names = await readdir(folder).catch(() => []);
  const newest = names
    .filter(name => readDayFileName(name)?.channel === channel)
    .sort()
    .slice(-2);
  const files = await Promise.all(newest.map(name => lastLines(join(folder, name), wanted).catch(() => [])));
  return files.flat().slice(-wanted).map(parse).filter(Boolean);
}

/** The last lines of the console log. Lines that differ only in their numbers are counted, not repeated. */
async function recentLog(folder: string): Promise<string> {
  const lines: string[] = [];
  let shape: string | null = null;
  let repeats = 0;
  const showRepeats = () => {
    if (repeats > 0) lines.push(`   (the line above ${repeats} more time${repeats > 1 ? 's' : ''})`);
    repeats = 0;
  };

  for (const record of await lastRecords(folder, 'console', LINES_READ)) {
    const message = clean(own(record, 'message'), 400);
    const next = message.replace(/\d+/g, '#');
    if (next === shape) {
      repeats++;
      continue;
    }
    showRepeats();
    shape = next;
    const level = (toText(own(record, 'level')) || 'log').padEnd(5);
    const source = toText(own(record, 'source'))
      .replace(/^renderer:/, '')
      .slice(0, 30);
    lines.push(`${timeOf(record)} ${level} ${source && source !== 'main' ? `[${source}] ` : ''}${message}`);
  }
  showRepeats();
  return lines.slice(-MAX_LINES).join('\n').slice(-MAX_CHARACTERS);
}

async function recentCrashes(folder: string): Promise<string> {
  const crashes = await lastRecords(folder, 'crash', CRASHES);
  return crashes
    .map(crash => {
      const source = clean(own(crash, 'source'), 100);
      const place = toText(own(crash, 'stack')).split('\n')[1];
      return [
        timeOf(crash),
        clean(own(crash, 'kind'), 60) || 'crash',
        source && `[${source}]`,
        clean(own(crash, 'message') || own(crash, 'reason'), 300),
        place && clean(place.trim(), 200),
      ]
        .filter(Boolean)
        .join(' ');
    })
    .join('\n');
}

function describeDestination(one: unknown) {
  const counted = (name: string) => {
    const count = own(one, name);
    return count === undefined || count === null ? '' : ` ${name} ${toText(count)}`;
  };
  const error = clean(own(one, 'lastError'), 80);
  return [
    toText(own(one, 'platform')) || toText(own(one, 'name')) || '?',
    counted('drops'),
    counted('reconnects'),
    own(one, 'failed') ? ' gave up' : '',
    error && ` (${error})`,
  ].join('');
}

/** When the last simulcast was, how long, and how each platform fared. */
async function lastStream(userDataDir: string): Promise<string> {
  const text = await readFile(join(userDataDir, 'relay', 'reports.json'), 'utf8').catch(() => '');
  const reports = parse(text);
  const report = isList(reports) ? reports[0] : null;
  if (!report) return '';
  // `null` would read as 1970.
  const at = (name: string) => new Date((own(report, name) as string | number) || Number.NaN).getTime();
  const started = at('startedAt');
  const lasted = Number(own(report, 'durationMs')) || at('endedAt') - started;
  const iso = started ? new Date(started).toISOString() : '';
  const list = own(report, 'destinations') ?? own(report, 'platforms');
  const platforms = isList(list) ? list.map(describeDestination).join(', ') : '';
  const summary = `${iso ? `${iso.slice(5, 10)} ${iso.slice(11, 16)}` : '?'}, ${lasted ? Math.round(lasted / 60_000) : '?'} min`;
  return redact(platforms ? `${summary}: ${platforms}` : summary);
}

/** What a bug report tells of the app's own log, with everything hidden that looks like a key. */
export async function logAttachment({ folder, userDataDir }: { folder: string | null; userDataDir: string }) {
  const [log, crashes, stream] = await Promise.all([
    folder ? recentLog(folder) : '',
    folder ? recentCrashes(folder) : '',
    lastStream(userDataDir),
  ]);
  return [log, crashes && `--- recent crashes ---\n${crashes}`, stream && `--- last stream ---\n${stream}`]
    .filter(Boolean)
    .join('\n')
    .slice(-MAX_CHARACTERS);
}
