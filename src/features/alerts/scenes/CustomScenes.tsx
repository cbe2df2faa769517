/*
 * Plays custom scenes on a stream page. Settings and play requests arrive through followApp; a
 * request gets its censored name, joins the queue in createScenePlays, and comes back through draw
 * as the one play on screen. Scenes still waiting when the page makes way for a new build pass
 * through the handover to its successor. Those left over can be queued only once the first
 * settings are there.
 */
import { useEffect, useState } from 'react';
import { giverName } from '#shared/giverName.ts';
import { isGiftRemoved, isTest } from '#shared/removal.ts';
import type { CustomScene } from '#shared/settings/customScenes.ts';
import type { Settings } from '#shared/settings/index.ts';
import { t } from '../../../i18n/index.ts';
import { nameForViewers } from '../../../overlay/chatCensor.ts';
import { followApp } from '../../../overlay/followApp.ts';
import { peekAlertQueue } from '../alertBus.ts';
import { createHandover } from '../handover.ts';
import { createScenePlays, type ScenePlay } from './plays.ts';
import { ScenePlayer } from './ScenePlayer.tsx';
import { told } from './words.ts';

type SceneSettings = Settings['customScenes'] & Pick<Settings, 'censor'>;

/**
 * Undefined for a scene that no longer exists.
 */
const findScene = (scenes: readonly CustomScene[], id: string) => scenes.find(scene => scene.id === id);

/** The scenes of a page. */
export function CustomScenes() {
  const [settings, setSettings] = useState<SceneSettings | null>(null);
  const [play, draw] = useState<ScenePlay | null>(null);

  useEffect(() => {
    // The effect runs once, so its callbacks would see only the first settings state. This
    // variable gives sceneOf the latest scenes.
    let scenes: readonly CustomScene[] = [];
    const plays = createScenePlays({ sceneOf: id => findScene(scenes, id), draw });
    const { takeLeft, stop } = createHandover('sendaro.waitingScenes', {
      // Without an alert queue there is nothing to wait for.
      finish: async () => peekAlertQueue()?.finish(),
      waiting: plays.waiting,
    });
    const disconnect = followApp<SceneSettings>({
      pick: ({ customScenes, censor }) => customScenes && { ...customScenes, censor },
      keepsMissing: true,
      // Beside the alerts, their connection reloads the page for a new build.
      isReplaced: () => false,
      onSection(next) {
        scenes = next.scenes;
        setSettings(next);
        // Taken even when scenes are off: what was left is then dropped, and doesn't turn up when
        // they are switched on later. Further changes of settings find nothing left.
        const left = takeLeft();
        if (next.enabled) left.forEach(plays.enqueueScene);
        else plays.stop();
      },
      frames: {
        customScenePlay(play, { enabled, censor }) {
          // It would hold up the alerts, and come late once scenes are on again.
          if (!enabled) return;
          const { eventContext } = play;
          // Both names are kept: the censored one to be shown, the real one to look up the
          // viewer's picture.
          const realUser = told(eventContext, 'user');
          const user = nameForViewers(censor, giverName(realUser, t));
          plays.enqueueScene({ ...play, eventContext: { ...eventContext, user, realUser } });
        },
        clearTests: () => plays.drop(isTest),
        chatRemove: removal => plays.drop(viewer => isGiftRemoved(viewer, removal)),
      },
    });
    // The handover is released first, then no more frames come in, and only then does the queue
    // stop.
    return () => {
      stop();
      disconnect();
      plays.stop();
    };
  }, []);

  // Looked up at each drawing, so edits show during the play. If the scene is deleted meanwhile,
  // nothing is drawn.
  const scene = play && settings && findScene(settings.scenes, play.sceneId);
  // The key makes a new player for each play; without it, the same scene twice in a row would stay
  // in its exit phase.
  return (
    scene && (
      <ScenePlayer key={play.playId} scene={scene} context={play.eventContext} width={settings.windowWidth} />
    )
  );
}
