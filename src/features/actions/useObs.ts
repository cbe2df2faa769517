import { createContext, useContext, useEffect } from 'react';
import type { ObsLinkStatus } from '#shared/contract/obs.ts';
import { usePanel } from '../../live/panel.ts';
import { apiRead, apiRequest } from '../../services/api.ts';
import { useAnswer } from '../../services/useAnswer.ts';

type Link = Pick<ObsLinkStatus, 'state' | 'error' | 'kind'>;

const NOTHING: readonly string[] = [];
const NOT_LINKED: Link = { state: 'idle', error: null, kind: null };

async function askLink(): Promise<Link> {
  const { connected, error, kind } = await apiRead('GET /api/obs/status');
  return {
    state: connected ? 'connected' : 'idle',
    error: connected ? null : error,
    kind: kind === 'password' ? kind : null,
  };
}

/** A link that holds or is switched off has no trouble, whatever it had before. */
export const withoutOldTrouble = <Status extends { state: string; error: string | null }>(status: Status) =>
  ['connected', 'idle'].includes(status.state) ? { ...status, error: null } : status;

/** The link to OBS, and what there is to choose from while it holds. */
export function useObs() {
  const { value } = usePanel(askLink, { obsStatus: (_, { status }) => withoutOldTrouble(status) });
  const scenes = useAnswer(async () => {
    const answer = await apiRequest('GET /api/obs/scenes');
    // OBS tells its last scene first.
    const main = answer.scenes.map(({ sceneName }) => sceneName).reverse();
    return { main, vertical: answer.vertical };
  });
  const inputs = useAnswer(async () =>
    (await apiRequest('GET /api/obs/inputs')).inputs.map(({ inputName }) => inputName),
  );
  const link = value ?? NOT_LINKED;
  const isConnected = link.state === 'connected';
  const { ask: askScenes } = scenes;
  const { ask: askInputs } = inputs;

  useEffect(() => {
    if (!isConnected) return;
    askScenes();
    askInputs();
  }, [isConnected, askScenes, askInputs]);

  return {
    link,
    isConnected,
    scenes: (isConnected && scenes.value?.main) || NOTHING,
    verticalScenes: (isConnected && scenes.value?.vertical) || NOTHING,
    sources: (isConnected && inputs.value) || NOTHING,
    isAsking: scenes.isAsking || inputs.isAsking,
    refresh() {
      askScenes();
      askInputs();
    },
  };
}
export type Obs = ReturnType<typeof useObs>;

/** One link serves every field of the page. */
export const ObsContext = createContext<Pick<Obs, 'isConnected' | 'scenes' | 'verticalScenes' | 'sources'>>({
  isConnected: false,
  scenes: NOTHING,
  verticalScenes: NOTHING,
  sources: NOTHING,
});
export const useObsNames = () => useContext(ObsContext);
