/*
 * Registers the routes for the analytics numbers of Twitch, YouTube and Kick, and for stored
 * pictures of Twitch videos. The number routes hand the work to `numbers`, and only `force=1` in
 * the query counts as a forced request.
 */
import { verbatim } from '#shared/msg.ts';
import type { PlatformNumbers } from '../../features/analytics/platformNumbers/index.ts';
import type { TwitchVideos } from '../../features/analytics/twitchVideos.ts';
import { type Route, reply } from '../router.ts';

export function mountPlatformNumberRoutes(route: Route, numbers: PlatformNumbers, videos: TwitchVideos) {
  route('GET /api/platform-analytics/twitch', ({ query }) => numbers.twitch(query.force === '1'));
  route('GET /api/platform-analytics/youtube', ({ query }) => numbers.youtube(query.force === '1'));
  // A refusal of Kick's is an answer too: its bot protection comes and goes.
  route('GET /api/platform-analytics/kick', async ({ query }) =>
    reply(200, await numbers.kick(query.force === '1')),
  );
  route('GET /api/platform-analytics/all', async ({ query }) => ({
    ok: true,
    ...(await numbers.all(query.force === '1')),
  }));
  route('POST /api/platform-analytics/cache-clear', () => {
    numbers.clearCache();
    return { ok: true };
  });

  route('GET /api/twitch-vods/:id/thumb', async ({ params, res }) => {
    const picture = await videos.thumb(params.id);
    if (!picture) return reply(404, { error: verbatim("That video's picture isn't kept.") });
    // `private` keeps the picture out of shared caches, and 86400 seconds let the browser reuse it
    // for a day.
    res.set('Cache-Control', 'private, max-age=86400').type('image/jpeg').send(picture);
    // The picture has already gone out through `res`, so there is no value left to answer with.
    return undefined;
  });
}
