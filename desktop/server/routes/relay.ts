import { publicPresets } from '#shared/relay/presets.ts';
import { toText } from '#shared/settings/rules.ts';
import type { ObsFixer } from '../../features/obs/index.ts';
import type { Relay } from '../../features/relay/index.ts';
import type { Simulcast } from '../../features/relay/simulcast.ts';
import type { Tools } from '../../features/relay/tools.ts';
import type { YoutubeLive } from '../../features/relay/youtubeLive/index.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

/** What a change has to say beside that. */
type Fields<Told> = Awaited<Told> extends object ? Awaited<Told> : object;

/** A refusal comes with the state of things, so that the page can be drawn anew at once. */
export const createChange =
  ({ relay, t }: Pick<Ground, 't'> & { relay: Relay }) =>
  async <Told>(run: () => Told) => {
    try {
      const told = await run();
      return { ok: true as const, ...(told as Fields<Told>), status: relay.getStatus() };
    } catch (error) {
      return reply(400, { error: t(messageOf(error)), status: relay.getStatus() });
    }
  };

interface Deps extends Pick<Ground, 't'> {
  relay: Relay;
  simulcast: Pick<Simulcast, 'end'>;
  tools: Pick<Tools, 'retry'>;
  obsFix: Pick<ObsFixer, 'can'>;
  youtubeLive: YoutubeLive;
  isYoutubeLinked: () => boolean;
}

export function mountRelayRoutes(route: Route, deps: Deps) {
  const { relay, simulcast, tools, obsFix, youtubeLive, isYoutubeLinked, t } = deps;
  const status = relay.getStatus;
  const change = createChange({ relay, t });
  const changeOne = (run: (id: string) => void, id: string) => change(() => run(id));

  route('GET /api/relay/status', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    const now = status();
    const extras = {
      obsFix: { can: obsFix.can(now) },
      youtubeLive: youtubeLive.state(),
      youtubeLinked: isYoutubeLinked(),
    };
    return { ok: true, status: { ...now, ...extras } };
  });
  route('GET /api/relay/preflight', () => change(async () => ({ preflight: await relay.readiness() })));
  route('GET /api/relay/reports', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return { ok: true, ...relay.reports() };
  });
  route('POST /api/relay/youtube/go-live', async ({ body }) => {
    try {
      await youtubeLive.goLive(toText(body.id));
      return { ok: true };
    } catch (error) {
      return reply(400, { error: messageOf(error) });
    }
  });
  route('GET /api/relay/presets', () => ({ ok: true, presets: publicPresets() }));

  route('POST /api/relay/destinations', ({ body }) =>
    change(async () => ({ destination: await relay.saveDestination(body) })),
  );
  route('DELETE /api/relay/destinations/:id', ({ params }) => changeOne(relay.removeDestination, params.id));
  route('POST /api/relay/destinations/:id/start', ({ params }) =>
    changeOne(relay.startDestination, params.id),
  );
  route('POST /api/relay/destinations/:id/stop', ({ params }) => changeOne(relay.stopDestination, params.id));

  route('POST /api/relay/end', () => change(simulcast.end));
  route('POST /api/relay/tools/retry', () => change(tools.retry));
  route('POST /api/relay/obs/point', () => change(relay.feeder.pointNow));
  route('POST /api/relay/obs/restore', () => change(relay.feeder.restoreNow));
  route('POST /api/relay/obs-script/reveal', () =>
    reply(400, {
      error: t(
        'This version of Sendaro has no OBS scripts. Use the Sendaro plugin for OBS, which does the same.',
      ),
    }),
  );
}
