import { basename } from 'node:path';
import { SHARE_TYPES, type ShareType } from '#shared/contract/share.ts';
import type { Action } from '#shared/settings/actions.ts';
import { type CustomScene, sanitizeScenes } from '#shared/settings/customScenes.ts';
import { sanitizeSettingsPatch } from '#shared/settings/index.ts';
import { type Members, toText } from '#shared/settings/rules.ts';
import { guard } from '../../lib/guard.ts';
import { newId } from '../../lib/newId.ts';
import { keepPart, stamp } from '../../store/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { actionOf, readCode, sharedAction, themeOf, writeCode } from './shareCodes.ts';

interface Deps extends Pick<Ground, 'store' | 'hub' | 'build' | 't'> {
  /** New timers and keyboard shortcuts work at once. */
  followActions: () => void;
}

export function mountShareRoutes(route: Route, { store, hub, build, followActions, t }: Deps) {
  route('POST /api/share/export', ({ body }) => {
    const { actions, customScenes } = store.settings;
    const wanted = ({ id }: { id: string }) => id === toText(body.id);
    switch (toText(body.type)) {
      case 'action': {
        const action = actions.items.find(wanted);
        if (!action) return reply(404, { error: 'action not found' });
        return { ok: true, code: writeCode('action', action.name || 'Action', sharedAction(action)) };
      }
      case 'scene': {
        const scene = customScenes.scenes.find(wanted);
        if (!scene) return reply(404, { error: 'scene not found' });
        const { id: _, ...data } = scene;
        return { ok: true, code: writeCode('scene', scene.name || 'Scene', data) };
      }
      case 'theme':
        return { ok: true, code: writeCode('theme', toText(body.name) || 'Theme', themeOf(store.settings)) };
      default:
        return reply(400, { error: 'type must be action | scene | theme' });
    }
  });

  /** The look of this PC, and of every other one that follows the account, may be years of work. */
  function keepBefore() {
    const look = { settings: themeOf(store.settings), version: build.version() };
    return basename(keepPart(store, look, `before-theme-${stamp()}.json`));
  }

  const imported = (name: string) => `${name} (imported)`;

  /** What each kind becomes here; the answer says what was taken over. */
  const importAs: Record<ShareType, (name: string, data: Members) => { name: string; applied?: number }> = {
    action(given, data) {
      const name = imported(given || 'Action');
      const action = { ...actionOf(data), id: newId('a'), name } as Action;
      store.updateSettings({ actions: { items: [...store.settings.actions.items, action] } });
      followActions();
      return { name };
    },
    scene(given, data) {
      const { scenes } = store.settings.customScenes;
      const name = imported(given || 'Scene');
      const scene = { ...data, id: newId('scene'), name } as CustomScene;
      store.updateSettings({ customScenes: { scenes: [...scenes, scene] } });
      return { name };
    },
    theme(given, data) {
      const look = sanitizeSettingsPatch(themeOf(data));
      store.updateSettings(look);
      return { name: given || 'Theme', applied: Object.keys(look).length };
    },
  };

  route('POST /api/share/import', ({ body }) => {
    try {
      const { type: found, name, data } = readCode(toText(body.code));
      const type = SHARE_TYPES.find(known => known === found);
      if (!type) throw new Error(`unknown share type "${found}"`);
      const { most } = sanitizeScenes;
      if (type === 'scene' && store.settings.customScenes.scenes.length >= most) {
        return reply(409, { error: t('There is room for {most} scenes. Delete one first.', { most }) });
      }
      const savedAs = type === 'theme' ? guard('share', 'keeping the settings', keepBefore) : undefined;
      if (type === 'theme' && !savedAs) {
        return reply(500, {
          error: t("Your settings couldn't be copied first, so the theme was not taken over."),
        });
      }
      const taken = importAs[type](name, data);
      hub.broadcastSettings();
      return { ok: true, type, ...taken, ...(savedAs && { savedAs }) };
    } catch (error) {
      return reply(400, { error: (error as Error).message });
    }
  });
}
