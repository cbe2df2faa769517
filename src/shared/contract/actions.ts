/** The streamer's actions: "when this happens, do that". They are saved with the settings. */
import type { StepType } from '../actions/stepTypes.ts';
import type { TriggerType } from '../actions/triggerTypes.ts';

/** What one step had to say. */
export interface RunLine {
  /** The step; missing where the engine itself speaks. */
  id?: string;
  type?: string;
  at: number;
  text: string;
  /** Missing where all went well. */
  outcome?: 'failed' | 'skipped';
}

/** One run of an action, or why there was none. */
export interface ActionRun {
  at: number;
  actionId: string;
  actionName: string;
  /** The type of the trigger, or "run_action", "manual" and the like. */
  triggerSource: string;
  /** What was called in chat. */
  command?: string;
  user: string | null;
  platform: string | null;
  durationMs: number;
  /** The first 50 lines. */
  steps: RunLine[];
  /** A "stop" step ended it, or it never began. */
  aborted: boolean;
}

/** The viewer who sets an action off in a test. */
export interface SimulatedViewer {
  kind?: string;
  type?: string;
  platform?: string;
  user?: string;
  userName?: string;
  role?: string;
  isModerator?: boolean;
  isSubscriber?: boolean;
  isFollower?: boolean;
  text?: string;
}

export interface HotkeyStatus {
  /** This computer's shell has global shortcuts. */
  available: boolean;
  registered: string[];
  failed: { accelerator: string; reason: 'in_use' | 'invalid' }[];
}

/** What actions remember of one viewer. */
export interface ViewerVariables {
  /** As "twitch:ann"; older ones are without a platform. */
  viewer: string;
  values: Record<string, string | number>;
}

export interface ActionRoutes {
  'GET /api/actions/types': { answer: { triggerTypes: TriggerType[]; eventTypes: StepType[] } };
  /** The newest run first. */
  'GET /api/actions/history': { answer: { history: ActionRun[] } };
  'DELETE /api/actions/history': { answer: { ok: true } };
  /** Of the viewers whose names hold the text, those who came last. */
  'GET /api/actions/viewers': {
    query: { search: string };
    answer: { ok: true; total: number; viewers: ViewerVariables[] };
  };
  /** Without a name, all that is remembered of the viewer goes. */
  'POST /api/actions/viewers': {
    body: { viewer: string; name?: string; value?: string };
    answer: { ok: true };
  };
  /** A test, which also runs what is switched off. For other programs too: any method will do. */
  'POST /api/actions/run/:id': { body: { mock?: SimulatedViewer }; answer: { ok: true } };
  /** As a key that the streamer presses. */
  'POST /api/actions/press/:id': { answer: { ok: true } };
  /** The trigger's secret stands in the query or in the header `x-webhook-token`. `fired`: how many actions began. */
  'POST /api/actions/webhook/:slug': {
    query: { token: string };
    body: object;
    answer: { ok: true; fired: number };
  };
  'GET /api/hotkeys/status': { answer: { ok: true } & HotkeyStatus };
}

export interface ActionFrames {
  actionHistory: { entry: ActionRun };
  actionHistoryClear: object;
  /** Actions have remembered something of a viewer. */
  viewerVariables: object;
  playSound: { src: string; volume: number };
}
