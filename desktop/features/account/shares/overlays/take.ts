/*
 * Writes values from the account into this PC's settings. Goals and timers are merged into what
 * the store holds at that moment, one section at a time, and overlays then hear of the items that
 * remain and those that went. Other sections are saved together in one patch, with this PC's own
 * values put back first. Nothing here waits, so the flag that the caller sets around this call
 * covers the changes it causes.
 */
import type { Broadcast } from '#shared/contract/index.ts';
import type { StreamTimerView } from '#shared/contract/timers.ts';
import type { SettingsPatch } from '#shared/settings/index.ts';
import { own } from '#shared/settings/rules.ts';
import type { Store } from '../../../../store/index.ts';
import { fromWeb as actionsFromWeb } from '../actions.ts';
import { fromWeb, isLive, type LiveKey } from '../goalsTimers.ts';
import type { Taken } from './index.ts';
import { withOwn } from './shape.ts';

interface Deps {
  store: Store;
  /** As the app's own pages save. */
  saveSettings: (patch: SettingsPatch) => void;
  broadcast: Broadcast;
  broadcastSettings: () => void;
  /** The timers as overlays count them. */
  timers: () => StreamTimerView[];
}

/** Saves the account's overlay settings on this PC, beside all that is this PC's own. */
export function createTake({ store, saveSettings, broadcast, broadcastSettings, timers }: Deps) {
  function show(key: LiveKey, before: readonly string[]) {
    const ids = new Set<string>(store.settings[key].items.map(({ id }) => id));
    const gone = before.filter(id => !ids.has(id));
    if (key === 'goals') {
      for (const goal of store.settings.goals.items) broadcast('goalUpdate', { goal });
      for (const goalId of gone) broadcast('goalRemove', { goalId });
    } else {
      for (const timer of timers()) broadcast('timerUpdate', { timer });
      for (const timerId of gone) broadcast('timerRemove', { timerId });
    }
  }

  /** Read and saved in one breath: a count that rises meanwhile would be lost. */
  function takeLive(key: LiveKey, value: unknown) {
    const here = store.settings[key];
    // Noted before the save, because `show` compares them with the store afterwards: with a and b
    // before and only b left, a is broadcast as removed.
    const before = here.items.map(({ id }) => id);
    store.updateSettings({ [key]: fromWeb(key, here, value) } as SettingsPatch);
    show(key, before);
  }

  return (taken: readonly Taken[]) => {
    const live = taken.filter(({ key }) => isLive(key));
    for (const { key, value } of live) takeLive(key as LiveKey, value);
    const rest = taken.filter(({ key }) => !isLive(key));
    const patch = rest.map(({ key, value }) => {
      const here = own(store.settings, key);
      return [key, key === 'actions' ? actionsFromWeb(here, value) : withOwn(key, value, here)];
    });
    // When only goals or timers were taken the patch is empty, so the settings are broadcast here
    // instead of being saved again.
    if (patch.length > 0) saveSettings(Object.fromEntries(patch));
    else broadcastSettings();
  };
}
