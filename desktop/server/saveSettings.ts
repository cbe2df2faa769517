import type { SettingsPatch } from '#shared/settings/index.ts';
import { guard } from '../lib/guard.ts';
import type { Store } from '../store/index.ts';

/** A part of the app that follows the settings. It is told after every save and finds out itself what changed. */
export interface SettingsFollower<Before = unknown> {
  /** Names its failures in the log. */
  area: string;
  /** Read ahead of the save, for a part that must know what it was. */
  before?(): Before;
  apply(before: Before): unknown;
}

interface Deps {
  store: Pick<Store, 'updateSettings'>;
  broadcastSettings: (save?: string) => void;
  /** In this order. */
  followers: () => readonly SettingsFollower[];
}

/** Saves a part of the settings as the app's own pages do: every page and everything that runs hears of it. */
export function createSaveSettings({ store, broadcastSettings, followers }: Deps) {
  /** The pages' frame names the save by its `id`. */
  return (patch: SettingsPatch, id?: string) => {
    const following = followers().map(({ area, before, apply }) => {
      const was = before && guard(area, 'reading the settings', before);
      return () => guard(area, 'apply', () => apply(was));
    });
    store.updateSettings(patch);
    broadcastSettings(id);
    for (const follow of following) follow();
  };
}
export type SaveSettings = ReturnType<typeof createSaveSettings>;
