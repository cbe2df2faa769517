/*
 * Joins the shared update snapshot with what this hook keeps itself, a running request and a
 * restart that was asked for, and gives the card its step and the one action that fits it. An
 * update is confirmed unless it is manual, then posted, and the snapshot that comes back is
 * stored. One that was ready then counts as restarting, for 30 seconds at most.
 */
import { useEffect, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { apiPostWithToast } from '../../services/api.ts';
import { askConfirm } from '../layers/index.ts';
import { questionOf } from './cardWords.ts';
import { updateStateOf } from './updateState.ts';
import { useUpdateCheck, useUpdates } from './useUpdates.ts';

/** The app has restarted by then, or it won't. */
const RESTARTS_WITHIN_MS = 30_000;

/** The app's own update: where it stands, and the one step that the streamer can take. */
export function useUpdateCard() {
  const [updates, setUpdates] = useUpdates();
  const { check, isChecking } = useUpdateCheck();
  const [busy, setBusy] = useState(false);
  /** The restart that was asked for. It says nothing of a newer version. */
  const [restart, setRestart] = useState({ version: '', late: false });
  const app = updates?.app;
  const version = app?.version ?? '';
  // An empty version must not match, as restart starts with one too. A newer version ends the
  // match, and with it the old request.
  const asked = version !== '' && restart.version === version;
  const late = asked && restart.late;
  const installError = (app?.status === 'ready' && !app.installing && app.installError) || '';
  const installing = !installError && !late && (asked || Boolean(app?.installing));
  const step = updateStateOf(updates, { installing, installFailed: late || installError !== '' });

  useEffect(() => {
    if (!installing) return;
    // Setting late turns installing off, so the step moves from 'installing' to 'installFailed'
    // and the button works again.
    const timer = setTimeout(() => setRestart({ version, late: true }), RESTARTS_WITHIN_MS);
    return () => clearTimeout(timer);
  }, [installing, version]);

  async function update() {
    if (!updates || (!updates.app.manual && !(await askConfirm(questionOf(updates))))) return;
    const wasReady = updates.app.status === 'ready';
    setBusy(true);
    setRestart({ version: '', late: false });
    const answer = await apiPostWithToast('POST /api/updates/update', {
      body: { liveOk: updates.live },
      failMessage: t("Couldn't start the update"),
    });
    setBusy(false);
    if (answer?.updates) setUpdates(answer.updates);
    // Only an update that was ready restarts without a download first. A null answer marks it late
    // at once, so the failure shows without the wait.
    if (wasReady) setRestart({ version, late: answer === null });
  }

  return { updates, step, busy: busy || isChecking, installError, act: step === 'needed' ? check : update };
}
export type UpdateCardState = ReturnType<typeof useUpdateCard>;
