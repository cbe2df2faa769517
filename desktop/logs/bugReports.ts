/*
 * Sends bug reports from this PC to the service, keeps them in one file and follows what becomes
 * of them. Requests go through ask(), which turns an error into a returned value, so its callers
 * test ok instead of catching. check(), on a timer or on demand, takes the service's answers into
 * the stored reports, tells the streamer of a new question or a fix, and saves. Creating it
 * already reads the file, opens the key and starts the timers, which stop() ends.
 */
import type { BugPicture, BugReportView } from '#shared/contract/bugReports.ts';
import { whyInsecure } from '#shared/plainError/index.ts';
import type { Translate, Values } from '#shared/platforms/capabilities.ts';
import { isList, isObject, isText, own, toText } from '#shared/settings/rules.ts';
import { SITE_HOST } from '#shared/site.ts';
import type { SendaroService, ServiceRequests } from '../connectors/sendaroService.ts';
import type { Keeper } from '../lib/keeper.ts';
import type { Notifications } from '../notices/index.ts';
import type { Shell, ShellWindow } from '../shell/index.ts';
import { openBugKey } from './bugKey.ts';
import { logAttachment } from './bugLog.ts';
import { type Report, readMessages, readReport, readReports } from './bugRecords.ts';
import { systemName } from './systemName.ts';

export const MAX_FILE = 10 * 1024 * 1024;
const MAX_REPORTS = 200;
const MAX_ASKED = 100;
const MAX_MESSAGES = 50;
const FIRST_CHECK_MS = 120_000;
const CHECK_EVERY_MS = 1_800_000;
const FOLLOWED_MS = 30 * 86_400_000;

interface Deps {
  keeper: Keeper;
  logFolder: () => string | null;
  version: string;
  service: SendaroService;
  shell: Pick<Shell, 'secrets' | 'windows'>;
  notifications: Pick<Notifications, 'add'>;
  isLive: () => boolean;
  i18n: {
    t(text: string, values?: Values, language?: string): string;
    lang(): string;
  };
}

/** What didn't work, as the page shows it, and the status to answer with. */
interface Failed {
  ok: false;
  status: number;
  error: string;
}
type Result<T> = Promise<({ ok: true } & T) | Failed>;

export interface BugReportForm {
  tried?: string;
  message: string;
  email: string;
  files: string[];
  includeLog: boolean;
  where: string;
}

const failed = (status: number, error: string): Failed => ({ ok: false, status, error });

/** The bugs that the streamer reported from this PC, and what became of them. */
export function createBugReports(deps: Deps) {
  const { keeper, service, shell, notifications, i18n } = deps;
  // content is a function so that a save sees the reports of that moment. It names stored and
  // reports, which are declared further down, so it must not run before they exist.
  const file = keeper.file({
    name: 'bug-reports.json',
    area: 'bugs',
    holds: 'object',
    content: () => ({ key: stored, reports }),
  });
  const saved = file.load();
  const before = own(saved, 'key');
  // While protected storage can't be used, key may be a fresh one and stored still the old sealed
  // value, so don't derive one from the other: requests use key, the file gets stored.
  const { key, stored } = openBugKey(before, shell.secrets);
  /** Newest first. */
  let reports = readReports(own(saved, 'reports'), MAX_REPORTS);
  let checking: Promise<BugReportView[]> | null = null;

  const t: Translate = (text, values) => i18n.t(text, values, i18n.lang());

  const unconfirmed = () =>
    t("{site} didn't confirm that it arrived. Try again in a few minutes.", { site: SITE_HOST });

  if (stored !== before) {
    // It may have lain there in the clear.
    file.forgetCopy();
    // A key that is new must outlast this run.
    file.saveAtOnce();
  }

  const mine = (): BugReportView[] => reports.map(({ told, heard, ...view }) => view);
  // Takes text too: '1' finds report 1, while 'x' becomes NaN, which equals no id.
  const find = (id: unknown) => reports.find(report => report.id === Number(id));

  async function ask<K extends Extract<keyof ServiceRequests, `POST /api/bugs${string}`>>(
    name: K,
    sent: ServiceRequests[K],
  ): Result<{ json: unknown }> {
    try {
      const { ok, status, json } = await service.send(name, sent, {
        asAccount: true,
        headers: { 'x-bug-key': key },
      });
      const error = own(json, 'error');
      // An answer has to be ok, hold JSON and carry no error to count: a 200 with an error text
      // fails with that text.
      if (ok && json !== null && !error) return { ok, json };
      const why =
        (isText(error) && error) ||
        (status === 404
          ? t("{site} can't take bug reports yet. Try again after its next update.", { site: SITE_HOST })
          : t('{site} answered {status}.', { site: SITE_HOST, status }));
      // A 4xx is passed on as it is, such as 404; the rest, say 500 or a 200 without JSON, becomes
      // 502.
      return failed(status >= 400 && status < 500 ? status : 502, why);
    } catch (error) {
      const why = (error as Error).message;
      return failed(
        502,
        whyInsecure(error, SITE_HOST) ??
          t("Couldn't reach {site} ({why}). Check your internet and try again.", { site: SITE_HOST, why }),
      );
    }
  }

  async function upload(picture: Uint8Array<ArrayBuffer>, name: string): Result<{ file: BugPicture }> {
    if (picture.length === 0) return failed(400, t('That picture is empty.'));
    if (picture.length > MAX_FILE) return failed(413, t('That picture is too big: 10 MB at most.'));
    const answer = await ask('POST /api/bugs/files', { query: { name }, body: picture });
    if (!answer.ok) return answer;
    // Without its id the picture could not go with the report.
    const file = own(answer.json, 'file');
    const id = isObject(file) ? file.id : file;
    return id ? { ok: true, file: file as BugPicture } : failed(502, unconfirmed());
  }

  async function send(form: BugReportForm): Result<{ id: number; signedIn: boolean }> {
    const { tried, message, email, files, includeLog, where } = form;
    const log = includeLog
      ? await logAttachment({ folder: deps.logFolder(), userDataDir: keeper.folder() })
      : '';
    const signedIn = service.signedIn();
    const answer = await ask('POST /api/bugs', {
      body: {
        source: 'app',
        tried,
        message,
        email,
        files,
        page: where.slice(0, 300),
        app: {
          version: deps.version,
          os: systemName(),
          live: deps.isLive() ? 'yes' : 'no',
          lang: i18n.lang(),
        },
        log,
      },
    });
    if (!answer.ok) return answer;
    const report = readReport({ id: own(answer.json, 'id'), at: Date.now(), tried, message });
    // Nobody could say what became of it.
    if (!report?.id) return failed(502, unconfirmed());
    // Newest first, so beyond 200 it is the oldest that falls out and is no longer followed.
    reports = [report, ...reports].slice(0, MAX_REPORTS);
    file.saveAtOnce();
    return { ok: true, id: report.id, signedIn };
  }

  /** Answers whether the streamer will see it. */
  function tell(notice: Parameters<Notifications['add']>[0]): boolean {
    try {
      notifications.add({ category: 'system', link: { tab: 'bugReport' }, ...notice });
      return true;
    } catch {
      return false;
    }
  }

  function takeStatus(report: Report, answer: unknown) {
    const { status, fixIn, note, fixedAt, waiting } = readReport(answer)!;
    Object.assign(report, { status, fixIn, note, fixedAt });

    const messages = own(answer, 'messages');
    if (isList(messages)) {
      // Cut to the last 50 before they are read, so that the newest messages are the ones kept.
      report.messages = readMessages(messages.slice(-MAX_MESSAGES));
      report.waiting = waiting;
      const question = report.messages.findLast(message => message.fromOwner);
      // With heard at 0, question 5 is announced and heard becomes 5; when the next check brings
      // the same question, it is no longer above the mark.
      if (question && question.id > report.heard) {
        report.heard = question.id;
        tell({
          kind: 'bugQuestion',
          type: 'bug_question',
          title: t('A question about your bug report'),
          body: question.body.slice(0, 200),
          dedupKey: `bug_question:${question.id}`,
        });
      }
    }

    if (status !== 'fixed' || report.told) return;
    const words = report.message.slice(0, 80);
    // Stays false if the notice can't be added. The report is then still followed, whatever its
    // age, and a later check tries again.
    report.told = tell({
      kind: 'bugFixed',
      type: 'bug_fixed',
      title: t('A bug you reported is fixed'),
      body:
        toText(own(answer, 'text')) || t('The bug you reported ("{message}") is fixed.', { message: words }),
      dedupKey: `bug_fixed:${report.id}`,
    });
    // Not waited for: ask() returns failures instead of throwing, so no rejection is left
    // unhandled.
    if (report.told) ask('POST /api/bugs/seen', { body: { id: report.id, key } });
  }

  async function askStatus(): Promise<BugReportView[]> {
    // A fixed report from 40 days ago drops out once its fix was told of, but stays as long as it
    // wasn't. The cut at 100 keeps the newest, since the list begins with them.
    const followed = reports
      .filter(
        ({ status, told, at }) =>
          status === 'open' || (status === 'fixed' && !told) || Date.now() - at < FOLLOWED_MS,
      )
      .slice(0, MAX_ASKED);
    if (followed.length === 0) return mine();
    const answer = await ask('POST /api/bugs/status', {
      body: { reports: followed.map(({ id }) => ({ id, key })) },
    });
    const known = answer.ok && own(answer.json, 'reports');
    if (!isList(known)) return mine();
    for (const one of known) {
      // Searched in the present list, as send() may have replaced it during the wait. Ids that
      // aren't here are skipped.
      const report = find(own(one, 'id'));
      if (report) takeStatus(report, one);
    }
    file.saveAtOnce();
    return mine();
  }

  /** One at a time: who asks meanwhile gets the same answer. */
  function check(): Promise<BugReportView[]> {
    // Cleared when the request settles, in failure too, or each later check would get this old
    // answer.
    checking ??= askStatus().finally(() => {
      checking = null;
    });
    return checking;
  }

  async function reply(id: unknown, body: string): Result<{ reports: BugReportView[] }> {
    const report = find(id);
    if (!report) return failed(404, t("That report isn't on this PC."));
    const answer = await ask('POST /api/bugs/reply', { body: { id: report.id, body } });
    if (!answer.ok) return answer;
    const next = own(answer.json, 'report');
    // The reply counts as delivered even if the answer holds no report; the local messages then
    // stay as they were until a check brings new ones.
    if (next) {
      const messages = own(next, 'messages');
      if (isList(messages)) report.messages = readMessages(messages);
      report.waiting = toText(own(next, 'waiting'));
      file.saveAtOnce();
    }
    return { ok: true, reports: mine() };
  }

  /** The first window that the streamer can see. Another site's page may show their private messages. */
  async function screenshot(): Result<{ png: Uint8Array }> {
    // The colon has to follow the host at once, so a longer host name that merely begins with
    // these digits doesn't match. The port may be any.
    const isOwn = (window: ShellWindow) => window.address().startsWith('http://127.0.0.1:');
    const window = shell.windows().find(one => isOwn(one) && one.isVisible() && !one.isMinimized());
    const png = await window?.capturePng();
    return png?.length ? { ok: true, png } : failed(409, t("The app's window isn't showing."));
  }

  // unref() lets the process end although a timer is pending. The first check comes after 2
  // minutes, the others every 30 minutes, counted from the start.
  const first = setTimeout(check, FIRST_CHECK_MS).unref();
  const timer = setInterval(check, CHECK_EVERY_MS).unref();

  return {
    upload,
    send,
    reply,
    screenshot,
    check,
    mine,
    signedIn: service.signedIn,
    email: service.email,
    stop() {
      clearTimeout(first);
      clearInterval(timer);
    },
  };
}
export type BugReports = ReturnType<typeof createBugReports>;
