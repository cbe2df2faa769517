import type { DeckKeySettings } from '#shared/contract/deck.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { DeckState } from '../catalog/index.ts';
import { createDials } from './dials.ts';
import type { Handed } from './handed.ts';
import { createObsReadings } from './obsReadings.ts';
import { createPluginLink } from './plugin.ts';
import { createPresses } from './presses/index.ts';
import { type AskedKey, createState } from './state.ts';

export type { Handed } from './handed.ts';

/** A key that was drawn longer ago may have been left behind. */
const SHOWN_MS = 3000;

/** Each reading knows only what its keys show. */
const overlay = (under: DeckState, over: DeckState): DeckState => ({
  ...under,
  ...over,
  chat: { ...under.chat, ...over.chat },
  obs: { ...under.obs, ...over.obs, inputs: { ...under.obs?.inputs, ...over.obs?.inputs } },
});

/** What the keys show, and what their presses do. */
export function createDeck(handed: Handed) {
  const readings = createObsReadings(handed.obs);
  const state = createState(handed, readings);
  const press = createPresses(handed, state);
  const dials = createDials(handed, readings);
  const plugin = createPluginLink();
  let shown: DeckState = {};
  let shownAt = Number.NEGATIVE_INFINITY;
  const isShown = () => performance.now() - shownAt < SHOWN_MS;

  return {
    plugin,
    readState: state.read,
    /** The same for keys that are drawn from it. */
    async show(keys: readonly AskedKey[]) {
      const now = await state.read(keys);
      shown = isShown() ? overlay(shown, now) : now;
      shownAt = performance.now();
      return now;
    },
    async press(id: string, settings: DeckKeySettings, confirmed: boolean) {
      const now = await state.read([{ id, settings }]);
      const answer = await press(id, {
        shown: isShown() ? overlay(now, shown) : now,
        now,
        settings,
        confirmed,
      });
      // Whoever presses twice in a second means what the first press has made of it.
      shownAt = Number.NEGATIVE_INFINITY;
      state.forget(id);
      return answer;
    },
    dial: dials.move,
    strip: dials.strip,

    /** OBS says that something in it has changed. */
    onObsEvent(type: string, data: Record<string, unknown>) {
      readings.forget();
      if (type === 'CurrentProgramSceneChanged') state.beforeBreak.sceneChanged(toText(data.sceneName));
      if (type === 'InputMuteStateChanged' && data.inputMuted === false) {
        state.beforeBreak.unmuted(toText(data.inputName));
      }
      const isVertical = type === 'VendorEvent' && data.eventType === 'scene_changed';
      if (isVertical) state.verticalSceneChanged(toText(own(data.eventData, 'scene')));
    },
    stop: dials.stop,
  };
}
export type Deck = ReturnType<typeof createDeck>;
