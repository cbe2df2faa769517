import { isBareKey } from '#shared/actions/hotkeys.ts';
import type { HotkeyStatus } from '#shared/contract/actions.ts';
import { guard } from '../../lib/guard.ts';
import type { Shortcuts } from '../../shell/index.ts';
import type { Actions } from './index.ts';

interface Deps {
  /** Null where this shell has no global shortcuts. */
  shortcuts: Shortcuts | null;
  actions: Pick<Actions, 'getHotkeyBindings' | 'processHotkey'>;
}

/** Keys that start actions while a game has the whole screen. */
export function createHotkeys({ shortcuts, actions }: Deps) {
  const registered = new Set<string>();
  const failed = new Map<string, HotkeyStatus['failed'][number]['reason']>();

  function keepOnly(wanted: ReadonlySet<string>) {
    for (const keys of registered) {
      if (wanted.has(keys)) continue;
      guard('hotkeys', 'unregister', () => shortcuts?.unregister(keys));
      registered.delete(keys);
    }
    failed.clear();
  }

  function register(keys: string, { register }: Shortcuts) {
    const press = () => void guard('hotkeys', 'fire', () => actions.processHotkey(keys));
    // A shared action could take the letters from the whole computer, or tell somebody which are typed.
    switch (isBareKey(keys) ? 'unreadable' : register(keys, press)) {
      case 'registered':
        registered.add(keys);
        break;
      case 'taken':
        failed.set(keys, 'in_use');
        console.warn(`[hotkeys] could not register "${keys}" (already in use?)`);
        break;
      case 'unreadable':
        failed.set(keys, 'invalid');
        console.warn(`[hotkeys] register "${keys}" failed: these keys name no shortcut`);
        break;
    }
  }

  return {
    /**
     * One press reaches every action that waits for it, so each combination is registered once. It stays so through
     * every save of other settings: a press in between would be lost.
     */
    rebuild() {
      if (!shortcuts) return;
      const wanted = new Set(actions.getHotkeyBindings().map(({ accelerator }) => accelerator));
      keepOnly(wanted);
      const before = registered.size;
      for (const keys of wanted) if (!registered.has(keys)) register(keys, shortcuts);
      if (registered.size > before) console.log(`[hotkeys] registered ${registered.size} global shortcut(s)`);
    },
    status: (): HotkeyStatus => ({
      available: shortcuts !== null,
      registered: [...registered],
      failed: [...failed].map(([accelerator, reason]) => ({ accelerator, reason })),
    }),
    stop: () => keepOnly(new Set()),
  };
}
export type Hotkeys = ReturnType<typeof createHotkeys>;
