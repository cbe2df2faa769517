/*
 * Offers the restart that finishes a downloaded update, as a top bar button and once as a question
 * that comes by itself. Both go through the same offer function, which asks, posts the update and
 * stores the state that comes back. The version is the switch for everything: while it is empty,
 * the button leaves and no question is planned.
 */
import { RotateCw } from 'lucide-react';
import { useCallback, useEffect, useRef, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { apiPostWithToast } from '../../services/api.ts';
import { windowMemory } from '../../services/stored.ts';
import { askConfirm, whenNothingIsOpen } from '../layers/index.ts';
import { BusyIcon, useLastShown, usePresence } from '../motion/index.ts';
import { useUpdates } from '../updates/useUpdates.ts';

const ASKED = 'sd-restart-asked';
const ASK_AFTER_MS = 1500;
/** The app is gone before this; if not, the button works again. */
const RESTARTS_WITHIN_MS = 30_000;

/** True once for each version and session of the window. */
function isFirstQuestion(version: string) {
  // Without a memory it would ask again with every change of page.
  return windowMemory.recall(ASKED) !== version && windowMemory.keep(ASKED, version);
}

/** An update that waits for a restart. It keeps quiet while the streamer is live. */
export function UpdateReadyBanner() {
  const [updates, setUpdates] = useUpdates();
  const [busy, setBusy] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Without this the timer could set state after the button is gone.
  useEffect(() => () => clearTimeout(timer.current), []);

  const app = updates?.app;
  // Leaves out manual updates, ones already installing, and the time the streamer is live.
  const isReady = app?.status === 'ready' && !app.manual && !app.installing && !updates?.live;
  const version = isReady ? app.version : '';
  const { mounted, closing } = usePresence(version !== '', 200);
  // Keeps the last version while the button animates out, when the current one is already empty;
  // the tooltip and a late click still need it.
  const shownVersion = useLastShown(version !== '', version);
  // An install error frees the button at once, without waiting for the timer.
  const restarting = busy && !app?.installError;

  const offer = useCallback(
    async (offered: string) => {
      const yes = await askConfirm({
        title: t('Sendaro {version} is ready', { version: offered }),
        body: t(
          "Restart now to finish updating. Sendaro closes and opens again in about 10 seconds. If you're streaming from OBS, your stream keeps going.",
        ),
        confirmLabel: t('Restart now'),
        cancelLabel: t('Later'),
      });
      if (!yes) return;
      clearTimeout(timer.current);
      setBusy(true);
      const answer = await apiPostWithToast('POST /api/updates/update', {
        body: { liveOk: false },
        failMessage: t("Couldn't start the update"),
      });
      if (answer?.updates) setUpdates(answer.updates);
      // With an answer the button stays busy for up to 30 seconds; without one the delay is 0, so
      // it can be tried again right away.
      timer.current = setTimeout(() => setBusy(false), answer ? RESTARTS_WITHIN_MS : 0);
    },
    [setUpdates],
  );

  useEffect(() => {
    if (!version) return;
    // Returned as the effect's cleanup. The memory is checked inside the callback, so a version
    // counts as asked only when its question is really about to open.
    return whenNothingIsOpen(() => {
      if (isFirstQuestion(version)) offer(version);
    }, ASK_AFTER_MS);
  }, [version, offer]);

  if (!mounted) return null;
  const label = restarting ? t('Restarting…') : t('Restart to update');
  return (
    <button
      type="button"
      className="ui-topbtn bar-accent ui-leave"
      data-closing={closing || undefined}
      disabled={restarting}
      aria-busy={restarting}
      aria-label={label}
      title={t('Sendaro {version} is downloaded. Restart to finish updating.', { version: shownVersion })}
      onClick={() => offer(shownVersion)}
    >
      <BusyIcon icon={RotateCw} busy={restarting} size={14} />
      <span className="bar-spare">{label}</span>
    </button>
  );
}
