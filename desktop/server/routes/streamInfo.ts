/*
 * Reads and edits the title, category and tags of the streamer's channels, looks up categories,
 * and sets Twitch markers. An edit takes one of two roads: a list of targets goes to the stream
 * info editor, which answers by platform, and anything else goes to Twitch alone. Calls made
 * directly to Twitch share one wrapper that turns refused rights into advice, and category lookups
 * share another that answers 400 on failure.
 */
import { isList, toText } from '#shared/settings/rules.ts';
import { type TwitchActions, TwitchRefusal } from '../../adapters/index.ts';
import type { StreamInfoEditor } from '../../features/streamInfo/index.ts';
import { guard } from '../../lib/guard.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

interface Deps extends Pick<Ground, 't'> {
  streamInfo: StreamInfoEditor;
  twitch: Pick<TwitchActions, 'updateChannelInfo' | 'createMarker'>;
  /** The website shows the title that the app has set. */
  shareStreamInfo: (info: { title: string; category: string }) => void;
}

/**
 * A missing or blank platform means Twitch, and " KICK " becomes "kick".
 */
const platformOf = (name = '') => name.trim().toLowerCase() || 'twitch';

export function mountStreamInfoRoutes(route: Route, { streamInfo, twitch, shareStreamInfo, t }: Deps) {
  /** What Twitch alone can do. Most refusals need a new sign-in. */
  async function onTwitch<T extends object>(act: () => Promise<T>) {
    try {
      return { ok: true as const, ...(await act()) };
    } catch (error) {
      // Only a Twitch refusal with 401 or 403 is a matter of rights. Other errors go on unchanged,
      // so their own message isn't replaced by advice to reconnect.
      if (!(error instanceof TwitchRefusal) || (error.status !== 401 && error.status !== 403)) throw error;
      return reply(403, {
        error: t(
          "Twitch rejected the edit. Disconnect + reconnect Twitch in Platforms to grant the new 'manage broadcast' permission.",
        ),
      });
    }
  }

  /** Categories are looked up while the streamer types: a failure is no fault of the app. */
  async function lookUp<T extends object>(ask: () => Promise<T>) {
    try {
      return { ok: true as const, ...(await ask()) };
    } catch (error) {
      return reply(400, { error: messageOf(error) });
    }
  }

  route('GET /api/stream-info', async () => {
    const platforms = (await guard('stream-info', 'read', streamInfo.read)) ?? {};
    // The flat fields repeat what Twitch has, beside the full list by platform. They fall back to
    // empty values when Twitch is missing or the reading failed.
    const { title = '', category: gameName = '', tags = [] } = platforms.twitch ?? {};
    return { ok: true, title, gameName, gameId: '', tags, language: '', platforms };
  });

  route('POST /api/stream-info', async ({ body }) => {
    const { title, gameName, gameId, tags, targets, overrides } = body;
    // Even a single target has to come as a list, since plain text lands on the Twitch road.
    // There, tags are passed on only if they are a list, so leaving them out differs from sending
    // an empty one.
    if (!isList(targets)) {
      return onTwitch(() =>
        twitch.updateChannelInfo({
          title: toText(title),
          gameId: toText(gameId),
          gameName: toText(gameName),
          ...(isList(tags) && { tags: tags.map(toText) }),
        }),
      );
    }
    // Uses || so that an empty category also gives way to gameName.
    const category = body.category || gameName;
    const results = await streamInfo.apply({ title, category, tags, targets, overrides });
    // One success is enough to share the title. If every platform refused, the website isn't told
    // of it.
    if (Object.values(results).some(({ ok }) => ok)) {
      shareStreamInfo({ title: toText(title), category: toText(category) });
    }
    return { ok: true, results };
  });

  route('GET /api/stream-info/categories', ({ query }) =>
    lookUp(async () => ({
      categories: await streamInfo.searchCategories(platformOf(query.platform), query.q?.trim() ?? ''),
    })),
  );
  route('GET /api/stream-info/category-match', ({ query }) =>
    lookUp(() => streamInfo.matchCategory(platformOf(query.platform), query.name?.trim() ?? '')),
  );

  route('POST /api/stream-info/marker', ({ body }) =>
    onTwitch(async () => ({ marker: (await twitch.createMarker(toText(body.description))) as true })),
  );
}
