import type { ObsLinkStatus } from '#shared/contract/obs.ts';
import { apiRead } from '../services/api.ts';
import { usePanel } from './panel.ts';

type Link = Pick<ObsLinkStatus, 'state' | 'error' | 'kind' | 'elsewhere'>;

const NOT_LINKED: Link = { state: 'idle', error: null, kind: null, elsewhere: '' };

async function askLink(): Promise<Link> {
  const { connected, error, kind, elsewhere } = await apiRead('GET /api/obs/status');
  return {
    state: connected ? 'connected' : 'idle',
    error: connected ? null : error,
    kind: kind === 'password' ? kind : null,
    elsewhere,
  };
}

/** A link that holds or is switched off has no trouble, whatever it had before. */
export const withoutOldTrouble = <Status extends { state: string; error: string | null }>(status: Status) =>
  ['connected', 'idle'].includes(status.state) ? { ...status, error: null } : status;

/** How the app's link to OBS stands. What was wrong stays until another try has told more. */
export const useObsLink = () =>
  usePanel(askLink, {
    obsStatus: (before, { status }) =>
      status.state === 'connecting'
        ? { ...before, state: status.state, elsewhere: status.elsewhere }
        : withoutOldTrouble(status),
  }).value ?? NOT_LINKED;
