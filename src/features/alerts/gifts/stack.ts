import type { ShownMessage } from '#shared/contract/hub.ts';
import { isTest } from '#shared/removal.ts';
import { addGift, dropExpired, type GiftAlertSettings, type GiftCard, readGift } from './cards.ts';

const SWEEP_MS = 250;

interface Deps {
  draw: (cards: readonly GiftCard[]) => void;
  chime: (volume: number, message: ShownMessage) => void;
}

/** The cards on screen: each comes with its event, counts up with more of the same, and goes by itself. */
export function createGiftStack({ draw, chime }: Deps) {
  let cards: readonly GiftCard[] = [];
  let lastId = 0;
  let sweep: ReturnType<typeof setInterval> | undefined;

  function set(next: readonly GiftCard[]) {
    if (next === cards) return;
    cards = next;
    draw(cards);
    if (cards.length > 0) {
      sweep ??= setInterval(() => set(dropExpired(cards, performance.now())), SWEEP_MS);
      return;
    }
    clearInterval(sweep);
    sweep = undefined;
  }

  return {
    /** False when the streamer wants no card for it. */
    showGift(message: ShownMessage, settings: GiftAlertSettings): boolean {
      const event = readGift(message, settings);
      if (!event) return false;
      const id = ++lastId;
      set(addGift(cards, { message, event, id, now: performance.now() }, settings));
      const isNew = cards.at(-1)?.id === id;
      if (settings.chimeEnabled && (isNew || settings.chimeOnBump)) chime(settings.chimeVolume, message);
      return true;
    },
    clear: () => set([]),
    /** A card that has counted real gifts since is one of theirs. */
    clearTests: () => set(cards.filter(({ event }) => !isTest(event))),
  };
}
