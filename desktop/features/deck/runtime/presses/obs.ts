/*
 * Presses that switch scenes, mute, show sources, record and save replays, all refused while OBS
 * isn't connected. Whether something exists is mostly judged by `now`, and which way a switch goes
 * by `shown`.
 */
import { sceneOf } from '../../catalog/index.ts';
import type { Handed } from '../handed.ts';
import type { ReadState } from '../state.ts';
import { done, type Press, refused } from './press.ts';

/** What keys do in OBS. */
export function obsPresses({ obs, t }: Handed, state: ReadState) {
  const withObs =
    (press: Press): Press =>
    pressed =>
      pressed.now.obs?.connected ? press(pressed) : refused(t('Open OBS'));

  return {
    scene: withObs(async ({ now, settings }) => {
      const scene = sceneOf(settings, now.obs?.scenes);
      if (!now.obs?.scenes?.includes(scene)) return refused(t('No scene'));
      await obs.setScene(scene);
      return done();
    }),
    vscene: withObs(async ({ now, settings }) => {
      if (!now.obs?.vertical) return refused(t('No vertical'));
      const scene = sceneOf(settings, now.obs.vscenes);
      if (!now.obs.vscenes?.includes(scene)) return refused(t('No scene'));
      await obs.setVerticalScene(scene);
      // The state is told directly, so it knows the new vertical scene without waiting for an
      // event from OBS.
      state.verticalSceneChanged(scene);
      return done();
    }),
    mic: withObs(async ({ shown, settings }) => {
      // A key with a mic of its own in its settings uses that one; the others take the mic found
      // in OBS.
      const mic = settings.mic ? shown.obs?.inputs?.[settings.mic] : shown.obs?.mic;
      if (!mic) return refused(t('No mic found'));
      await obs.setInputMute(mic.name, !mic.muted);
      return done();
    }),
    source: withObs(async ({ shown, now, settings }) => {
      const source = settings.source || t('Webcam');
      // Undefined means that the scene lacks the source; false means that it is there but hidden,
      // which is fine.
      if (now.obs?.visible?.[source] === undefined) return refused(t('Not in scene'));
      await obs.setSourceVisible(now.obs.current ?? '', source, shown.obs?.visible?.[source] === false);
      return done();
    }),
    record: withObs(async ({ shown, now }) => {
      const [was, is] = [shown, now].map(({ obs }) => Boolean(obs?.recording));
      // It has been done already, in OBS itself.
      if (was === is) await obs.setRecording(was ? 'stop' : 'start');
      return done();
    }),
    replay: withObs(async ({ now }) => {
      if (!now.obs?.replay) return refused(t('Replay off'));
      await obs.setReplayBuffer('save');
      return done(t('Replay saved'));
    }),
  } satisfies Record<string, Press>;
}
