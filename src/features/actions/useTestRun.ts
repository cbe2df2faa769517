/*
 * Has the app run one action for a simulated viewer, and shows a notice if the request fails.
 */
import type { SimulatedViewer } from '#shared/contract/actions.ts';
import { toast } from '../../components/layers/index.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow } from '../../live/index.tsx';
import { ApiError, apiRequest } from '../../services/api.ts';

/**
 * Status 0 stands for an error without an answer from the app, and gets the sentence without a
 * number.
 */
function refusal(error: unknown) {
  const status = error instanceof ApiError ? error.status : 0;
  if (status === 404) {
    return t("Could not run the action: the app can't find it yet. Try again in a moment.");
  }
  return status
    ? t('Could not run the action (the app answered {status})', { status })
    : t('Could not run the action');
}

/** Runs an action as it stands on the page. What comes of it is told by the history. */
export function useTestRun() {
  const { saved } = useAppWindow();
  return async (id: string, mock: SimulatedViewer) => {
    // Only the id is sent, not the action itself, so the edits have to be saved first. If they
    // aren't, nothing runs.
    if (!(await saved())) return;
    await apiRequest('POST /api/actions/run/:id', { params: { id }, body: { mock } }).catch(error =>
      toast.error(refusal(error)),
    );
  };
}
