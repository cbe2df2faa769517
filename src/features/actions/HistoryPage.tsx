/*
 * Shows the runs once `useRuns` has them, and lets the streamer clear them.
 */
import './actions.css';
import './history/history.css';
import { toast } from '../../components/layers/index.ts';
import { t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { RecentRuns } from './history/RecentRuns.tsx';
import { useRuns } from './history/runs.ts';

/** What every action did, and why a step failed. */
export default function HistoryPage() {
  const { runs, forget } = useRuns();

  async function clear() {
    try {
      await apiRequest('DELETE /api/actions/history');
      // Only after the request has succeeded: if it fails, the runs stay on the page beside the
      // message.
      forget();
    } catch {
      toast.error(t('Could not clear the history'));
    }
  }
  return runs && <RecentRuns runs={runs} onClear={clear} limit={200} />;
}
