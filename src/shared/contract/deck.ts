/**
 * Stream Deck keys. The plugin in Elgato's program asks for pictures every second and hands over presses and turned
 * dials.
 *
 * The app's own pages show and press the same keys: the catalog tells what there is, `render` with `preview: true` and
 * `closed: false` draws it, and `press` answers as it does to the plugin. Whoever shows a key keeps the time for its
 * second press and its last answer, and sends them along as `confirm` and `flash`. What a key and a page must agree on
 * stands in `shared/breakScene` and `shared/onAir`.
 */

/** One key's own settings. Whoever shows the key keeps them. */
export interface DeckKeySettings {
  /** Counted from 1: which of the streamer's scenes or actions it stands for while none is chosen. */
  slot?: number;
  scene?: string;
  /** An action's id. */
  action?: string;
  platform?: string;
  /** What a scene shows, by its name in OBS. */
  source?: string;
  /** The name of an input in OBS. Without one, the key "mic" takes the input that OBS itself calls the mic. */
  mic?: string;
}

/** The answer to a press, for as long as the key shows it. */
export interface DeckFlash {
  ok: boolean;
  text?: string;
}

export interface DeckKeyRequest {
  /** Names its picture in the answer; by default the key's id. */
  context?: string;
  id: string;
  settings?: DeckKeySettings;
  /** What remains of the time for a second press, from 1 to 0. */
  confirm?: number;
  flash?: DeckFlash | null;
}

export interface DeckDialRequest {
  context?: string;
  id: string;
  flash?: DeckFlash | null;
}

export interface DeckDevice {
  name: string;
  /** Stream Deck's own number for the model. */
  type: number;
}

export interface DeckRenderRequest {
  /** The first 200. */
  keys?: DeckKeyRequest[];
  /** The first 16. */
  dials?: DeckDialRequest[];
  /** What the plugin says of itself. */
  devices?: DeckDevice[];
  version?: string;
  /** Without one, the streamer's choice. */
  theme?: string;
  /** A page of the app asks, which takes no commands. */
  preview?: boolean;
  /** Draws a made-up stream in place of the real one, for a preview. */
  sample?: boolean;
  /** False: no pictures for a closed app. */
  closed?: boolean;
}

/** Switch each connected deck to the page that Sendaro brings for its size. */
export interface DeckCommand {
  type: 'showProfile';
}

/** Pictures are data addresses, by the context of the key or dial. */
export interface DeckPictures {
  theme: string;
  images: Record<string, string>;
  /** For while the app can't be reached. */
  closed: Record<string, string>;
  strips: Record<string, string>;
  /** For a page of the app: how each key stands, in words, such as "Muted". Empty for what only does something. */
  states?: Record<string, string>;
  commands: DeckCommand[];
}

/**
 * `confirm`: nothing was done, and a second press within a few seconds, sent as `confirmed`, does it. Without `text`,
 * the key's next picture says it all.
 */
export type DeckPressAnswer = { confirm: true } | { ok: boolean; text?: string };

/** A key of the catalog, or one that turns the deck's page; its settings stand beside its id. */
export type DeckCell = { key: string } & DeckKeySettings;

/** A page of keys for one size of Stream Deck. */
export interface DeckLayout {
  /** The model. */
  name: string;
  cols: number;
  rows: number;
  /** The cells of each page row by row. */
  pages: (DeckCell | null)[][];
  dials?: string[];
}

export const DECK_MODELS = ['xl', 'standard', 'mini', 'neo', 'plus'] as const;
export type DeckModel = (typeof DECK_MODELS)[number];

interface Named {
  id: string;
  name: string;
}

/** Every key that there is, and what its settings can choose from. */
export interface DeckCatalog {
  keys: (Named & {
    group: string;
    tip: string;
    /** What its settings offer to choose. */
    setting: 'platform' | 'scene' | 'source' | 'action' | null;
    /** It only shows something. */
    display: boolean;
  })[];
  groups: Named[];
  dials: (Named & { tip: string })[];
  layouts: Record<DeckModel, DeckLayout>;
  themes: Named[];
  theme: string;
  scenes: string[];
  vscenes: string[];
  inputs: string[];
  platforms: (Named & { added: boolean })[];
  actions: Named[];
  /** The labels of the plugin's settings panel. A `{n}` is filled in there. */
  words: Record<string, string>;
}

/** How far the way from an unopened box to lit keys is. Versions are empty where they aren't known. */
export interface DeckStatus {
  /** Elgato's program is installed. */
  appFound: boolean;
  /** Our plugin is. */
  installed: boolean;
  installedVersion: string;
  bundledVersion: string;
  /** This copy of the app carries the plugin. */
  canInstall: boolean;
  needsUpdate: boolean;
  connected: boolean;
  devices: DeckDevice[];
  theme: string;
}

export interface DeckRoutes {
  'GET /api/deck/catalog': { answer: DeckCatalog };
  'POST /api/deck/render': { body: DeckRenderRequest; answer: DeckPictures };
  'POST /api/deck/press': {
    body: { id: string; settings?: DeckKeySettings; confirmed?: boolean };
    answer: DeckPressAnswer;
  };
  /**
   * `ticks`: how far it was turned, backwards below 0. "vol-mic" and "vol-desktop" move the inputs that OBS itself calls
   * mic and desktop.
   */
  'POST /api/deck/dial': {
    body: { id: string; context?: string; ticks?: number; press?: boolean };
    answer: { ok: boolean; text: string };
  };
  'GET /api/deck/status': { answer: DeckStatus };
  /** Elgato's program then asks the streamer. */
  'POST /api/deck/install': { answer: { ok: true } };
  'POST /api/deck/show': { answer: { ok: true } };
}
