/*
 * Fetches the pictures and states of the given keys and sends presses, keeping what each press
 * leaves behind for a moment. `press` writes a trace for its key, and `draw` sends the traces
 * along so that the pictures can show them. A timer looks often but draws often only while
 * something is going on. Traces and the drawer's bookkeeping are changed in place and cause no
 * render; only pictures, states and busy keys do.
 */
import { useEffect, useRef, useState } from 'react';
import type { DeckFlash } from '#shared/contract/deck.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { sayAgain } from '../../../services/say.ts';
import { useLatest } from '../../../services/useLatest.ts';
import { parseDeckKeyId } from './keyIds.ts';

const DECK_CONFIRM_WINDOW = 3000;
const DECK_NOTE_TIME = { ok: 1600, failed: 3200 };
const DECK_REFRESH_INTERVAL = 1000;
const LOOK_EVERY_MS = 250;
/** OBS tells of a change a moment after it was asked for one. */
const CHANGES_WITHIN_MS = 1500;
/** What has just ended is drawn once more. */
const LINGERS_MS = 400;

/** What a press has left on a key, for a moment. */
interface Trace {
  /** When the time for a second press ends. */
  confirmUntil: number;
  flash: DeckFlash | null;
  flashUntil: number;
}
const NO_TRACE: Trace = { confirmUntil: 0, flash: null, flashUntil: 0 };

/**
 * Gives back the old object when no value differs, which spares a render. Keys that are missing
 * from the answer keep their last picture.
 */
const withNew = (old: Readonly<Record<string, string>>, now: Readonly<Record<string, string>>) =>
  Object.entries(now).every(([key, value]) => old[key] === value) ? old : { ...old, ...now };

/** The pictures of the keys, which the app draws as for a Stream Deck, and what becomes of a press. */
export function useDeckKeys(keys: readonly string[]) {
  const [images, setImages] = useState<Readonly<Record<string, string>>>({});
  const [states, setStates] = useState<Readonly<Record<string, string>>>({});
  const [busy, setBusy] = useState<readonly string[]>([]);
  const traces = useRef(new Map<string, Trace>());
  // Used as one mutable object that lasts as long as the component. The setter is left out because
  // changes to it needn't render.
  const [drawer] = useState({
    isDrawing: false,
    drawnAt: 0,
    /** Told as soon as its state has changed. */
    pressed: null as { key: string; before: string; until: number } | null,
  });

  async function draw() {
    // One request at a time, so that answers can't overtake each other, and none while the page is
    // hidden.
    if (drawer.isDrawing || document.hidden || keys.length === 0) return;
    drawer.isDrawing = true;
    // Set before the request, so that a failing one also waits for the full interval before the
    // next try.
    drawer.drawnAt = Date.now();
    const request = keys.map(context => {
      const { confirmUntil, flash, flashUntil } = traces.current.get(context) ?? NO_TRACE;
      // The share of the confirm time that is left: 1500 of 3000 ms gives 0.5. It is sent as at
      // least 0.02 while the question stands, and as 0 once it is over.
      const left = (confirmUntil - Date.now()) / DECK_CONFIRM_WINDOW;
      return {
        context,
        ...parseDeckKeyId(context),
        confirm: left > 0 ? Math.max(0.02, left) : 0,
        flash: flashUntil > Date.now() ? flash : null,
      };
    });
    const answer = await apiRequest('POST /api/deck/render', {
      body: { keys: request, preview: true, closed: false },
    }).catch(() => null);
    // Must come before the check of the answer, or one failed request would stop all later
    // drawing.
    drawer.isDrawing = false;
    if (!answer) return;
    setImages(old => withNew(old, answer.images));
    setStates(old => withNew(old, answer.states ?? {}));
    const { pressed } = drawer;
    if (!pressed) return;
    const state = answer.states?.[pressed.key] ?? '';
    // While the state is the same as before the press, the message waits for a later drawing.
    // After 1500 ms it is said even without a change.
    if (state === pressed.before && Date.now() < pressed.until) return;
    drawer.pressed = null;
    sayAgain(state || t('Done'));
  }
  const latest = useLatest(draw);
  // `keys` can be a new array at every render, so the effect depends on its contents joined into
  // one text.
  const list = keys.join('\n');
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list is drawn at once.
  useEffect(() => void latest.current(), [list]);
  useEffect(() => {
    const timer = setInterval(() => {
      const now = Date.now();
      const moves = [...traces.current.values()].some(
        ({ confirmUntil, flashUntil }) => Math.max(confirmUntil, flashUntil) > now - LINGERS_MS,
      );
      // A running trace or an unannounced press draws at every look, 250 ms apart; otherwise about
      // one second passes between drawings.
      if (moves || drawer.pressed || now - drawer.drawnAt >= DECK_REFRESH_INTERVAL) void latest.current();
    }, LOOK_EVERY_MS);
    return () => clearInterval(timer);
  }, [drawer]);

  /** `isDouble`: the second click of a double click answers no question. */
  async function press(key: string, isDouble: boolean) {
    // Read before the trace is deleted below, since the trace holds the time for a second press.
    const confirmed = (traces.current.get(key)?.confirmUntil ?? 0) > Date.now();
    if (busy.includes(key) || (confirmed && isDouble)) return;
    traces.current.delete(key);
    setBusy(old => [...old, key]);
    const leave = (trace: Partial<Trace>) => traces.current.set(key, { ...NO_TRACE, ...trace });
    function tellFor(flash: DeckFlash) {
      leave({ flash, flashUntil: Date.now() + DECK_NOTE_TIME[flash.ok ? 'ok' : 'failed'] });
      // Empty parts drop out, so a failure without a text says only that it didn't work, with no
      // trailing colon.
      sayAgain([!flash.ok && t("Didn't work"), flash.text].filter(Boolean).join(': '));
    }
    const body = { ...parseDeckKeyId(key), confirmed };
    try {
      const answer = await apiRequest('POST /api/deck/press', { body });
      // There are three outcomes: a question opens the confirm time, a failure or a text leaves a
      // note on the key, and a silent success waits in `pressed` for `draw` to announce it.
      if ('confirm' in answer) {
        leave({ confirmUntil: Date.now() + DECK_CONFIRM_WINDOW });
        sayAgain(t('Press again'));
      } else if (!answer.ok || answer.text) tellFor(answer);
      else drawer.pressed = { key, before: states[key] ?? '', until: Date.now() + CHANGES_WITHIN_MS };
    } catch {
      tellFor({ ok: false, text: t('Try again') });
    }
    // Reached after a failure too, because the catch turns it into a note; the key can't stay
    // busy.
    setBusy(old => old.filter(one => one !== key));
    void latest.current();
  }

  return { images, states, busy, press };
}
