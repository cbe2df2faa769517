/*
 * Serves the scheduler page: it loads posts, tags, settings and connections, and writes changes to
 * the streamer's own database. Handlers fetch the database for each request and run inside the
 * answer wrapper, so a missing one is told as a 503. Settings are saved on this PC first and then
 * copied to the database if there is one. Secrets reach the page as a mask, and a mask that comes
 * back means the saved value stays.
 */
import type { ScheduledPost } from '#shared/contract/videoScheduler.ts';
import { searchLetters } from '#shared/searchLetters.ts';
import { SECRET_MASK } from '#shared/secretMask.ts';
import { cut, isList, isObject, isText, toText } from '#shared/settings/rules.ts';
import type { Row } from '../../../connectors/supabase.ts';
import {
  createPosts,
  emptyData,
  findTags,
  loadData,
  type SchedulerAccount,
  type Uploads,
} from '../../../features/videoScheduler/index.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { type Route, reply } from '../../router.ts';
import type { Ground } from '../../wiring/ground.ts';
import { BadRequest, createAnswering, isSchedulerPlatform } from './answering.ts';

/**
 * The places a post can be moved to. Another value in a move request is answered with 400.
 */
const TARGETS = ['queue', 'draft', 'history'] as const;

interface Deps extends Pick<Ground, 'store' | 't'> {
  account: SchedulerAccount;
  uploads: Uploads;
}

/** Posts for four social platforms, their tags and settings, all in the streamer's own database. */
export function mountVideoSchedulerRoutes(route: Route, { store, account, uploads, t }: Deps) {
  const answer = createAnswering({ t });
  // Called inside the handlers and not here, because it throws while no database is set up and
  // would stop the mounting of the routes.
  const { database } = account;
  const posts = () => createPosts(database(), account);
  /** Nobody waits for the video of a draft. */
  function saved(post: ScheduledPost | null, uploadJob: unknown) {
    // A post that wasn't found or saved has no id, and then no upload is followed. Otherwise the
    // upload is followed without waiting: the answer goes out at once and the video's address is
    // put into the post later. A failure by then can only be logged.
    const id = post?.id;
    if (id) {
      uploads
        .follow(id, toText(uploadJob), url => posts().putVideo(id, url))
        .catch(error => console.warn('[video-scheduler]', 'A post lacks its video:', messageOf(error)));
    }
    return { post };
  }

  route('GET /api/video-scheduler', () =>
    answer(async () => {
      // The page needs this answer to offer the set-up, so a missing database is not an error
      // here, as it is in the other handlers.
      if (!account.hasDatabase()) return { supabaseConfigured: false, data: emptyData(account) };
      const { user } = store.youtubeAuth;
      const youtube = { connected: user !== null, username: user?.handle || user?.title || '' };
      return { supabaseConfigured: true, data: await loadData(database(), account, youtube) };
    }),
  );

  route('POST /api/video-scheduler/post', ({ body: { post, target, uploadJob } }) =>
    answer(async () => {
      // Comes before the check of the post, so without a database even an empty request gets 503
      // and not 400.
      const own = posts();
      if (!isObject(post)) throw new BadRequest('invalid post');
      return saved(await own.add(post, target), uploadJob);
    }),
  );
  route('PUT /api/video-scheduler/post/:id', ({ params, body: { post, uploadJob } }) =>
    answer(async () => {
      const own = posts();
      if (!isObject(post)) throw new BadRequest('invalid post');
      return saved(await own.change(params.id, post), uploadJob);
    }),
  );
  route('DELETE /api/video-scheduler/post/:id', ({ params }) =>
    answer(async () => {
      await database().removePost(params.id);
      return {};
    }),
  );
  route('POST /api/video-scheduler/post/:id/move', ({ params, body }) =>
    answer(async () => {
      const own = posts();
      const target = TARGETS.find(known => known === body.target);
      if (!target) throw new BadRequest('invalid target');
      return { post: await own.move(params.id, target) };
    }),
  );
  // Not wrapped in answer, since that would add ok: true to the body.
  route('POST /api/video-scheduler/post/:id/publish', () =>
    reply(501, {
      ok: false,
      error: 'not_available',
      message: t(
        'Publishing runs in the scheduler service. Add the post to the queue and the service publishes it at its scheduled time.',
      ),
    }),
  );

  route('GET /api/video-scheduler/tags/:platform', ({ params, query: { q = '' } }) =>
    answer(async () => {
      const tags = await findTags(database(), params.platform);
      // Both sides go through searchLetters, so they are compared in the same form. The limit
      // comes after the filter and so counts matches, not tags searched.
      return { tags: tags.filter(tag => searchLetters(tag).includes(searchLetters(q))).slice(0, 100) };
    }),
  );
  route('POST /api/video-scheduler/tags/:platform', ({ params: { platform }, body }) =>
    answer(async () => {
      const own = database();
      if (!isSchedulerPlatform(platform)) throw new BadRequest('invalid platform');
      if (!isList(body.tags)) throw new BadRequest('tags must be array');
      // Trimmed before duplicates are removed, so ' #a' and '#a' become one tag. Empty ones go
      // too: [' #a', 'b', 'b', ''] is saved as ['#a', 'b']. The limit of 200 counts what is left
      // after that.
      const typed = body.tags.map(tag => cut(toText(tag).trim(), 100)).filter(Boolean);
      const tags = [...new Set(typed)].slice(0, 200);
      await own.putTags(platform, tags);
      return { tags };
    }),
  );

  route('POST /api/video-scheduler/settings', ({ body: { settings } }) =>
    answer(async () => {
      if (!isObject(settings)) throw new BadRequest('invalid settings');
      const { claudeApiKey, ...others } = settings;
      // A masked key is left out altogether, so neither the settings on this PC nor the database
      // row get the mask in place of the key.
      const key = isText(claudeApiKey) && claudeApiKey !== SECRET_MASK ? { claudeApiKey } : {};
      account.changeSettings({ ...others, ...key });
      if (!account.hasDatabase()) return {};
      const { timezone, contentCategory, defaultAutoSchedule } = settings;
      // A field of the wrong type spreads to nothing, so its column keeps its value. The key is
      // compared with undefined and not by truth, so that an emptied key is written as well.
      const row: Row = {
        ...(isText(timezone) && { timezone: cut(timezone, 100) }),
        ...(isText(contentCategory) && { content_category: cut(contentCategory, 100) }),
        ...(typeof defaultAutoSchedule === 'boolean' && { default_auto_schedule: defaultAutoSchedule }),
        ...(key.claudeApiKey !== undefined && { claude_api_key: cut(key.claudeApiKey, 300) }),
      };
      await database().changeSettings(row);
      return {};
    }),
  );
  route('POST /api/video-scheduler/connections', ({ body }) =>
    answer(async () => {
      const own = database();
      const { platform, connected, username, accessToken, refreshToken } = body;
      // YouTube's is the app's own sign-in.
      if (!isSchedulerPlatform(platform) || platform === 'youtube') throw new BadRequest('invalid platform');
      // One renews the other, so they stay together.
      const kept = accessToken === SECRET_MASK ? SECRET_MASK : undefined;
      // With a masked access token and no refresh token, both become the mask and are filtered
      // out, so both columns stay. With a new access token and no refresh token, the refresh
      // column is set to null, as the old one belongs to the old access token.
      const tokens = { access_token: accessToken, refresh_token: refreshToken ?? kept };
      await own.putConnection(platform, {
        connected: Boolean(connected),
        username: isText(username) ? cut(username, 200) : '',
        ...Object.fromEntries(
          Object.entries(tokens)
            // It stays as it is.
            .filter(([, token]) => token !== SECRET_MASK)
            .map(([name, token]) => [
              name,
              isText(token) ? cut(token, 1000) : name === 'access_token' ? '' : null,
            ]),
        ),
      });
      return {};
    }),
  );
}
