import { useEffect, useRef } from 'react';
import type { Body } from '#shared/contract/index.ts';
import type { TipServicesView } from '#shared/contract/tips.ts';
import { dialsOut, TIP_SERVICE_IDS } from '#shared/tipServices.ts';
import { useFrame } from '../../../live/index.tsx';
import { usePanel } from '../../../live/panel.ts';
import { apiPostWithToast, apiRequest } from '../../../services/api.ts';
import { usePoll } from '../../../services/usePoll.ts';

const POLL_MS = 2000;
/** A service has usually answered by then. */
const SETTLED_MS = 1200;

const isSettling = (config: TipServicesView) =>
  TIP_SERVICE_IDS.some(
    service => dialsOut(service) && ['connecting', 'retrying'].includes(config[service].live.state),
  );

/** The tip services as they are set up, and how their connections stand. */
export function useDonationsConfig() {
  const { value: config, ask } = usePanel(() => apiRequest('GET /api/donations/config'), {});
  usePoll(ask, config && isSettling(config) ? POLL_MS : null);
  // The last tip is part of it.
  useFrame('chat', ({ message }) => message.eventClass === 'tip' && Boolean(message.provider) && void ask());
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  return {
    config,
    /** False when that failed, of which the streamer is told. */
    async save(body: Body<'POST /api/donations/config'>, failMessage: string) {
      const answer = await apiPostWithToast('POST /api/donations/config', { body, failMessage });
      void ask();
      clearTimeout(timer.current);
      timer.current = setTimeout(ask, SETTLED_MS);
      return answer !== null;
    },
  };
}
export type DonationsConfig = ReturnType<typeof useDonationsConfig>;
