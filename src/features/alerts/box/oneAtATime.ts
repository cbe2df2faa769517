import type { AlertLook } from '#shared/alertRules.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { isFree, joinWaiting } from '../waiting.ts';

const SHORTEST_MS = 1000;
const USUAL_MS = 6500;
const EXIT_MS = 320;
const PAUSE_MS = 150;

export interface Card {
  id: number;
  event: PlatformEvent;
  look: AlertLook;
  isExiting: boolean;
}

interface Deps {
  /** As the rules say at the moment when it is shown. */
  lookFor: (event: PlatformEvent) => AlertLook;
  /** Null when nothing is on screen. */
  draw: (card: Card | null) => void;
  /** The card has just come: it sounds and speaks. */
  onShow: (card: Card) => void;
}

export const stayOf = ({ durationMs }: AlertLook) => Math.max(SHORTEST_MS, durationMs || USUAL_MS);

/** Shows one alert at a time, and keeps a few that came meanwhile. */
export function createOneAtATime({ lookFor, draw, onShow }: Deps) {
  let waiting: { event: PlatformEvent; isFree: boolean }[] = [];
  let lastId = 0;
  /** On screen, until it begins to leave. */
  let shown: Card | null = null;
  /** The next step: the way out, the end, or the next alert. Undefined while nothing goes on. */
  let step: ReturnType<typeof setTimeout> | undefined;
  /** Somebody waits for the end of the card on screen: no other follows or replaces it. */
  let onFinished: (() => void) | undefined;

  /** At once, in place of whatever is on screen. */
  function show(event: PlatformEvent) {
    clearTimeout(step);
    const card = { id: ++lastId, event, look: lookFor(event), isExiting: false };
    step = setTimeout(leave, stayOf(card.look), card);
    shown = card;
    draw(card);
    onShow(card);
  }

  function leave(card: Card) {
    step = setTimeout(remove, EXIT_MS);
    shown = null;
    draw({ ...card, isExiting: true });
  }

  function remove() {
    const goesOn = waiting.length > 0 && !onFinished;
    step = goesOn ? setTimeout(() => show(waiting.shift()!.event), PAUSE_MS) : undefined;
    draw(null);
    onFinished?.();
  }

  function clear() {
    clearTimeout(step);
    step = undefined;
    waiting = [];
    shown = null;
    draw(null);
    onFinished?.();
  }

  return {
    show,
    /** In its turn, or in place of all others. */
    present(event: PlatformEvent, { replace }: { replace: boolean }) {
      if (replace) waiting = [];
      if (!onFinished && (replace || step === undefined)) return show(event);
      const item = { event, isFree: isFree(event.type, event.money?.usd) };
      waiting = joinWaiting(waiting, item) ?? waiting;
    },
    /** Takes off what is gone, on screen or waiting. */
    drop(isGone: (event: PlatformEvent) => boolean) {
      waiting = waiting.filter(({ event }) => !isGone(event));
      if (!shown || !isGone(shown.event)) return;
      clearTimeout(step);
      leave(shown);
    },
    clear,
    /** Ends once nothing is on screen any more. What waits stays there. */
    finish: () =>
      new Promise<void>(resolve => {
        onFinished = resolve;
        if (step === undefined) resolve();
      }),
    waiting: () => waiting.map(({ event }) => event),
  };
}
