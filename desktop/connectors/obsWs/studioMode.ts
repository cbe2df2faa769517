import { EventEmitter, once } from 'node:events';
import { itemsOf, type Members, own, toText } from '#shared/settings/rules.ts';
import { createLine } from '../../lib/inTurn.ts';
import { entryOf } from '../../lib/maps.ts';
import type { AskObs } from './operations.ts';
import type { Switches } from './sceneItems.ts';

/** The longest that plays a video. */
const TRANSITION_MS = 20_000;
const CUT_MS = 1000;
/** None begins where viewers see the scene itself, as OBS can be set. */
const BEGINS_MS = 500;

/** From then on, viewers see all scenes as they are, or as they were at that moment. */
const AFRESH = ['SceneTransitionStarted', 'StudioModeStateChanged', 'CurrentSceneCollectionChanged'];

/** In studio mode viewers see a copy of the scene, as it was when it went on air. */
export function createStudioMode(request: AskObs) {
  const inTurn = createLine();
  const events = new EventEmitter();
  let isChanging = false;
  /** What was shown or hidden since a scene went on air last, as viewers still have it. By scene, and by the item's id. */
  const notAired = new Map<string, Map<unknown, boolean>>();

  /** False when it doesn't come in time. */
  const heard = (type: string, withinMs: number) =>
    once(events, type, { signal: AbortSignal.timeout(withinMs) }).then(
      () => true,
      () => false,
    );
  const previewed = async () => toText((await request('GetCurrentPreviewScene')).currentPreviewSceneName);

  /** The streamer's own transition may play a video, and the webcam would be seen until its end. */
  async function cutTo(sceneName: string) {
    const { transitions } = await request('GetSceneTransitionList');
    const cut = itemsOf(transitions).find(one => own(one, 'transitionKind') === 'cut_transition');
    const { transitionName } = await request('GetSceneSceneTransitionOverride', { sceneName });
    const goBy = (name: unknown) =>
      request('SetSceneSceneTransitionOverride', { sceneName, transitionName: name });
    await goBy(own(cut, 'transitionName') ?? transitionName);
    try {
      await request('SetCurrentProgramScene', { sceneName });
    } finally {
      await goBy(transitionName);
    }
  }

  async function airAgain(sceneName: string) {
    if ((await request('GetStudioModeEnabled')).studioModeEnabled !== true) return;
    // OBS takes no other scene meanwhile, and doesn't say so.
    if (isChanging) await heard('SceneTransitionEnded', TRANSITION_MS);
    isChanging = false;
    if ((await request('GetCurrentProgramScene')).currentProgramSceneName !== sceneName) return;
    const prepared = await previewed();
    const [begun, aired] = [
      heard('SceneTransitionStarted', BEGINS_MS),
      heard('CurrentProgramSceneChanged', CUT_MS),
    ];
    await cutTo(sceneName);
    // What was on air takes the place of the scene that the streamer prepares.
    if (prepared === sceneName || !(await begun)) return;
    await aired;
    if ((await previewed()) === prepared) return;
    // The next one asks which scene that is.
    const isBack = heard('CurrentPreviewSceneChanged', CUT_MS);
    await request('SetCurrentPreviewScene', { sceneName: prepared });
    await isBack;
  }

  /** OBS can be set to show viewers the scene itself. */
  async function isCopied(sceneName: string) {
    if ((await request('GetStudioModeEnabled')).studioModeEnabled !== true) return false;
    if ((await request('GetCurrentProgramScene')).currentProgramSceneName !== sceneName) return false;
    return (await request('GetSourceActive', { sourceName: sceneName })).videoActive !== true;
  }

  return {
    /** Shows viewers what has changed in a scene that is on air. */
    airAgain: (sceneName: string) => inTurn(() => airAgain(sceneName)),
    /** Of a scene on air, what viewers see or miss other than OBS tells. Groups aren't copied. */
    async stillAired(sceneName: string): Promise<Switches | undefined> {
      return notAired.get(sceneName)?.size && (await isCopied(sceneName))
        ? notAired.get(sceneName)
        : undefined;
    },
    onEvent(type: string, data: Members) {
      if (type === 'SceneTransitionStarted') isChanging = true;
      if (type === 'SceneTransitionEnded') isChanging = false;
      if (AFRESH.includes(type)) notAired.clear();
      if (type === 'SceneItemEnableStateChanged') {
        const items = entryOf(notAired, toText(data.sceneName), () => new Map());
        // Switched back, it is as viewers have it.
        if (!items.delete(data.sceneItemId)) items.set(data.sceneItemId, data.sceneItemEnabled !== true);
      }
      events.emit(type);
    },
    /** The link is gone, and with it whatever OBS tells meanwhile. */
    onLeft() {
      isChanging = false;
      notAired.clear();
    },
  };
}
export type StudioMode = ReturnType<typeof createStudioMode>;
