/*
 * Turns raw update failures into sentences for the streamer and keeps the updater's log short.
 * Code and message are matched together against a list of patterns, with a general sentence for
 * each stage when none fits. The log side remembers the last outcome and the last failure, and
 * writes when one of them changes.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { UpdaterLog } from '../../shell/index.ts';

export type Stage = 'check' | 'download';

const TRIES: Record<Stage, string> = {
  check: ' Sendaro tries again later.',
  download: ' Press Try again.',
};

/**
 * The first match wins, so order counts: a text with both ECONNRESET and 404 gives the network
 * reason. The patterns for disk space and file access heed case, so ordinary words in lower case
 * don't set them off.
 */
const REASONS: [test: RegExp, reason: (stage: Stage) => string][] = [
  [
    /ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ECONNRESET|ETIMEDOUT|ENETUNREACH|EHOSTUNREACH|ERR_INTERNET_DISCONNECTED|ERR_NETWORK|ERR_NAME_NOT_RESOLVED|ERR_CONNECTION/i,
    stage => `Couldn't reach the update server. Check your internet connection.${TRIES[stage]}`,
  ],
  [
    /sha512|checksum/i,
    stage =>
      `The download came through damaged.${stage === 'check' ? TRIES.check : ' Press Try again to fetch it fresh.'}`,
  ],
  [/ENOSPC/, () => "There isn't enough free space on this drive to download the update."],
  [
    /EPERM|EACCES|EBUSY/,
    stage =>
      process.platform === 'darwin'
        ? `macOS wouldn't let Sendaro save the update file.${TRIES[stage]}`
        : `Windows wouldn't let Sendaro save the update file. Antivirus is the usual cause.${TRIES[stage]}`,
  ],
  [/404|not found/i, stage => `The new version isn't on the server yet.${TRIES[stage]}`],
];

const OTHERWISE: Record<Stage, string> = {
  check: "Couldn't check for updates. Sendaro tries again later.",
  download: 'The download stopped. Press Try again.',
};

/**
 * Takes whatever was thrown: an Error gives its message, a string gives itself, and null or
 * undefined gives an empty text.
 */
const messageOf = (error: unknown) => String((error as Error | null)?.message ?? error ?? '');

function knownReason(error: unknown, stage: Stage) {
  // Some failures carry the reason only in `code`, others only in the message; joined, one test
  // covers both.
  const text = `${(error as { code?: unknown } | null)?.code ?? ''} ${messageOf(error)}`;
  return REASONS.find(([test]) => test.test(text))?.[1](stage) ?? null;
}

/** What the card says; the raw failure goes to the log only. */
export const whyUpdateFailed = (error: unknown, stage: Stage) =>
  knownReason(error, stage) ?? OTHERWISE[stage];

/** macOS runs a copy on the disk image, and one in Downloads, from where nothing can be replaced. */
const isOutOfPlace = (error: unknown) => /read-only volume|Downloads directory/i.test(messageOf(error));

/** What the card says when an update that is there doesn't install. */
export const whyInstallFailed = (error: unknown, t: Translate) =>
  isOutOfPlace(error)
    ? t(
        "Sendaro can't update from where it is now. Quit it, move it to your Applications folder and open it there.",
      )
    : t("The update couldn't start. Try again in a moment.");

const SAME_FAILURE_MS = 10_000;

/** The updater looks every minute: only a change of outcome is worth a line. */
export function createUpdaterLog() {
  let outcome = '';
  let last = { text: '', at: 0 };

  /** The updater's log, its event and the failed request all tell of the same failure. */
  function report(error: unknown) {
    const [line = ''] = messageOf(error).split('\n', 1);
    const text = line.replace(/^(\s*Error:\s*)+/i, '').trim();
    // Set before the early return below, so that even a muted failure makes the next success worth
    // a line.
    outcome = 'failed';
    // A muted repeat doesn't renew the time. The same failure at 0, 4, 8 and 12 seconds is written
    // at 0 and again at 12.
    if (text === last.text && Date.now() - last.at < SAME_FAILURE_MS) return;
    last = { text, at: Date.now() };
    const reason = knownReason(error, 'check');
    if (reason) console.warn(`[updater] ${reason}`);
    else console.error('[updater] unexpected failure:', text);
  }

  function changed(next: string, line: string) {
    if (outcome !== next) console.log(line);
    outcome = next;
  }

  const updaterLogger: UpdaterLog = {
    info(line) {
      const text = String(line);
      if (/^checking for update/i.test(text)) return;
      const same = /^update for version (\S+) is not available/i.exec(text)?.[1];
      const found = /^found version (\S+)/i.exec(text)?.[1];
      // The version is part of the outcome only for a find: going from 1.1.0 to 1.2.0 is a change,
      // while being up to date stays one outcome.
      if (same) changed('current', `[updater] up to date (${same})`);
      else if (found) changed(`found ${found}`, `[updater] new version found (${found})`);
      else console.log(`[updater] ${text}`);
    },
    warn: line => console.warn(`[updater] ${line}`),
    error: report,
  };
  return { updaterLogger, report };
}
