import { EventEmitter, once } from 'node:events';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import { createLine } from '../../lib/inTurn.ts';
import type { AskObs } from './operations.ts';

/** The longest that plays a video. */
const TRANSITION_MS = 20_000;
const CUT_MS = 1000;
/** None begins where viewers see the scene itself, as OBS can be set. */
const BEGINS_MS = 500;

/** In studio mode viewers see a copy of the scene, as it was when it went on air. */
export function createStudioMode(request: AskObs) {
  const inTurn = createLine();
  const events = new EventEmitter();
  let isChanging = false;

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

  return {
    /** Shows viewers what has changed in a scene that is on air. */
    airAgain: (sceneName: string) => inTurn(() => airAgain(sceneName)),
    onEvent(type: string) {
      if (type === 'SceneTransitionStarted') isChanging = true;
      if (type === 'SceneTransitionEnded') isChanging = false;
      events.emit(type);
    },
  };
}
export type StudioMode = ReturnType<typeof createStudioMode>;
