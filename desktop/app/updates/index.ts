import type { Broadcast } from '#shared/contract/index.ts';
import type { UpdateState, UpdatesSnapshot } from '#shared/contract/updates.ts';
import { msg } from '#shared/msg.ts';
import { newer } from '#shared/newer.ts';
import type { Shell, Updater } from '../../shell/index.ts';
import { type AroundDeps, createAround } from './around.ts';
import { type Commanded, createOutside } from './outside.ts';
import { createPretendUpdate, readPretended } from './pretend.ts';
import { createUpdaterLog, type Stage, whyUpdateFailed } from './words.ts';

const CHECK_EVERY_MS = 60_000;
const RETRY_AFTER_MS = 600_000;
const PERCENT_EVERY_MS = 1000;
/** Quiet failures in a row before the card tells of them. */
const QUIET_TRIES = 3;

interface Deps extends AroundDeps {
  shell: Pick<Shell, 'app' | 'mac' | 'on' | 'openExternal'>;
  broadcast: Broadcast;
  t: (text: string) => string;
  /** A version to play through, as `SENDARO_FAKE_UPDATE` gives it. */
  pretended: string;
}

const DONE: Commanded = { ok: true };
const no = (error: string): Commanded => ({ ok: false, error });

/**
 * Looks for a new version every minute, fetches it quietly and installs it when the streamer closes the app,
 * never during a stream. The Update button does it all at once.
 */
export function createUpdates(deps: Deps) {
  const { shell, broadcast, t } = deps;
  const around = createAround(deps);
  const outside = createOutside(deps);
  const { updaterLogger, report } = createUpdaterLog();

  let updater: Updater | null = null;
  let state: UpdateState = {
    status: 'off',
    current: shell.app.version,
    version: '',
    percent: 0,
    error: '',
    checkedAt: 0,
    store: false,
    manual: false,
    fake: false,
    installing: false,
    installError: '',
    opened: false,
  };
  let updateAsked = false;
  let liveOk = false;
  /** The running download. An Update press on the way makes it an asked one. */
  let download = { asked: false };
  let failures = 0;
  let retryAt = 0;
  let closeDecided = false;
  let percentAt = 0;
  let pretendLive = false;
  const letGo: (() => void)[] = [];

  const pretend = createPretendUpdate({
    onPercent: percent => set({ percent }),
    onDownloaded: () => downloaded(state.version),
    onInstalled: () =>
      set({
        installing: false,
        installError: `This update is pretend (SENDARO_FAKE_UPDATE=${state.version}): nothing was installed.`,
      }),
  });

  const isLive = () => pretendLive || around.isLive();

  const snapshot = (): UpdatesSnapshot => ({
    app: { ...state, updateAsked, liveOk, notes: around.changelogUrl('app', state.version) },
    scripts: around.oldScripts(),
    changelog: around.changelog(),
    live: isLive(),
    rules: around.rules(),
  });

  const publish = () => broadcast('updates', { updates: snapshot() });

  function set(patch: Partial<UpdateState>) {
    state = { ...state, ...patch };
    publish();
  }

  const fail = (error: unknown, stage: Stage, patch: Partial<UpdateState> = {}) =>
    set({ status: 'error', error: whyUpdateFailed(error, stage), ...patch });

  const waitsForRetry = () => state.status === 'error' && state.version !== '' && Date.now() < retryAt;
  const waitsOrReady = () => state.status === 'available' || state.status === 'ready';

  // What the updater tells.

  function listen(one: Updater) {
    one.on('checking', () => {
      if (!waitsOrReady() && state.status !== 'downloading' && !waitsForRetry()) {
        set({ status: 'checking', error: '' });
      }
    });
    one.on('none', () => {
      // The feed took the waiting version back.
      if (state.status === 'ready') one.setInstallOnQuit(false);
      updateAsked = liveOk = false;
      set({ status: 'current', version: '', error: '', installError: '', checkedAt: Date.now() });
    });
    one.on('available', ({ version }) => {
      if (state.status === 'downloading' || waitsForRetry()) return;
      if (state.status === 'ready' && !newer(version, state.version)) return;
      if (version !== state.version) failures = retryAt = 0;
      set({ status: 'available', version, percent: 0, error: '', checkedAt: Date.now() });
      downloadQuietly();
    });
    one.on('progress', ({ percent }) => {
      if (state.status !== 'downloading') return;
      if (!download.asked && isLive()) return pauseForLive();
      const whole = Math.floor(percent);
      if (whole === state.percent || Date.now() - percentAt < PERCENT_EVERY_MS) return;
      percentAt = Date.now();
      set({ percent: whole });
    });
    one.on('downloaded', ({ version }) => downloaded(version || state.version));
    one.on('error', error => {
      if (state.installing) return installFailed(error);
      report(error);
      if (waitsOrReady()) return;
      const downloading = state.status === 'downloading';
      if (downloading && !download.asked) return failQuietly(error);
      updateAsked = false;
      fail(error, downloading ? 'download' : 'check', { checkedAt: Date.now() });
    });
  }

  function downloadQuietly() {
    if (state.manual || state.status !== 'available' || isLive() || Date.now() < retryAt) return;
    startDownload();
  }

  function pauseForLive() {
    updater?.cancelDownload();
    set({ status: 'available', percent: 0 });
  }

  function failQuietly(error: unknown) {
    failures++;
    retryAt = Date.now() + RETRY_AFTER_MS * failures;
    if (failures >= QUIET_TRIES) fail(error, 'download');
    else set({ status: 'available', percent: 0, error: '' });
  }

  function downloaded(version: string) {
    failures = retryAt = 0;
    // What arrives while the app closes waits for the next close.
    if (!closeDecided) updater?.setInstallOnQuit(!state.manual);
    // A press counts for one download only.
    const installNow = updateAsked && (liveOk || !isLive());
    updateAsked = liveOk = false;
    set({ status: 'ready', version, percent: 100, error: '', installError: '', installing: false });
    if (installNow) install();
  }

  function startDownload(retried = false): Commanded {
    if (state.fake) {
      if (state.status === 'available' || state.status === 'error') {
        set({ status: 'downloading', percent: 0, error: '', installError: '' });
        pretend.download();
      }
      return DONE;
    }
    if (state.status === 'downloading' || state.status === 'ready') return DONE;
    if (!state.version) return no(t(msg('No new version found to download.')));
    const run = { asked: updateAsked };
    download = run;
    set({ status: 'downloading', percent: 0, error: '' });
    updater?.download().catch(error => downloadFailed(error, run, retried));
    return DONE;
  }

  function downloadFailed(error: Error, run: { asked: boolean }, retried: boolean) {
    if (error.message === 'cancelled') return;
    report(error);
    if (error.message.includes('404') && !retried) {
      // A newer release tidied the version away that was found earlier.
      if (!run.asked) retryAt = Date.now() + RETRY_AFTER_MS;
      void lookAgain(run.asked, error);
      return;
    }
    // The updater's own event was here first.
    if (state.status !== 'downloading') return;
    if (!run.asked) return failQuietly(error);
    updateAsked = false;
    fail(error, 'download');
  }

  async function lookAgain(asked: boolean, first: Error) {
    set({ status: 'checking', error: '' });
    try {
      await updater?.check();
    } catch (error) {
      if (!asked) return failQuietly(error ?? first);
      updateAsked = false;
      return fail(error ?? first, 'download');
    }
    if (state.status === 'downloading') {
      if (asked) updateAsked = download.asked = true;
    } else if (state.status === 'available') {
      updateAsked = asked;
      startDownload(true);
    } else if (asked) {
      updateAsked = false;
    }
  }

  // What the card commands.

  async function sendOutside(going: Promise<Commanded>, patch: Partial<UpdateState> = {}) {
    const answer = await going;
    if (answer.ok) set({ opened: true, ...patch });
    return answer;
  }

  const openStore = () => sendOutside(outside.store(), { checkedAt: Date.now() });

  const withoutUpdater = async () =>
    state.store
      ? openStore()
      : no(t(msg('Updates come with the installed app. This copy runs from source.')));

  async function check(): Promise<Commanded> {
    if (state.fake) return DONE;
    if (!updater) return withoutUpdater();
    if (state.status === 'downloading' || state.installing) return DONE;
    try {
      await updater.check();
    } catch (error) {
      report(error);
      if (!waitsOrReady()) fail(error, 'check', { checkedAt: Date.now() });
    }
    return DONE;
  }

  async function update(wanted: { liveOk?: boolean } = {}): Promise<Commanded> {
    liveOk = wanted.liveOk === true;
    if (!updater && state.store) return openStore();
    const found = state.status === 'available' || state.status === 'error';
    const nothingFound = () => no(t(msg('No new version found to update to.')));
    if (state.manual) return found ? sendOutside(outside.macDownload()) : nothingFound();
    if (state.status === 'ready') {
      return isLive() && !liveOk ? no(t(msg("You're live: update after your stream."))) : install();
    }
    if (state.status === 'downloading') {
      updateAsked = download.asked = true;
      publish();
      return DONE;
    }
    if (!found) return nothingFound();
    updateAsked = true;
    const answer = startDownload();
    if (!answer.ok) updateAsked = false;
    return answer;
  }

  function install(): Commanded {
    if (state.status !== 'ready') return no(t(msg('No update is ready to install yet.')));
    set({ installError: '', installing: true });
    if (state.fake) {
      pretend.install();
      return DONE;
    }
    // The page's request is answered before the app begins to quit.
    setImmediate(() => {
      try {
        updater?.quitAndInstall();
      } catch (error) {
        installFailed(error as Error);
      }
    });
    return DONE;
  }

  function installFailed({ message }: Error) {
    console.warn('[updater] install failed:', message);
    set({ installing: false, installError: "The update couldn't start. Try again in a moment." });
  }

  return {
    /** Before an updater is there: the Store copy, or a pretended update. */
    start() {
      if (updater) return;
      if (shell.app.storeCopy) return set({ status: 'store', store: true });
      const pretended = readPretended(deps.pretended);
      if (!pretended) return;
      pretendLive = pretended.live;
      set({ status: 'available', version: pretended.version, fake: true, checkedAt: Date.now() });
      downloadQuietly();
    },

    attach(one: Updater, { manual }: { manual: boolean }) {
      updater = one;
      pretend.stop();
      one.setLog(updaterLogger);
      one.setInstallOnQuit(!manual);
      set({ status: 'current', fake: false, manual });
      listen(one);

      let focusCheckAt = Date.now();
      const timer = setInterval(check, CHECK_EVERY_MS).unref();
      letGo.push(
        () => clearInterval(timer),
        shell.on('windowFocused', () => {
          if (Date.now() - focusCheckAt < CHECK_EVERY_MS) return;
          focusCheckAt = Date.now();
          void check();
        }),
      );
      void check();
    },

    /** Once a run, before the server stops: whether a waiting update installs as the app closes. */
    beforeClose({ shutdown = false } = {}) {
      if (closeDecided) return;
      closeDecided = true;
      if (!updater || state.manual) return;
      updater.setInstallOnQuit(state.status === 'ready' && !shutdown && !isLive());
    },

    check,
    download: async () => (updater || state.fake ? startDownload() : withoutUpdater()),
    update,
    install: async () => install(),
    snapshot,
    publish,
    changelogUrl: around.changelogUrl,
    stop() {
      pretend.stop();
      for (const release of letGo.splice(0)) release();
    },
  };
}
export type Updates = ReturnType<typeof createUpdates>;
