import type { DeckKeySettings } from '#shared/contract/deck.ts';
import type { DeckState } from './deckState.ts';

/** Counted from 1. */
export const slotOf = ({ slot }: DeckKeySettings) => slot ?? 1;

/** What a key stands for: the streamer's choice, or whatever has its place. One that is gone is nobody else's. */
export const sceneOf = (settings: DeckKeySettings, scenes: readonly string[] = []) =>
  settings.scene || scenes[slotOf(settings) - 1] || '';

export const actionOf = (settings: DeckKeySettings, actions: DeckState['actions'] = []) =>
  settings.action ? actions.find(({ id }) => id === settings.action) : actions[slotOf(settings) - 1];
