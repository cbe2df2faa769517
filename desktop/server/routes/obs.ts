/*
 * Registers the routes through which pages see and steer OBS: its connection, stream, scenes and
 * inputs. `obs` answers for the connection and for what OBS contains, `stream` for the state of
 * the stream, and `link` for the saved connection settings. Handlers that need OBS check the
 * connection or catch the failure, then turn it into a status and a message that the page can
 * show.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { ObsScene } from '#shared/contract/integrations.ts';
import { toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../connectors/obsWs/index.ts';
import type { ObsLink, ObsStream } from '../../features/obs/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

/**
 * The retry route looks every 150 ms for at most 2500 ms, which makes about 17 waits before it
 * answers anyway.
 */
const LOOK_EVERY_MS = 150;
const PATIENCE_MS = 2500;

interface Deps extends Pick<Ground, 't'> {
  obs: ObsWs;
  link: Pick<ObsLink, 'apply' | 'forget'>;
  stream: ObsStream;
  /** Null where that can't be told. */
  isOpen(): boolean | null;
  endStream: ObsStream['stop'];
}

/**
 * Goes by the English wording of the error, so it has to see the message before `t` translates it.
 * "OBS is not connected" matches and becomes a 503.
 */
const isOff = (message: string) => /not connected/i.test(message);

export function mountObsRoutes(route: Route, { t, obs, link, stream, isOpen, endStream }: Deps) {
  route('GET /api/obs/stream/status', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    const connected = obs.isConnected();
    // While connected there is no failure to tell. Otherwise `running` falls through to
    // `isOpen()`, whose null is passed on, so a page can tell "unknown" from "closed".
    const kind = connected ? null : obs.failureKind();
    // One that asks for a password is open, on whichever PC.
    const running = connected || kind === 'password' || isOpen();
    return { ok: true, status: { ...stream.getStatus(), running, kind } };
  });

  // Runs a start or stop and answers with the stream's status in either case: 503 when OBS isn't
  // connected, 502 for other failures.
  async function turn(run: typeof stream.start) {
    try {
      return { ok: true as const, status: await run() };
    } catch (error) {
      const { message } = error as Error;
      return reply(isOff(message) ? 503 : 502, { error: t(message), status: stream.getStatus() });
    }
  }
  // `start` and `endStream` are handed over as bare functions, so they must work without `this`.
  route('POST /api/obs/stream/start', () => turn(stream.start));
  route('POST /api/obs/stream/stop', () => turn(endStream));

  route('POST /api/obs/stream/retry', async () => {
    // `retryNow` is tried only without a connection. If it answers false, the link is forgotten
    // and then applied again from the settings.
    if (!obs.isConnected() && !obs.retryNow()) {
      link.forget();
      link.apply();
    }
    const startedAt = performance.now();
    // Running out of time is no error: the answer is still ok, and its status tells whether OBS
    // connected. `performance.now` keeps the wait independent of changes to the system clock.
    while (!obs.isConnected() && performance.now() - startedAt < PATIENCE_MS) await wait(LOOK_EVERY_MS);
    return { ok: true, status: stream.getStatus() };
  });

  route('GET /api/obs/status', () => {
    const connected = obs.isConnected();
    return {
      connected,
      error: connected ? null : obs.failureReason(),
      kind: connected ? null : obs.failureKind(),
      elsewhere: obs.elsewhere(),
    };
  });

  /** A list for the pickers of the actions editor, which is empty where OBS can't be asked. */
  async function list<Lists extends object, Empty extends object>(read: () => Promise<Lists>, empty: Empty) {
    if (!obs.isConnected()) return reply(503, { error: t('OBS not connected'), ...empty });
    try {
      return await read();
    } catch (error) {
      return reply(500, { error: (error as Error).message, ...empty });
    }
  }
  // A scene whose items can't be read keeps its place with no sources, instead of failing the
  // whole list. The set names a source once even if it stands in the scene several times.
  async function withSources(scene: ObsScene) {
    const items = await obs.listSceneItems(scene.sceneName).catch(() => []);
    return { ...scene, sources: [...new Set(items.map(({ name }) => name))] };
  }
  // Failures here become empty lists, so trouble with the vertical canvas doesn't cost the page
  // its ordinary scenes.
  async function verticalCanvas() {
    const vertical = await obs.listVerticalScenes().catch(() => []);
    const sources = vertical.map(
      async scene => [scene, await obs.listVerticalSources(scene).catch(() => [])] as const,
    );
    return { vertical, verticalSources: Object.fromEntries(await Promise.all(sources)) };
  }
  route('GET /api/obs/scenes', () =>
    list(
      async () => ({
        ...(await verticalCanvas()),
        scenes: await Promise.all((await obs.listScenes()).map(withSources)),
      }),
      { scenes: [] },
    ),
  );
  route('GET /api/obs/inputs', () => list(async () => ({ inputs: await obs.listInputs() }), { inputs: [] }));

  route('GET /api/obs/scene', async ({ res }) => {
    res.set('Cache-Control', 'no-store');
    if (!obs.isConnected()) return { connected: false, scene: '' };
    try {
      return { connected: true, scene: await obs.getCurrentScene() };
    } catch (error) {
      // Still counts as connected: only the question for the scene failed, and the error says why.
      return { connected: true, scene: '', error: (error as Error).message };
    }
  });
  route('POST /api/obs/scene', async ({ body }) => {
    const scene = toText(body.name).trim();
    if (!scene) return reply(400, { error: t('Pick a scene') });
    if (!obs.isConnected()) return reply(503, { error: t('OBS not connected') });
    try {
      // A name that OBS doesn't know makes this throw, which the page gets as a 400 with the
      // reason.
      await obs.setScene(scene);
      return { ok: true, scene };
    } catch (error) {
      return reply(400, { error: (error as Error).message });
    }
  });
}
