import { useEffect } from 'react';
import { useLive } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { useCloudLink } from '../../account/index.ts';

/** How the simulcasts went, the newest first. Those from the cloud belong to an account. */
export function useReports(isLive: boolean) {
  const { value, ask } = useAnswer(async () => {
    const { current, reports } = await apiRequest('GET /api/relay/reports');
    return current ? [current, ...reports] : reports;
  });
  const isOnPc = useLive('settings', ({ relay }) => relay.where === 'pc');
  const { link } = useCloudLink();
  const canAsk = isOnPc || link?.signedIn === true;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a stream that ends has a new one.
  useEffect(() => {
    if (canAsk) void ask();
  }, [canAsk, isLive, ask]);
  return value;
}
