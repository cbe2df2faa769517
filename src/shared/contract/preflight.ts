/** The pre-stream check: what a stream depends on, and what mends it. */

export interface OverlayClient {
  /** "chat", "ttsaudio", "alertbox" ... */
  kind: string;
  /** Inside OBS, and inside a window of the app. */
  obs: boolean;
  inApp: boolean;
  /** Only shows the streamer what it looks like. */
  isPreview?: true;
}

/**
 * `pass` works, `warn` is worth a look, `fail` must be mended before going live, `info` is a note, and with a `tip` the
 * stream would be nicer.
 */
export type CheckStatus = 'pass' | 'warn' | 'fail' | 'info' | 'tip';

/** What makes one sound of OBS heard again. */
export interface ObsSoundFix {
  /** Of the input. */
  name: string;
  unmute: boolean;
  /** From 0 to 1; without one it stays. */
  volume?: number;
}

/** The button of a check, with its words. */
export type PreflightFix = { label: string } & (
  | {
      /** A page of the main window. */
      tab: string;
      /** A heading or label there, in English. */
      section?: string;
      action?: undefined;
    }
  | { action: 'openObs' | 'openSoundSettings' }
  | { action: 'openSending' /** Where the simulcast lists the same, each with the button that mends it. */ }
  | { action: 'obsRefresh' /** The browser source. */; source: string }
  | { action: 'obsSound'; items: readonly ObsSoundFix[] }
  | { action: 'launchApp' /** Of the program to check. */; id: string }
  | { action: 'testChime' /** Offered on a check that passed, too. */; always: true }
  | { action: 'hideReminder' /** As the simulcast calls it, which then never shows it again. */; id: string }
);

export interface PreflightCheck {
  status: CheckStatus;
  label: string;
  /** Empty where there is no more to say. */
  detail: string;
  fix: PreflightFix | null;
  /** So that others can point at it. */
  id?: string;
  /** The check that has to be mended first. A report may lack it. */
  causedBy?: string;
}

export interface PreflightGroup {
  id: string;
  /** In English; whoever shows it translates it. */
  title: string;
  checks: PreflightCheck[];
}

export interface PreflightReport {
  ranAt: number;
  durationMs: number;
  /** The streamer was live when it began. */
  live: boolean;
  /** How many checks there are of each kind. */
  summary: Record<CheckStatus, number>;
  groups: PreflightGroup[];
}

/** One that has a window now. */
export interface WindowedProgram {
  /** As the list of programs to check wants it. */
  exe: string;
  title: string;
  /** Where it lies, on a Mac. */
  path?: string;
}

/** One that is installed here, and that viewers' commands may depend on. */
export interface ProgramSuggestion {
  name: string;
  exe: string;
  reason: string;
  path: string;
}

export interface PreflightRoutes {
  /** Whoever asks while one runs gets the answer of that one. `audible`: a test line is spoken, unless it is false. */
  'POST /api/preflight/run': { body: { audible?: boolean }; answer: PreflightReport };
  /** Empty before the first. */
  'GET /api/preflight/last': { answer: PreflightReport | { groups?: undefined } };
  /** Shows it on Home, where it runs. */
  'POST /api/preflight/show': { answer: { ok: true } };
  /** The overlays that are loaded somewhere now. The app's own pages for the streamer are none. */
  'GET /api/preflight/overlays': { answer: { ok: true; clients: OverlayClient[] } };

  'POST /api/preflight/open-obs': { answer: { ok: true } };
  'POST /api/preflight/obs-refresh': { body: { source: string }; answer: { ok: true } };
  'POST /api/preflight/obs-sound': { body: { items: readonly ObsSoundFix[] }; answer: { ok: true } };
  'POST /api/preflight/open-sound-settings': { answer: { ok: true } };
  /** Starts one of the programs to check, from where the settings say that it lies. */
  'POST /api/preflight/launch': { body: { id: string }; answer: { ok: true } };

  'GET /api/preflight/processes': { answer: { processes: WindowedProgram[] } };
  'GET /api/preflight/suggestions': { answer: { suggestions: ProgramSuggestion[] } };
}
