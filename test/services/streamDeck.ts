/*
 * Drives the app's deck API over HTTP as a device would: it takes keys and dials from the app's
 * own layouts, asks for pictures on a timer, and passes on presses and turns. Presses and renders
 * meet in two maps, one of keys that await a confirmation and one of short messages; an answer
 * fills them and the next render request reports them. Pictures are replaced by a render alone, so
 * after a press a test needs another look before it reads them.
 */
import type { DeckFlash, DeckModel, DeckPictures, DeckPressAnswer } from '#shared/contract/deck.ts';
import { LAYOUTS } from '../../desktop/features/deck/layouts.ts';

const TYPES: Record<DeckModel, number> = { xl: 2, standard: 0, mini: 1, neo: 9, plus: 7 };
const EVERY_MS = 1000;
const CONFIRM_MS = 3000;
const FLASH_MS = 1600;
const INSTALLED_PORT = 14563;

interface Options {
  port?: number;
  model?: DeckModel;
}

/** The words on a picture, from top to bottom. */
const wordsOn = (picture = '') =>
  [...decodeURIComponent(picture).matchAll(/<text[^>]*>([^<]*)/g)].map(([, words]) => words).join(' ');

/**
 * A Stream Deck with our plugin: it shows what the app draws, and what it drew for a closed app once that is gone. Its
 * keys go by their place, as "golive" or "scene-2" for the second of its kind.
 */
export async function startStreamDeck({ port, model = 'xl' }: Options = {}) {
  // An explicit port wins, then the environment's; an unset variable becomes NaN and falls through
  // to the installed port.
  const address = `http://127.0.0.1:${port ?? (Number(process.env.SENDARO_TEST_PORT) || INSTALLED_PORT)}`;
  const { name, pages, dials = [] } = LAYOUTS[model];
  const cells = pages.flat().flatMap(cell => cell ?? []);
  const keys = new Map(
    cells.map(({ key, ...settings }) => {
      // The slot goes before the platform, and a cell with neither keeps its bare key. Cells that
      // end up with the same name leave one entry, the later cell's.
      const which = settings.slot ?? settings.platform;
      return [which ? `${key}-${which}` : key, { id: key, settings }];
    }),
  );
  const state = { version: '1.0', devices: [{ name, type: TYPES[model] }], isPluggedIn: true };
  const waiting = new Map<string, number>();
  const flashes = new Map<string, DeckFlash & { until: number }>();
  const commands: string[] = [];
  let pictures: Omit<DeckPictures, 'theme' | 'commands'> = { images: {}, closed: {}, strips: {} };
  let isAppOpen = false;

  async function post<Answer>(path: string, body: object): Promise<Answer> {
    const response = await fetch(`${address}/api/deck/${path}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    });
    return response.json() as Promise<Answer>;
  }
  const flashOf = (context: string) => {
    const flash = flashes.get(context);
    return flash && flash.until > Date.now() ? { ok: flash.ok, text: flash.text } : null;
  };

  /** As it does every second. */
  async function look() {
    try {
      const { devices, version } = state;
      const answer = await post<DeckPictures>('render', {
        devices,
        version,
        keys: [...keys].map(([context, key]) => {
          // The share of the confirmation time that remains: 1500 ms before the deadline gives
          // 0.5. Keys that don't wait come out far below zero, hence the clamp.
          const left = ((waiting.get(context) ?? 0) - Date.now()) / CONFIRM_MS;
          return { context, ...key, confirm: Math.max(0, left), flash: flashOf(context) };
        }),
        dials: dials.map(id => ({ context: id, id, flash: flashOf(id) })),
      });
      pictures = answer;
      commands.push(...answer.commands.map(({ type }) => type));
      isAppOpen = true;
    } catch {
      // The last pictures are kept, because their closed set is what shows from now on.
      isAppOpen = false;
    }
  }

  function showAnswer(context: string, answer: DeckFlash) {
    // Success without a text leaves no flash, and an earlier one runs on until its time is up.
    if (!answer.ok || answer.text) flashes.set(context, { ...answer, until: Date.now() + FLASH_MS });
  }
  async function pressOnce(context: string) {
    const key = keys.get(context) ?? { id: context, settings: {} };
    // Read before the entry is deleted: a confirmation serves one press, and one that comes after
    // the deadline counts as a first press again.
    const confirmed = (waiting.get(context) ?? 0) > Date.now();
    waiting.delete(context);
    const answer = await post<DeckPressAnswer>('press', { ...key, confirmed });
    if ('confirm' in answer) waiting.set(context, Date.now() + CONFIRM_MS);
    else showAnswer(context, answer);
    return answer;
  }
  async function move(id: string, turn: { ticks?: number; press?: boolean }) {
    const answer = await post<{ ok: boolean; text: string }>('dial', { id, context: id, ...turn });
    showAnswer(id, answer);
    return answer;
  }

  // The caller gets a deck that has already asked once. A closed app doesn't reject here, since
  // look catches it.
  await look();
  const clock = setInterval(() => state.isPluggedIn && void look(), EVERY_MS);

  return {
    services: {},
    hint: `${name}: beside the app at ${address}`,
    state,
    keys,
    /** What the app has told it to do. */
    commands,
    look,
    pressOnce,
    /** Twice where the app asks for it. */
    async press(context: string) {
      const answer = await pressOnce(context);
      return 'confirm' in answer ? pressOnce(context) : answer;
    },
    turn: (dial: string, ticks: number) => move(dial, { ticks }),
    push: (dial: string) => move(dial, { press: true }),
    pictureOf: (context: string) =>
      pictures.strips[context] ?? (isAppOpen ? pictures.images : pictures.closed)[context],
    says(context: string) {
      // Goes through `this`, so it has to be called on the returned object and not taken out of
      // it.
      return wordsOn(this.pictureOf(context));
    },
    async stop() {
      clearInterval(clock);
    },
  };
}
export type StreamDeck = Awaited<ReturnType<typeof startStreamDeck>>;
