/** Programs, lights and services that actions drive. */

/** As OBS itself lists them, with more than is named here. */
export interface ObsScene {
  sceneName: string;
  [detail: string]: unknown;
}
export interface ObsInput {
  inputName: string;
  inputKind: string;
  [detail: string]: unknown;
}

export interface HueLight {
  id: string;
  name: string;
  on: boolean;
  reachable: boolean;
}

interface ObsRoutes {
  /** `error` is a sentence, `kind` says what sort of failure it is; both are null while connected. */
  'GET /api/obs/status': {
    answer: { connected: boolean; error: string | null; kind: string | null; elsewhere: string };
  };
  /** `sources`: what stands in each scene. `vertical`: the scenes of the vertical canvas. All of them by name. */
  'GET /api/obs/scenes': {
    answer: {
      scenes: (ObsScene & { sources: string[] })[];
      vertical: string[];
      verticalSources: { [scene: string]: string[] };
    };
  };
  'GET /api/obs/scene': { answer: { connected: boolean; scene: string; error?: string } };
  'POST /api/obs/scene': { body: { name: string }; answer: { ok: true; scene: string } };
  'GET /api/obs/inputs': { answer: { inputs: ObsInput[] } };
}

interface HueRoutes {
  'GET /api/hue/status': { answer: { ok: true; paired: boolean; bridgeIp: string } };
  'GET /api/hue/discover': { answer: { ok: true; bridges: string[] } };
  /** Within half a minute after the bridge's button was pressed. */
  'POST /api/hue/pair': { body: { bridgeIp: string }; answer: { ok: true } };
  'POST /api/hue/unpair': { answer: { ok: true } };
  'GET /api/hue/lights': { answer: { ok: true; lights: HueLight[] } };
  /** Blinks once. */
  'POST /api/hue/test': {
    body: { lightId?: string; color?: string; brightness?: number };
    answer: { ok: true };
  };
}

export type VrchatUser = { id: string; displayName?: string; [detail: string]: unknown };
interface Refused {
  ok: false;
  error: string;
}

interface VrchatRoutes {
  'GET /api/vrchat/status': {
    answer: { connected: true; displayName: string; userId: string } | { connected: false; reason: string };
  };
  /** With the saved name and password. `twoFactor`: the ways in which VRChat takes the code that it wants next. */
  'POST /api/vrchat/login': {
    answer: { ok: true; user: VrchatUser } | { ok: false; twoFactor: string[] } | Refused;
  };
  'POST /api/vrchat/2fa': {
    body: { type: string; code: string };
    answer: { ok: true; user?: VrchatUser } | Refused;
  };
  'POST /api/vrchat/logout': { answer: { ok: true } };
  'POST /api/vrchat/setStatus': {
    body: { statusDescription?: string; availability?: string };
    answer: { ok: true; noop?: true; status?: string; statusDescription?: string };
  };
}

export interface IntegrationRoutes extends ObsRoutes, HueRoutes, VrchatRoutes {
  /** Posts one short message. `url` may be unsaved; without one the saved link of that webhook is tested. */
  'POST /api/discord/test': { body: { webhookId?: string; url?: string }; answer: { ok: true } | Refused };
}
