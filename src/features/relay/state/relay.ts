import type { RelaySettings } from '#shared/contract/cloudRelay.ts';
import type { Body, PathParams, RouteKey } from '#shared/contract/index.ts';
import type { FullRelayStatus, RelayStatus } from '#shared/contract/relay.ts';
import { t } from '../../../i18n/index.ts';
import type { Page } from '../../../live/index.tsx';
import { createSlices } from '../../../live/slice.ts';
import { isRemoteMode } from '../../../services/address.ts';
import { ApiError, apiPostWithToast, apiRequest } from '../../../services/api.ts';
import { pause } from '../../../services/pause.ts';
import { createAnswer } from '../../../services/useAnswer.ts';
import { type ClipUpload, sendClip } from './upload.ts';

const POLL_MS = 3000;
/** While nothing at all is known of the relay in the cloud. */
const POLL_BLOCKED_MS = 10_000;
/** This PC answers for the cloud until its change back is saved. */
const AGAIN_MS = 800;
const UNAUTHORIZED = 401;
/** The app's own answer in place of the cloud's. */
const UNREACHED = 502;

/** On a phone that has lost its line, questions neither fail nor end. */
const ANSWERS_WITHIN_MS = 6000;

/** The cloud's own relay may still be waking up, and has its settings a moment later. */
const WAKING_MS = 300;
const WAKING_TIMES = 10;

export interface Connection {
  /** Questions in a row without an answer. */
  fails: number;
  /** What the relay said. Empty when nobody was reached: the page says that itself. */
  error: string;
  /** Of the last answer before them; 0 when there was none. */
  lastOkAt: number;
}
const HEALTHY: Connection = { fails: 0, error: '', lastOkAt: 0 };

/** Routes whose answer holds the state of things. */
type ActionKey = Extract<RouteKey, `${'POST' | 'PATCH' | 'DELETE'} /api/relay/${string}`>;
type Action<K extends ActionKey> = { failMessage: string } & (Body<K> extends undefined
  ? unknown
  : { body: Body<K> }) &
  // biome-ignore lint/complexity/noBannedTypes: asks whether the path has parameters.
  ({} extends PathParams<K> ? unknown : { params: PathParams<K> });

const reasonOf = (error: unknown) =>
  error instanceof ApiError && error.status === UNREACHED ? '' : (error as Error).message;
const isSignedOut = (error: unknown) => error instanceof ApiError && error.status === UNAUTHORIZED;

/** One relay as the window knows it: the one on this PC, or the one in the cloud. It outlives whoever shows it. */
export function createRelay({ isCloud, onSignedOut }: { isCloud: boolean; onSignedOut: () => void }) {
  const { connection, upload, pending, keyRenewedAt } = createSlices({
    connection: HEALTHY,
    upload: null as ClipUpload | null,
    /** Actions under way. */
    pending: 0,
    keyRenewedAt: 0,
  });
  let lastOkAt = 0;
  let wakings = 0;
  const again = new Map<() => void, ReturnType<typeof setTimeout>>();

  /** Asks again in a moment, and only once however many questions were refused. */
  function askAgain(ask: () => void) {
    if (again.has(ask)) return;
    again.set(
      ask,
      setTimeout(() => {
        again.delete(ask);
        if (watchers > 0) ask();
      }, AGAIN_MS),
    );
  }

  async function readStatus(): Promise<FullRelayStatus> {
    const { status } = await apiRequest('GET /api/relay/status');
    if (!status) throw new Error(t('The app answered {status}', { status: 200 }));
    // The service's website learns by its answer where the stream is sent from.
    if (!isCloud || status.settings || (isRemoteMode && status.where === 'pc')) return status;
    const known = relayStatus.now().value?.settings;
    if (known) return { ...status, settings: known };
    if (wakings >= WAKING_TIMES) throw new Error(t('Sendaro Cloud answered {status}', { status: 200 }));
    wakings += 1;
    await pause(WAKING_MS);
    return readStatus();
  }

  function noteFailure(error: string) {
    connection.set({ fails: connection.now().fails + 1, error, lastOkAt });
  }

  const relayStatus = createAnswer(async () => {
    const silence = isRemoteMode ? setTimeout(noteFailure, ANSWERS_WITHIN_MS, '') : undefined;
    try {
      const status = await readStatus();
      lastOkAt = Date.now();
      connection.set(HEALTHY);
      if (presets.now().error) void presets.ask();
      return status;
    } catch (error) {
      if (!isSignedOut(error)) {
        noteFailure(reasonOf(error));
      } else if (isCloud) {
        relayStatus.set(null);
        onSignedOut();
      } else askAgain(relayStatus.ask);
      throw error;
    } finally {
      clearTimeout(silence);
    }
  });
  const presets = createAnswer(() => apiRequest('GET /api/relay/presets').then(answer => answer.presets));
  const readiness = createAnswer(async () => {
    try {
      return (await apiRequest('GET /api/relay/preflight')).preflight;
    } catch (error) {
      if (isSignedOut(error) && !isCloud) askAgain(readiness.ask);
      throw error;
    }
  });

  /** Takes the state that came with another answer: it is newer than any that was asked for before. */
  function takeStatus(told: Partial<FullRelayStatus | RelayStatus> | undefined) {
    const { value } = relayStatus.now();
    if (told && value) relayStatus.set({ ...value, ...told });
    else void relayStatus.ask();
  }

  /** Changes of the settings in the cloud that aren't answered yet. */
  let saving = 0;
  /** As the cloud has them, for all that anybody knows. */
  let kept: FullRelayStatus['settings'];
  let watchers = 0;
  let stopWatching = () => {};

  function start(page: Page) {
    let timer: ReturnType<typeof setTimeout>;
    function poll() {
      const { value, error } = relayStatus.now();
      timer = setTimeout(poll, isCloud && error && !value ? POLL_BLOCKED_MS : POLL_MS);
      if (!document.hidden) void relayStatus.ask();
    }
    poll();
    if (!presets.now().value) void presets.ask();
    // They speak of the relay on this PC, also while the cloud sends.
    const stopFrames = isCloud
      ? () => {}
      : page.onFrame('relayStatus', ({ status }) => relayStatus.change(old => ({ ...old, ...status })));
    return () => {
      clearTimeout(timer);
      stopFrames();
      for (const waiting of again.values()) clearTimeout(waiting);
      again.clear();
    };
  }

  /** Runs one change. A failure is told to the streamer, and answers null. */
  async function act<K extends ActionKey>(key: K, action: Action<K>) {
    pending.set(pending.now() + 1);
    const answer = await apiPostWithToast(key, action as never);
    pending.set(pending.now() - 1);
    takeStatus((answer as { status?: RelayStatus } | null)?.status);
    return answer;
  }

  async function uploadClip(file: File): Promise<boolean> {
    const mb = relayStatus.now().value?.can.clipMb ?? 0;
    const tooBig = mb ? t('That file is over {mb} MB.', { mb }) : t('That file is too big.');
    if (mb && file.size > mb * 1_000_000) {
      upload.set({ state: 'error', error: `${tooBig} ${t('Pick a shorter clip, or a picture.')}` });
      return false;
    }
    const { name } = file;
    upload.set({ state: 'uploading', progress: 0, name });
    const sent = await sendClip({
      file,
      onProgress: progress => upload.change(() => ({ state: 'uploading', progress, name })),
      tooBig,
    });
    upload.set(sent.ok ? null : { state: 'error', error: sent.error });
    if (sent.ok) takeStatus(sent.answer.status as RelayStatus);
    return sent.ok;
  }

  return {
    isCloud,
    status: relayStatus,
    presets,
    readiness,
    connection,
    upload,
    pending,
    keyRenewedAt,

    /** The relay is asked while at least one part of the window shows it. Answers what ends that. */
    watch(page: Page) {
      watchers += 1;
      if (watchers === 1) stopWatching = start(page);
      return () => {
        watchers -= 1;
        if (watchers === 0) stopWatching();
      };
    },
    takeStatus,
    act,
    uploadClip,
    /** Back to a plain screen. */
    clearClip() {
      upload.set(null);
      return act('DELETE /api/relay/brb', { failMessage: t("The BRB clip wasn't removed") });
    },
    async renewKey() {
      const answer = await act('POST /api/relay/ingest/regenerate', {
        failMessage: t('No new key was made'),
      });
      if (answer) keyRenewedAt.set(Date.now());
    },

    /** The account's own copy of the settings: only what was changed is sent. */
    async saveInCloud(patch: Partial<RelaySettings>) {
      const withPatch = (old: FullRelayStatus) =>
        old.settings ? { ...old, settings: { ...old.settings, ...patch } } : old;
      if (saving === 0) kept = relayStatus.now().value?.settings;
      relayStatus.change(withPatch);
      saving += 1;
      const answer = await apiPostWithToast('POST /api/relay/settings', {
        body: patch,
        failMessage: t("That wasn't saved"),
      });
      saving -= 1;
      if (answer && kept) kept = { ...kept, ...patch };
      // The answer to a change knows nothing of those behind it.
      if (saving > 0) return answer !== null;
      // Whatever was refused goes back, also where the cloud can't be asked.
      if (!answer) relayStatus.change(old => ({ ...old, settings: kept }));
      takeStatus(answer?.status);
      return answer !== null;
    },
  };
}
export type Relay = ReturnType<typeof createRelay>;
