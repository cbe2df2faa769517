import { createViewerMetrics } from '../../features/analytics/viewerMetrics.ts';
import type { Ground, Wired } from './ground.ts';

/** What the app remembers of its viewers from one stream to the next. */
export function wireAnalytics({ shell, hub }: Ground): Wired {
  const viewerMetrics = createViewerMetrics(shell.paths.userData());
  hub.use({ viewerMetrics });
  return { stop: viewerMetrics.stop };
}
