/*
 * Answers requests to the plugin from the state it is given and changes that state in place, so
 * later requests see what earlier ones did. Failures come back as plain values with `ok: false`
 * and are not thrown, so the caller can pass them on like any other answer.
 */
import { own, toText } from '#shared/settings/rules.ts';
import type { ObsState } from './state.ts';

type Plugin = NonNullable<ObsState['plugin']>;

const failed = (error: string) => ({ ok: false, error });

/** Our own plugin in OBS, which draws the vertical canvas. It says itself what went wrong. */
export function answerPlugin(
  plugin: Plugin,
  type: string,
  data: unknown,
  tell: (eventType: string, eventData: object) => void,
): object {
  const text = (field: string) => toText(own(data, field));
  // A request that names no scene means the current one. For an unknown name `items` is undefined,
  // which the cases that need items check themselves.
  const scene = text('scene') || plugin.scene;
  const items = plugin.scenes.get(scene);
  const names = [...plugin.scenes.keys()];

  switch (type) {
    case 'state':
      return {
        ok: true,
        ready: true,
        width: 1080,
        height: 1920,
        scenes: names.map(name => ({ name })),
        followMain: plugin.followMain,
        output: { enabled: false },
      };
    case 'program_still':
      return { ok: true, image: plugin.picture };
    case 'get_scenes':
      return { ok: true, scenes: names.map(name => ({ name })) };
    case 'switch_scene':
      if (!items) return failed(`No vertical scene called "${scene}"`);
      // Told before the assignment below, because `previous` is read from the scene that is still
      // set.
      tell('scene_changed', { scene, previous: plugin.scene });
      plugin.scene = scene;
      return { ok: true };
    case 'get_scene_items':
      if (!items) return failed(`No vertical scene called "${scene}"`);
      return { ok: true, items: items.map(({ source, enabled }) => ({ name: source, visible: enabled })) };
    case 'set_item_visible': {
      const item = items?.find(({ source }) => source === text('source'));
      if (!item) return failed(`No source called "${text('source')}"`);
      // Nothing but a literal true shows the item; a missing field hides it.
      item.enabled = own(data, 'visible') === true;
      return { ok: true };
    }
    case 'set_audio':
      // Here any truthy value mutes. The names form a set, so muting twice changes nothing.
      if (own(data, 'muted')) plugin.muted.add(text('source'));
      else plugin.muted.delete(text('source'));
      return { ok: true };
    case 'virtualcam_start':
    case 'virtualcam_stop':
      plugin.virtualCam = type === 'virtualcam_start';
      return { ok: true, active: plugin.virtualCam };
    case 'virtualcam_state':
      return { ok: true, active: plugin.virtualCam };
    default:
      return failed('unknown request');
  }
}
