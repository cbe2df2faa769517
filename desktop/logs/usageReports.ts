import { isList, own } from '#shared/settings/rules.ts';
import type { SendaroService } from '../connectors/sendaroService.ts';
import { orElse } from '../lib/guard.ts';
import type { AppFacts } from '../shell/index.ts';
import type { NoteFail } from './failNotes.ts';
import { systemName } from './systemName.ts';
import { errorEvent, INSTALL_KINDS, normalize, type UsageEvent } from './usageEvents.ts';
import { type Obs, type ObsPiece, snapshot } from './usageObs.ts';

export const MAX_QUEUE = 1000;
const MAX_BATCH = 200;
const MAX_FAILS = 10;
const FLUSH_MS = 60_000;

/** The app's sign-in to the Sendaro account. */
export interface AccountLink {
  status(): { signedIn: boolean };
  forward(request: { method: string; path: string; body: unknown }): Promise<{ status: number }>;
}

interface Deps {
  account: AccountLink;
  /** For what goes before the first sign-in. */
  service: Pick<SendaroService, 'send'>;
  app: Pick<AppFacts, 'version' | 'packaged' | 'storeCopy'>;
  installId: string;
  /** The streamer's choice, asked at every event. */
  enabled: () => boolean;
  noteFail: NoteFail;
}

function installedFrom({ packaged, storeCopy }: Pick<AppFacts, 'packaged' | 'storeCopy'>) {
  if (storeCopy) return 'from the Microsoft Store';
  if (!packaged) return 'run from source';
  return process.platform === 'darwin' ? 'from the Mac download' : 'from the installer';
}

const accepted = (status: number) => status >= 200 && status < 300;
/** The service will never take these events; anything else is worth another try. */
const refused = (status: number) => status >= 400 && status < 500 && status !== 408 && status !== 429;

/**
 * Tells the maker how the app is used and what goes wrong: what was done, never what was said or typed. Events
 * wait in memory and go once a minute. Recording never fails its caller.
 */
export function createUsageReports({ account, service, app, installId, enabled, noteFail }: Deps) {
  let queue: UsageEvent[] = [];
  let fails = 0;
  let sending: Promise<void> | null = null;
  const lastObs = new Map<string, string>();

  const note = (text: string) => noteFail('usage.send', text);
  const isOn = () => orElse(false, enabled);
  const isSignedIn = () => orElse(false, () => account.status().signedIn);

  function record(event: unknown): boolean {
    if (!isOn()) {
      queue = [];
      return false;
    }
    const clean = normalize(event);
    if (!clean) return false;
    queue = [...queue, clean].slice(-MAX_QUEUE);
    return true;
  }

  /** By identity: the queue may have grown, or lost its oldest, while the batch was on its way. */
  function remove(batch: UsageEvent[]) {
    const gone = new Set(batch);
    queue = queue.filter(event => !gone.has(event));
  }

  /** Answers whether another batch may follow. */
  async function sendBatch(): Promise<boolean> {
    const batch = queue.slice(0, MAX_BATCH);
    const body = { version: app.version, events: batch, ...(installId && { installId }) };
    const answer = await account
      .forward({ method: 'POST', path: '/api/pc/activity', body })
      .catch((error: Error) => {
        note(`couldn't send: ${error.message}`);
        return null;
      });
    const status = answer?.status ?? 0;
    if (accepted(status) || refused(status)) {
      fails = 0;
      remove(batch);
      if (refused(status)) note(`the cloud answered ${status}; ${batch.length} dropped`);
      return accepted(status);
    }
    fails++;
    note(`the cloud answered ${status || 'nothing'} (try ${fails} of ${MAX_FAILS})`);
    if (fails >= MAX_FAILS) {
      note(`gave up: ${queue.length} dropped`);
      queue = [];
      fails = 0;
    }
    return false;
  }

  async function sendBeforeSignIn() {
    const batch = queue.filter(event => INSTALL_KINDS.has(event.kind)).slice(0, MAX_BATCH);
    if (!installId || batch.length === 0) return;
    try {
      const body = { installId, version: app.version, events: batch };
      const { status } = await service.send('POST /api/install-events', { body });
      if (accepted(status) || refused(status)) remove(batch);
      if (refused(status)) note(`the cloud answered ${status} before sign-in; ${batch.length} dropped`);
      else if (!accepted(status)) note(`the cloud answered ${status} before sign-in`);
    } catch (error) {
      note(`couldn't send before sign-in: ${(error as Error).message}`);
    }
  }

  async function sendAll() {
    if (!isOn()) queue = [];
    if (queue.length === 0) return;
    if (!isSignedIn()) return sendBeforeSignIn();
    for (let batches = MAX_QUEUE / MAX_BATCH; batches > 0 && queue.length > 0; batches--) {
      // The streamer may have switched them off meanwhile.
      if (!isOn() || !(await sendBatch())) return;
    }
  }

  function flush(): Promise<void> {
    sending ??= sendAll()
      .catch(error => {
        note(`flush failed: ${error.message}`);
      })
      .finally(() => {
        sending = null;
      });
    return sending;
  }

  /** Only what changed since it was last told. */
  function obs(pieces: ObsPiece[]): number {
    const told = pieces.filter(
      ({ label, detail }) =>
        lastObs.get(label) !== detail && record({ kind: 'obs', path: 'obs', label, detail }),
    );
    for (const { label, detail } of told) lastObs.set(label, detail);
    return told.length;
  }

  const version = app.version ? `v${app.version}` : 'unknown version';
  record({
    kind: 'open',
    label: 'App opened',
    detail: `${version} · ${systemName()} · ${installedFrom(app)}`,
  });
  const timer = setInterval(flush, FLUSH_MS).unref();

  return {
    record,
    /** Takes a record of the crash log. */
    error: (crash: unknown) => record(errorEvent(crash)),
    /** Something done: "Went live", "OBS connected". */
    feature: (label: string, detail?: string, ms?: number) =>
      record({ kind: 'feature', path: 'main', label, detail, ms }),
    setting: (event: { path?: string; label: string; detail?: string }) =>
      record({ ...event, kind: 'setting' }),
    obs,
    /** Reads what OBS is set up with. */
    obsSnapshot: async (connection: Obs) => (isOn() ? obs(await snapshot(connection)) : 0),
    /** Events that pages sent; they may only tell what pages know. Answers how many counted. */
    fromApp(events: unknown): number {
      if (!isList(events)) return 0;
      return events.slice(0, MAX_BATCH).filter(event => {
        const kind = own(event, 'kind');
        const template = kind === 'setting' && own(event, 'label') === 'BRB screen template';
        return (kind === 'view' || kind === 'click' || kind === 'setup' || template) && record(event);
      }).length;
    },
    flush,
    stop: () => clearInterval(timer),
    queued: () => [...queue],
  };
}
export type UsageReports = ReturnType<typeof createUsageReports>;
