/*
 * Ties an updater to the rules in nextUpdatePhase and carries out what they decide. Updater events
 * and the presses meant for it go through happened, which replaces the phase, lets carryOut start
 * or stop work, and broadcasts a snapshot; the outcome of that work comes back as further events.
 * Store and manual copies are sent outside the app instead. start serves the store copy or a
 * pretended update, attach replaces that with a given updater, and beforeClose settles once
 * whether a quit installs.
 */
import type { Broadcast } from '#shared/contract/index.ts';
import type { UpdatesSnapshot } from '#shared/contract/updates.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { throttle } from '../../lib/throttle.ts';
import type { Shell, Updater } from '../../shell/index.ts';
import { type CardExtrasDeps, createCardExtras } from './cardExtras.ts';
import { nextUpdatePhase, shownPhase, type UpdateEvent, type UpdatePhase, versionOf } from './phase.ts';
import { createPretendUpdate, readPretended } from './pretend.ts';
import { type Commanded, createUpdateElsewhere } from './updateElsewhere.ts';
import { createUpdaterLog, whyInstallFailed } from './whyUpdateFailed.ts';

const CHECK_EVERY_MS = 60_000;
const PERCENT_EVERY_MS = 1000;

interface Deps extends CardExtrasDeps {
  shell: Pick<Shell, 'app' | 'mac' | 'on' | 'openExternal'>;
  broadcast: Broadcast;
  /** Viewers have a stream that this app sends. */
  endsStream(): boolean;
  t: Translate;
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
  const extras = createCardExtras(deps);
  const elsewhere = createUpdateElsewhere(deps);
  const { updaterLogger, report } = createUpdaterLog();

  let updater: Updater | null = null;
  let phase: UpdatePhase = { status: 'off' };
  // How this copy is updated: through the store, by a download the streamer installs by hand, or
  // as a pretended update. start and attach set these.
  const copy = { store: false, manual: false, fake: false };
  const seen = { checkedAt: 0, opened: false };
  let pretendLive = false;
  let closeDecided = false;
  // What ends the present updater's listeners and timer; release runs and empties it.
  const letGo: (() => void)[] = [];

  const isLive = () => pretendLive || extras.isLive();

  const snapshot = (): UpdatesSnapshot => ({
    app: {
      ...shownPhase(phase),
      ...copy,
      ...seen,
      current: shell.app.version,
      notes: extras.changelogUrl('app', versionOf(phase)),
    },
    scripts: extras.oldScripts(),
    changelog: extras.changelog(),
    live: isLive(),
    endsStream: deps.endsStream(),
    rules: extras.rules(),
  });

  const publish = () => broadcast('updates', { updates: snapshot() });
  // The interval is a function because copy.fake changes after this line: a pretended update has
  // no wait between percents.
  const publishPercent = throttle(publish, () => (copy.fake ? 0 : PERCENT_EVERY_MS));

  function happened(event: UpdateEvent) {
    const before = phase;
    phase = nextUpdatePhase(before, event, { now: Date.now(), live: isLive(), manual: copy.manual });
    // Set ahead of the early return, so a check that leaves the phase as it was still counts as
    // one.
    if (['none', 'found', 'checkFailed'].includes(event.type)) seen.checkedAt = Date.now();
    if (phase === before) return;
    carryOut(before);
    if (event.type === 'progress' && phase.status === 'downloading') publishPercent.call();
    else publish();
  }

  /** What the new phase asks of the updater. */
  function carryOut(before: UpdatePhase) {
    // Each new percent makes a new downloading phase too. Comparing with the phase before keeps
    // that from starting a second download.
    if (phase.status === 'downloading' && before.status !== 'downloading') void download();
    // Happens when a stream begins during a download that nobody pressed for, and after a download
    // that failed quietly.
    if (phase.status === 'available' && before.status === 'downloading') updater?.cancelDownload();
    // After a 404 the phase is checking with lost set, and a fresh look finds what takes the
    // file's place. The checking event of that look returns the same phase, so it sets off no
    // further one.
    if (phase.status === 'checking' && phase.lost) void look();
    if (phase.status === 'ready') {
      // What arrives while the app closes waits for the next close.
      if (before.status !== 'ready' && !closeDecided) updater?.setInstallOnQuit(!copy.manual);
      // The page's request is answered before the app begins to quit.
      if (phase.installing) setImmediate(quitAndInstall);
    } else if (before.status === 'ready') updater?.setInstallOnQuit(false);
  }

  async function look() {
    try {
      await updater?.check();
    } catch (error) {
      report(error);
      happened({ type: 'checkFailed', error: error as Error });
    }
  }

  async function download() {
    try {
      await updater?.download();
    } catch (error) {
      // A cancelled download is no failure: it must neither raise the count of failures nor put an
      // error on the card.
      if ((error as Error).message === 'cancelled') return;
      report(error);
      happened({ type: 'downloadFailed', error: error as Error });
    }
  }

  function quitAndInstall() {
    try {
      updater?.quitAndInstall();
    } catch (error) {
      installFailed(error as Error);
    }
  }

  function installFailed(error: Error) {
    console.warn('[updater] install failed:', error.message);
    const why = copy.fake ? error.message : whyInstallFailed(error, t);
    happened({ type: 'installFailed', why });
  }

  function listen(one: Updater) {
    letGo.push(
      one.on('checking', () => happened({ type: 'checking' })),
      one.on('none', () => happened({ type: 'none' })),
      one.on('available', ({ version }) => happened({ type: 'found', version })),
      one.on('progress', ({ percent }) => happened({ type: 'progress', percent: Math.floor(percent) })),
      one.on('downloaded', ({ version }) => happened({ type: 'downloaded', version })),
      // A check or a download that fails says so itself.
      one.on('error', error => {
        // An install can fail by throwing or through this event. Both ways lead to installFailed,
        // which keeps the version ready and lets the streamer press again.
        if (phase.status === 'ready' && phase.installing) installFailed(error);
        else report(error);
      }),
    );
  }

  function release() {
    publishPercent.cancel();
    // splice empties the list first, so a second release does nothing and attach can fill it anew.
    for (const end of letGo.splice(0)) end();
  }

  async function sendOutside(going: Promise<Commanded>) {
    const answer = await going;
    if (answer.ok) {
      seen.opened = true;
      publish();
    }
    return answer;
  }

  function openStore() {
    seen.checkedAt = Date.now();
    return sendOutside(elsewhere.store());
  }

  const withoutUpdater = async () =>
    copy.store ? openStore() : no(t('Updates come with the installed app. This copy runs from source.'));

  async function check(): Promise<Commanded> {
    if (!updater) return withoutUpdater();
    // A failed look still answers ok, since the failure reaches the page through the phase. A
    // download or an install under way isn't disturbed.
    if (phase.status !== 'downloading' && !shownPhase(phase).installing) await look();
    return DONE;
  }

  const hasVersion = () => versionOf(phase) !== '';

  async function update(wanted: { liveOk?: boolean } = {}): Promise<Commanded> {
    const liveOk = wanted.liveOk === true;
    if (!updater && copy.store) return openStore();
    // A manual copy can't download or install by itself, so only a version found or an error leads
    // on from there.
    const canFollow = ['available', 'error', ...(copy.manual ? [] : ['downloading', 'ready'])];
    if (!canFollow.includes(phase.status)) return no(t('No new version found to update to.'));
    if (copy.manual) return sendOutside(elsewhere.macDownload());
    // An error phase may hold no version, for example when the very first check failed.
    if (!hasVersion()) return no(t('No new version found to download.'));
    // Only a finished download is refused here. A press while live may still start one: without
    // liveOk it ends as ready with installing false if the stream is still on.
    if (phase.status === 'ready' && isLive() && !liveOk) {
      return no(t("You're live: update after your stream."));
    }
    happened({ type: 'press', liveOk });
    return DONE;
  }

  return {
    /** Before an updater is there: the Store copy, or a pretended update. */
    start() {
      // An updater that is already attached must not be replaced by a pretended one.
      if (updater) return;
      if (shell.app.storeCopy) {
        copy.store = true;
        phase = { status: 'store' };
        return publish();
      }
      const pretended = readPretended(deps.pretended);
      if (!pretended) return;
      pretendLive = pretended.live;
      copy.fake = true;
      updater = createPretendUpdate(pretended.version);
      letGo.push(updater.cancelDownload);
      listen(updater);
      void look();
    },

    attach(one: Updater, { manual }: { manual: boolean }) {
      // The old updater has to fall silent first, or its late events would change the new one's
      // phase.
      release();
      updater = one;
      one.setLog(updaterLogger);
      one.setInstallOnQuit(!manual);
      Object.assign(copy, { fake: false, manual });
      phase = { status: 'current' };
      publish();
      listen(one);

      // Counts from now because attach itself checks at once. A focus 30 seconds later is under
      // the 60,000 ms and skipped; one after 61 seconds checks.
      let focusCheckAt = Date.now();
      // unref keeps this timer from holding the process open.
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
      if (!updater || copy.manual) return;
      // With a version ready, a live stream or a shutdown still gives false, and the update isn't
      // installed on this quit.
      updater.setInstallOnQuit(phase.status === 'ready' && !shutdown && !isLive());
    },

    check,
    async download() {
      if (!updater) return withoutUpdater();
      if (!hasVersion()) return no(t('No new version found to download.'));
      // Carries no press, so the finished download stays ready until an install, a press or a
      // close.
      happened({ type: 'download' });
      return DONE;
    },
    update,
    async install() {
      if (phase.status !== 'ready') return no(t('No update is ready to install yet.'));
      // A second request during an install returns the same phase, so quitAndInstall isn't
      // scheduled twice.
      happened({ type: 'install' });
      return DONE;
    },
    snapshot,
    publish,
    changelogUrl: extras.changelogUrl,
    isLive,
    /** Whether a quit would, and the streamer hasn't agreed to it with the update. */
    endsStream: () => deps.endsStream() && !shownPhase(phase).installing,
    stop: release,
  };
}
export type Updates = ReturnType<typeof createUpdates>;
