/*
 * Answers a request for keys and dials with their pictures as data URLs. createDrawing sets up one
 * store of pictures and returns the function that answers. That function settles the theme and
 * reads the app's state, lets lookOf turn each key into a spec, and has the store draw it or hand
 * back an earlier picture. Keys are also drawn as they look with the app closed, unless the
 * request declines. A failed reading leads to the closed look and a failed picture is left out, so
 * neither ends the answer.
 */
import type { DeckPictures } from '#shared/contract/deck.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { keepNewest } from '../../lib/maps.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { type DeckKeySpec, type DeckState, DIALS, lookOf } from './catalog/index.ts';
import {
  type DeckStripSpec,
  renderKey,
  renderStrip,
  type ThemeId,
  themeIdOf,
  toDataUrl,
} from './keyArt/index.ts';
import type { Deck } from './runtime/index.ts';
import { SAMPLE_STATE } from './sampleState.ts';
import { readDials, readKeys, type SentRequest } from './sentKeys.ts';

const MOST_PICTURES = 2000;

/** What looks as before is the same picture as before, or everybody who shows it would draw it anew each second. */
function createPictures(language: () => string) {
  const drawn = new Map<string, string>();
  function keep(what: string, draw: () => string) {
    // Language is part of the name because the same spec can be written with other capitals in
    // another language.
    const name = `${language()} ${what}`;
    const picture = drawn.get(name) ?? toDataUrl(draw());
    // Now the newest one.
    drawn.delete(name);
    // A Map keeps the old place of a name that is set again. Deleting it first is what moves it to
    // the end.
    drawn.set(name, picture);
    keepNewest(drawn, MOST_PICTURES);
    return picture;
  }
  return {
    // The whole spec is the name, so any changed field, such as a clock's time, makes a new entry.
    key: (spec: DeckKeySpec, theme: ThemeId) =>
      keep(`key ${theme} ${JSON.stringify(spec)}`, () => renderKey(spec, theme, language())),
    strip: (spec: DeckStripSpec, theme: ThemeId) =>
      keep(`strip ${theme} ${JSON.stringify(spec)}`, () => renderStrip(spec, theme, language())),
  };
}

/** By their contexts. One that can't be drawn costs the others nothing. */
async function drawEach<Sent extends { id: string; context: string }>(
  what: string,
  sent: readonly Sent[],
  draw: (one: Sent) => string | Promise<string>,
): Promise<Record<string, string>> {
  // Drawn one after another. If two share a context, the later picture wins.
  const pictures: [string, string][] = [];
  for (const one of sent) {
    try {
      // The await has to stay inside the try, or a rejected promise would escape the catch and end
      // the whole request.
      pictures.push([one.context, await draw(one)]);
    } catch (error) {
      console.warn(`[deck] ${what} failed:`, one.id, messageOf(error));
    }
  }
  return Object.fromEntries(pictures);
}

/** How a key stands, for whoever can't see its picture. Without the time, which would be read out each second. */
function stateOf({ label, status, value }: DeckKeySpec) {
  // "Live 1:02:03" holds a time, so the label "End stream" is returned instead. "On break" is
  // returned as it is.
  if (status && !/\d:\d\d/.test(status.text)) return status.text;
  return status || value ? label : '';
}

interface Deps {
  deck: Pick<Deck, 'show' | 'strip' | 'plugin'>;
  /** The streamer's choice. */
  theme: () => string;
  t: Translate;
  /** That of `t`. */
  language: () => string;
}

/** Draws what the plugin and the app's own pages ask for. */
export function createDrawing({ deck, theme: chosen, t, language }: Deps) {
  const pictures = createPictures(language);

  return async (request: SentRequest): Promise<DeckPictures> => {
    const keys = readKeys(request);
    const theme = themeIdOf(request.theme ?? chosen());
    const isPreview = request.preview === true;
    // A preview is not passed on to the plugin part of the deck, and gets no commands.
    const commands = isPreview ? [] : deck.plugin.heard(request);

    async function read(): Promise<DeckState | null> {
      // The sample state needs both flags. `sample` without `preview` reads the real app.
      if (isPreview && request.sample === true) return SAMPLE_STATE;
      return deck.show(keys).catch(error => {
        console.warn('[deck] reading the app failed:', messageOf(error));
        return null;
      });
    }
    const state = await read();
    const now = state ?? { app: false };
    // Closed pictures get the state that was just read as `last`, and leave out a pending press or
    // flash.
    const closed = { app: false, last: state };
    const closedKeys = request.closed === false ? [] : keys;

    return {
      theme,
      images: await drawEach('render', keys, ({ id, settings, confirm, flash }) =>
        pictures.key(lookOf(id, now, { ...settings, confirm, flash }, t), theme),
      ),
      closed: await drawEach('render', closedKeys, ({ id, settings }) =>
        pictures.key(lookOf(id, closed, settings, t), theme),
      ),
      strips: await drawEach('strip', readDials(request), async ({ id, context, flash }) => {
        // A flash replaces the dial's reading for this picture, so deck.strip isn't asked for one.
        if (!flash) return pictures.strip(await deck.strip(id, context), theme);
        const label = t(Object.hasOwn(DIALS, id) ? DIALS[id as keyof typeof DIALS].short : '');
        const tone = flash.ok ? 'on' : 'danger';
        return pictures.strip({ icon: 'Check', label, value: flash.text, tone }, theme);
      }),
      ...(isPreview && {
        states: await drawEach('state', keys, ({ id, settings }) => stateOf(lookOf(id, now, settings, t))),
      }),
      commands,
    };
  };
}
