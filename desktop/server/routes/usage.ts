import type { UsageReports } from '../../logs/usageReports.ts';
import type { Route } from '../router.ts';

export function mountUsageRoutes(route: Route, { usage }: { usage: Pick<UsageReports, 'fromApp'> }) {
  // Pages send these while they close, and nobody reads the answer.
  route('POST /api/usage/events', ({ body, res }) => {
    usage.fromApp(body.events);
    res.status(204).end();
    return undefined;
  });
}
