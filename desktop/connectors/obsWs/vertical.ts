/*
 * Operates a vertical canvas in OBS through vendor requests to a plugin. Each operation goes
 * through `ask`, which fixes the vendor name and turns the error of an absent plugin into a
 * translated hint with a download address. Toggles first read the current state and then send an
 * explicit value, so they take two requests.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { itemsOf, type Members, own, toText } from '#shared/settings/rules.ts';
import { SITE_HOST } from '#shared/site.ts';
import type { Switch } from './operations.ts';

type AskVendor = (vendor: string, type: string, data?: object) => Promise<Members>;

/** The 9:16 canvas, which only our own plugin in OBS can reach. */
export function verticalCanvas(vendorRequest: AskVendor, t: Translate) {
  async function ask(type: string, data?: object) {
    try {
      return await vendorRequest('sendaro-vertical', type, data);
    } catch (error) {
      // Judged by the wording alone, in upper or lower case. Errors without these words pass
      // through unchanged.
      const isMissing = /vendor|not found|unknown/i.test((error as Error).message);
      if (!isMissing) throw error;
      const address = `${SITE_HOST}/download/obs`;
      throw new Error(t('Vertical needs the Sendaro for OBS plugin ({address})', { address }));
    }
  }

  const itemsIn = async (scene: string) => itemsOf((await ask('get_scene_items', { scene })).items);
  // The first item of that name decides. An unknown source throws, so a toggle sends nothing for
  // it.
  async function isVisible(scene: string, source: string) {
    const item = (await itemsIn(scene)).find(item => own(item, 'name') === source);
    if (!item) throw new Error(t('No source called "{source}" in the vertical scene', { source }));
    return Boolean(own(item, 'visible'));
  }

  return {
    setVerticalScene: (scene: string) => ask('switch_scene', { scene }),
    async listVerticalScenes() {
      const { scenes } = await ask('get_scenes');
      return itemsOf(scenes).map(scene => toText(own(scene, 'name')));
    },
    listVerticalSources: async (scene: string) =>
      (await itemsIn(scene)).map(item => toText(own(item, 'name'))),
    /** Without a scene, in the one on air. */
    async setVerticalSourceVisible(scene: string, source: string, visible: Switch) {
      // Toggling a visible source sends `visible: false`. A plain boolean skips the lookup, and
      // with it the check that the source is there.
      const on = visible === 'toggle' ? !(await isVisible(scene, source)) : Boolean(visible);
      return ask('set_item_visible', { scene, source, visible: on });
    },
    /** On the vertical stream only. */
    setVerticalMute: (source: string, muted: boolean) =>
      ask('set_audio', { source, mode: 'own', muted: Boolean(muted) }),
    async setVerticalVirtualCam(mode: string) {
      // A toggle starts the camera when `active` is false or absent. Any mode other than "toggle"
      // and "start" stops it.
      const start = mode === 'toggle' ? !(await ask('virtualcam_state')).active : mode === 'start';
      // `switch`: taken over from the normal picture, should that one be on.
      return start ? ask('virtualcam_start', { switch: true }) : ask('virtualcam_stop');
    },
  };
}
