/*
 * Registers the HTTP routes for a library of videos, its order, and the playback and schedule that
 * `video` runs from it. Most handlers hand their work to the one `change` built here from the
 * relay and the translator, which makes the answer out of what the work returns. The listing and
 * the removal under `here` go around it and build their own answers.
 */
import { itemsOf, toText } from '#shared/settings/rules.ts';
import type { Relay } from '../../features/relay/index.ts';
import { MEDIA_KINDS, type Video } from '../../features/video/index.ts';
import type { Route } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { createChange } from './relay.ts';

interface Deps extends Pick<Ground, 'shell' | 't'> {
  relay: Relay;
  video: Video;
}

export function mountVideoRoutes(route: Route, { relay, video, shell, t }: Deps) {
  const { library } = video;
  const change = createChange({ relay, t });

  route('GET /api/relay/videos', async ({ res }) => {
    res.set('Cache-Control', 'no-store');
    // Awaited ahead of `getStatus`, so the status in the answer is read after the library has
    // looked, not before.
    await library.look();
    return { ok: true, status: relay.getStatus() };
  });
  route('POST /api/relay/video/pick', () =>
    change(async () => {
      const picked = await shell.dialogs.pickFiles({
        title: t('Pick the videos to stream'),
        many: true,
        filters: [
          { name: t('Videos and sound'), extensions: MEDIA_KINDS },
          { name: t('All files'), extensions: ['*'] },
        ],
      });
      // A closed dialog and an empty choice end alike: the library isn't touched and the page gets
      // `canceled` instead of `added`.
      if (!picked?.length) return { canceled: true as const };
      return { added: await library.addFiles(picked) };
    }),
  );
  route('POST /api/relay/videos/import', ({ body }) =>
    change(() => ({ id: library.addLink(toText(body.url)) })),
  );
  route('POST /api/relay/videos/order', ({ body }) =>
    change(() => library.reorder(itemsOf(body.ids).map(toText))),
  );
  route('PATCH /api/relay/videos/:id', ({ params, body }) => change(() => library.update(params.id, body)));
  route('DELETE /api/relay/videos/:id', ({ params }) => change(() => library.remove(params.id)));
  route('POST /api/relay/videos/:id/retry', ({ params }) => change(() => library.retry(params.id)));

  route('POST /api/relay/video/check', ({ body }) =>
    change(async () => ({ check: await video.check(body) })),
  );
  route('POST /api/relay/video/start', ({ body }) => change(() => video.start(body)));
  // `stop` and `skip` are handed over as bare functions, so they run without `video` as their
  // `this` and mustn't depend on it.
  route('POST /api/relay/video/stop', () => change(video.stop));
  route('POST /api/relay/video/skip', () => change(video.skip));
  route('POST /api/relay/video/queue', ({ body }) =>
    change(() => video.setQueue(itemsOf(body.ids).map(toText))),
  );
  // Passes no id, unlike the next route, which names the one entry to cancel.
  route('DELETE /api/relay/video/schedule', () => change(() => video.cancelSchedule()));
  route('DELETE /api/relay/video/schedule/:id', ({ params }) =>
    change(() => video.cancelSchedule(params.id)),
  );
  // Without the state of things: the page shows that of the cloud.
  route('DELETE /api/relay/here/schedule/:id', ({ params }) => {
    video.cancelSchedule(params.id);
    return { ok: true as const };
  });
}
