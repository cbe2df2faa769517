/*
 * Follows the link to OBS and asks for its scenes and inputs each time the link comes up. The
 * answers may outlive the link, so the returned lists are emptied as soon as it is down. Fields of
 * the page read the names through the context instead of asking for themselves.
 */
import { createContext, useContext, useEffect } from 'react';
import { useObsLink } from '../../live/obsLink.ts';
import { apiRequest } from '../../services/api.ts';
import { useAnswer } from '../../services/useAnswer.ts';

/**
 * One shared empty list stays the same object from draw to draw, so whatever depends on it doesn't
 * see a change.
 */
const NOTHING: readonly string[] = [];
const NO_SCENES: ReadonlyMap<string, readonly string[]> = new Map();

/** The link to OBS, and what there is to choose from while it holds. */
export function useObs() {
  const link = useObsLink();
  const scenes = useAnswer(async () => {
    const answer = await apiRequest('GET /api/obs/scenes');
    // OBS tells its last scene first.
    const main = answer.scenes.reverse();
    // The names and the map of sources are both built from the reversed list, so they share its
    // order.
    return {
      main: main.map(({ sceneName }) => sceneName),
      vertical: answer.vertical,
      // An older app that the website shows doesn't tell them.
      inScene: new Map(main.map(({ sceneName, sources = [] }) => [sceneName, sources])),
      inVerticalScene: new Map(Object.entries(answer.verticalSources ?? {})),
    };
  });
  const inputs = useAnswer(async () =>
    (await apiRequest('GET /api/obs/inputs')).inputs.map(({ inputName }) => inputName),
  );
  const isConnected = link.state === 'connected';
  const { ask: askScenes } = scenes;
  const { ask: askInputs } = inputs;

  // Nothing is asked while the link is down. A link that comes back asks again, as scenes may have
  // changed.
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
    inScene: (isConnected && scenes.value?.inScene) || NO_SCENES,
    inVerticalScene: (isConnected && scenes.value?.inVerticalScene) || NO_SCENES,
    isAsking: scenes.isAsking || inputs.isAsking,
    // Doesn't look at the link first, unlike the effect above.
    refresh() {
      askScenes();
      askInputs();
    },
  };
}
export type Obs = ReturnType<typeof useObs>;

/** One link serves every field of the page. */
export const ObsContext = createContext<
  Pick<Obs, 'isConnected' | 'scenes' | 'verticalScenes' | 'sources' | 'inScene' | 'inVerticalScene'>
>({
  isConnected: false,
  scenes: NOTHING,
  verticalScenes: NOTHING,
  sources: NOTHING,
  inScene: NO_SCENES,
  inVerticalScene: NO_SCENES,
});
export const useObsNames = () => useContext(ObsContext);
