/*
 * Turns what OBS last reported into the looks of the OBS keys. Each look first builds a label, so
 * that a dim key still says what it is for, and then checks the connection before it reads
 * anything else from `obs`. After that come the checks for the scene, sound or source that the key
 * needs, and last the normal look. The looks change nothing in OBS: they read the state and the
 * key's settings and return a spec.
 */
import { msg } from '#shared/msg.ts';
import { sceneOf, slotOf } from '../chosen.ts';
import type { DeckKeys } from '../keySpec.ts';
import { clockSince, saying, unavailable } from '../readings.ts';

export const OBS_KEYS = {
  scene: {
    group: 'obs',
    name: msg('Scene'),
    icon: 'Clapperboard',
    tip: msg(
      'Switches OBS to a scene. Lit while it\'s on screen. Left on "automatic", key 1 is your first scene, key 2 your second, and so on.',
    ),
    setting: 'scene',
    look({ state: { obs }, settings, t }) {
      const icon = 'Clapperboard';
      const scene = sceneOf(settings, obs?.scenes);
      // Without a scene name the label falls back to the key's slot, as in "Scene 2".
      const label = scene || t('Scene {n}', { n: slotOf(settings) });
      if (!obs?.connected) return unavailable(icon, label, t('Open OBS'));
      // A scene that isn't in the list and a list that isn't there both give -1, so `num` becomes
      // 0 and means no scene. The first scene gets 1, the third gets 3.
      const num = (obs.scenes?.indexOf(scene) ?? -1) + 1;
      if (num === 0) return unavailable(icon, label, t('No scene'));
      const isOnScreen = scene === obs.current;
      // When the scene isn't on screen the spread is of `false`, which adds no fields.
      return { icon, num, label, ...(isOnScreen && { lit: true, ...saying('accent', t('On screen')) }) };
    },
  },

  vscene: {
    group: 'obs',
    name: msg('Vertical scene'),
    icon: 'Smartphone',
    tip: msg('Switches the vertical (phone-shaped) canvas to a scene, for TikTok and Shorts.'),
    setting: 'scene',
    look({ state: { obs }, settings, t }) {
      const icon = 'Smartphone';
      const scene = sceneOf(settings, obs?.vscenes);
      const label = scene || t('Vertical {n}', { n: slotOf(settings) });
      if (!obs?.connected) return unavailable(icon, label, t('Open OBS'));
      // Comes before the search in `vscenes`, so that a missing canvas isn't reported as a missing
      // scene.
      if (!obs.vertical) return unavailable(icon, scene || t('Vertical'), t('No vertical'));
      // A missing list gives undefined here and counts as not found, like a name that isn't in it.
      if (!obs.vscenes?.includes(scene)) return unavailable(icon, label, t('No scene'));
      const isOnScreen = scene === obs.vcurrent;
      return { icon, label, ...(isOnScreen && { lit: true, ...saying('accent', t('On screen')) }) };
    },
  },

  mic: {
    group: 'obs',
    name: msg('Mute mic'),
    icon: 'Mic',
    tip: msg(
      "Mutes and unmutes your mic in OBS. Finds your mic by itself; pick another sound in the key's settings.",
    ),
    look({ state: { obs }, settings, t }) {
      const label = t('Mic');
      if (!obs?.connected) return unavailable('Mic', label, t('Open OBS'));
      // A chosen sound that OBS doesn't list does not fall back to `obs.mic`. The key then says
      // that no mic was found, rather than showing the state of another sound.
      const mic = settings.mic ? obs.inputs?.[settings.mic] : obs.mic;
      if (!mic) return unavailable('Mic', label, t('No mic found'));
      // Lit stands for muted here, not for on.
      return mic.muted
        ? { icon: 'MicOff', label, lit: true, ...saying('danger', t('Muted')) }
        : { icon: 'Mic', label, ...saying('idle', t('On')) };
    },
  },

  source: {
    group: 'obs',
    name: msg('Show / hide'),
    icon: 'Layers',
    tip: msg('Shows or hides one thing in your scene (your webcam, an overlay).'),
    setting: 'source',
    look({ state: { obs }, settings, t }) {
      const label = settings.source || t('Webcam');
      if (!obs?.connected) return unavailable('Layers', label, t('Open OBS'));
      // Until there is a `visible` map nothing can be ruled out, so the check is skipped and the
      // key reads as showing. Object.hasOwn keeps a name like "toString" from being found on the
      // prototype.
      if (obs.visible && !Object.hasOwn(obs.visible, label)) {
        return unavailable('Layers', label, t('Not in scene'));
      }
      return obs.visible?.[label] === false
        ? { icon: 'Layers', label, ...saying('idle', t('Hidden')) }
        : { icon: 'Layers', label, lit: true, ...saying('on', t('Showing')) };
    },
  },

  record: {
    group: 'obs',
    name: msg('Record'),
    icon: 'Circle',
    tip: msg('Starts and stops recording in OBS.'),
    look({ state: { obs }, t }) {
      const label = t('Record');
      if (!obs?.connected) return unavailable('Circle', label, t('Open OBS'));
      if (!obs.recording) return { icon: 'Circle', label };
      // A recording without a start time counts from now, so its clock stands at about zero.
      const time = clockSince(obs.recording.since);
      return {
        icon: 'Square',
        label: t('Stop rec'),
        lit: true,
        ...saying('danger', t('Rec {time}', { time })),
      };
    },
  },

  replay: {
    group: 'obs',
    name: msg('Save replay'),
    icon: 'History',
    tip: msg('Saves the last moments as a video file (OBS replay buffer).'),
    look({ state: { obs }, t }) {
      const label = t('Save replay');
      if (!obs?.connected) return unavailable('History', label, t('Open OBS'));
      return obs.replay ? { icon: 'History', label } : unavailable('History', label, t('Replay off'));
    },
  },
} satisfies DeckKeys;
