import type { CustomSceneFrames } from '#shared/contract/customScenes.ts';
import type { Row } from '#shared/removal.ts';
import type { CustomScene } from '#shared/settings/customScenes.ts';
import { peekAlertQueue } from '../alertBus.ts';
import { isFree, joinWaiting } from '../waiting.ts';

const SOURCE = 'customscene';
const USUAL_MS = 5000;
const USUAL_ENTER_MS = 500;
const USUAL_EXIT_MS = 400;
/** However slowly its layers come, a scene has arrived by then. */
const LATEST_LOOP = 0.4;
const SHORTEST_LOOP_MS = 50;

type Play = CustomSceneFrames['customScenePlay'];
/** With the viewer's own name where `user` is censored. */
export type SceneContext = (NonNullable<Play['eventContext']> & { realUser?: string }) | null;
export interface ScenePlay extends Play {
  eventContext: SceneContext;
}

/** One that the streamer starts by hand has no event, and gives way to none. */
const isForFree = ({ eventContext }: ScenePlay) =>
  isFree(eventContext?.eventType ?? 'manual', eventContext?.usd);

const viewerIn = ({ eventContext }: ScenePlay): Row => ({ platform: '', ...eventContext });

/** When the layers of a scene begin to loop and to leave, from its start. */
export function phasesOf({ durationMs, elements }: Pick<CustomScene, 'durationMs' | 'elements'>) {
  const longest = (lengths: number[]) => Math.max(0, ...lengths);
  const enter = longest(elements.map(layer => (layer.enterAnimation?.durationMs ?? 0) + layer.enterDelay));
  const exit = longest(elements.map(layer => layer.exitAnimation?.durationMs ?? 0));
  const loopAt = Math.min(enter || USUAL_ENTER_MS, durationMs * LATEST_LOOP);
  return { loopAt, exitAt: Math.max(loopAt + SHORTEST_LOOP_MS, durationMs - (exit || USUAL_EXIT_MS)) };
}

interface Deps {
  /** As it is saved at that moment. */
  sceneOf: (id: string) => Pick<CustomScene, 'durationMs'> | undefined;
  /** Null when nothing plays. */
  draw: (play: ScenePlay | null) => void;
}

/** Shows one scene at a time, in turns with the alerts of the page where there are any. */
export function createScenePlays({ sceneOf, draw }: Deps) {
  let waiting: { play: ScenePlay; isFree: boolean }[] = [];
  let shown: ScenePlay | null = null;
  /** Undefined while the screen is clear. */
  let end: ReturnType<typeof setTimeout> | undefined;

  function clear() {
    clearTimeout(end);
    end = undefined;
    shown = null;
    draw(null);
  }

  function show(play: ScenePlay, durationMs: number) {
    clearTimeout(end);
    end = setTimeout(() => {
      clear();
      showNext();
    }, durationMs);
    shown = play;
    draw(play);
  }

  function showNext() {
    while (end === undefined && waiting.length > 0) {
      const { play } = waiting.shift()!;
      const scene = sceneOf(play.sceneId);
      if (scene) show(play, scene.durationMs);
    }
  }

  return {
    enqueueScene(play: ScenePlay) {
      const queue = peekAlertQueue();
      if (queue) {
        // One that is gone or switched off keeps its turn, and shows nothing.
        const durationMs = sceneOf(play.sceneId)?.durationMs ?? USUAL_MS;
        queue.enqueue(() => show(play, durationMs), {
          source: SOURCE,
          durationMs,
          isFree: isForFree(play),
          about: { ...viewerIn(play), play },
        });
      } else {
        waiting = joinWaiting(waiting, { play, isFree: isForFree(play) }) ?? waiting;
        showNext();
      }
    },
    /** Of the scenes beside alerts: a page of its own stays when the app is started anew. */
    waiting: () => (peekAlertQueue()?.waitingOf(SOURCE) ?? []).map(({ play }) => play as ScenePlay),
    /** Takes off whose viewer is gone, on screen or waiting. */
    drop(isGone: (viewer: Row) => boolean) {
      // The alerts have a connection of their own, on which this may come before the scene itself.
      peekAlertQueue()?.drop(isGone, SOURCE);
      waiting = waiting.filter(({ play }) => !isGone(viewerIn(play)));
      if (!shown || !isGone(viewerIn(shown))) return;
      clear();
      showNext();
    },
    stop() {
      peekAlertQueue()?.clearQueue(SOURCE);
      waiting = [];
      clear();
    },
  };
}
