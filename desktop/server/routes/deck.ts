/*
 * Serves the Stream Deck plugin and the app's own view of the keys: the catalog of what can be
 * placed, the pictures, presses and dial turns, and the install and status of the plugin. The
 * handlers turn loose request bodies into plain values and leave the work to the deck, the drawing
 * and the program handed in. Texts are translated at each request. A command for the plugin isn't
 * sent from here but handed to `deck.plugin`, and goes out with a later drawing.
 */
import { msg } from '#shared/msg.ts';
import { clamp, toNumber, toText } from '#shared/settings/rules.ts';
import {
  createDrawing,
  type Deck,
  DIALS,
  GROUPS,
  KEYS,
  LAYOUTS,
  PLATFORM_NAMES,
  readKeySettings,
  type StreamDeckProgram,
  THEME_LIST,
  themeIdOf,
} from '../../features/deck/index.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

/**
 * The limit for one request, in either direction: 50 ticks count as 20, -50 as -20, and a value
 * that isn't a number as 0.
 */
const MOST_TICKS = 20;

/** The labels of the plugin's settings panel. */
const WORDS = {
  scene: msg('Scene'),
  sceneSlot: msg('Scene number {n}'),
  action: msg('Action'),
  actionSlot: msg('Action number {n}'),
  platform: msg('Platform'),
  source: msg('Source'),
  mic: msg('Mic'),
  micAuto: msg('Find my mic'),
  pick: msg('Pick one'),
};
const NOT_OPENED = msg("Stream Deck didn't open. Open the Stream Deck app, then try again.");

interface Deps extends Pick<Ground, 'store' | 'shell' | 't' | 'language'> {
  deck: Deck;
  program: StreamDeckProgram;
  /** The names of OBS's inputs. */
  inputs: () => Promise<string[]>;
}

/**
 * For the plugin in Elgato's program and for the app's own keys. None of these is a control address: a web request of an
 * action, which may have come with a share code, could end the stream.
 */
export function mountDeckRoutes(route: Route, { deck, program, inputs, store, shell, t, language }: Deps) {
  // A function, so a theme changed in the settings holds from the next request on.
  const theme = () => store.settings.streamDeck.theme;
  const draw = createDrawing({ deck, theme, t, language });

  route('GET /api/deck/catalog', async ({ res }) => {
    res.set('Cache-Control', 'no-store');
    // A state that can't be read becomes null, and the lists taken from it below become empty. The
    // catalog still arrives with its keys, layouts and words.
    const state = await deck.readState([{ id: 'vscene', settings: {} }]).catch(() => null);
    const added = state?.platforms?.map(({ platform }) => platform) ?? [];
    return {
      keys: KEYS.map(({ id, group, name, tip, setting = null, display = false }) => {
        return { id, group, name: t(name), tip: t(tip), setting, display };
      }),
      groups: GROUPS.map(({ id, name }) => ({ id, name: t(name) })),
      dials: Object.entries(DIALS).map(([id, { name, tip }]) => ({ id, name: t(name), tip: t(tip) })),
      layouts: LAYOUTS,
      themes: THEME_LIST,
      theme: themeIdOf(theme()),
      scenes: state?.obs?.scenes ?? [],
      vscenes: state?.obs?.vscenes ?? [],
      inputs: await inputs().catch(() => []),
      platforms: Object.entries(PLATFORM_NAMES).map(([id, name]) => ({
        id,
        name,
        added: added.includes(id),
      })),
      actions: (state?.actions ?? []).map(({ id, name }) => ({ id, name })),
      words: Object.fromEntries(Object.entries(WORDS).map(([word, text]) => [word, t(text)])),
    };
  });

  route('POST /api/deck/render', ({ body }) => draw(body));

  route('POST /api/deck/press', async ({ body }) => {
    const id = toText(body.id);
    // Only a real `true` confirms; the text "true" counts as a first press.
    const answer = await deck.press(id, readKeySettings(body.settings), body.confirmed === true);
    // An answer that asks for a second press is told apart by its `confirm` field, so that is
    // tested before `ok`.
    const outcome =
      'confirm' in answer ? 'waiting for second press' : answer.ok ? 'ok' : `failed (${answer.text})`;
    console.log('[deck] press', id, outcome);
    return answer;
  });
  route('POST /api/deck/dial', ({ body }) =>
    deck.dial(toText(body.id), toText(body.context), {
      ticks: clamp(toNumber(body.ticks) || 0, -MOST_TICKS, MOST_TICKS),
      press: body.press === true,
    }),
  );

  route('GET /api/deck/status', async ({ res }) => {
    res.set('Cache-Control', 'no-store');
    const { connected, devices } = deck.plugin;
    return {
      ...(await program.look()),
      connected: connected(),
      devices: devices(),
      theme: theme() || 'prism',
    };
  });
  route('POST /api/deck/install', async () => {
    const plugin = await program.bundledPlugin();
    if (!plugin) {
      const error = t(
        "This copy of Sendaro doesn't have the Stream Deck plugin. Update the app and try again.",
      );
      return reply(404, { error });
    }
    try {
      // Opening can fail in two ways: a result that isn't ok gets the general advice, and a throw
      // gets the error's own message.
      const { ok } = await shell.openPath(plugin.file);
      return ok ? { ok: true } : reply(500, { error: t(NOT_OPENED) });
    } catch (error) {
      return reply(500, { error: messageOf(error) });
    }
  });
  route('POST /api/deck/show', () => {
    // Without a connected plugin nobody would fetch the command, so the caller is told at once. An
    // `ok` means that the command was handed over, not that the profile is already showing.
    if (!deck.plugin.connected()) {
      const error = t("Stream Deck isn't connected. Open the Stream Deck app, then try again.");
      return reply(409, { error });
    }
    deck.plugin.command({ type: 'showProfile' });
    return { ok: true };
  });
}
