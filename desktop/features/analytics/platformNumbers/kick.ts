/*
 * Reads the public numbers of one Kick channel and shapes them into the answer for the page. No
 * channel name means a plain "not connected" without any request. Otherwise the shared store
 * decides whether a kept answer will do or the site is asked, and an error on the way becomes an
 * answer with its reason.
 */
import type { KickAnswer } from '#shared/contract/platformNumbers.ts';
import { plainError } from '#shared/plainError/index.ts';
import type { KickSite } from '../../../connectors/kick/index.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { KEPT_MS, type Kept } from './kept.ts';

interface Deps {
  kept: Kept;
  site: Pick<KickSite, 'fetchChannel'>;
  /** The channel as it stands in addresses; empty when none is set up. */
  slug: () => string;
}

export const createKickNumbers =
  ({ kept, site, slug }: Deps) =>
  async (force: boolean): Promise<KickAnswer> => {
    const name = slug();
    if (!name) return { ok: true, connected: false, platform: 'kick' };
    try {
      // The `await` is needed: without it a rejected promise would leave the function past the
      // catch below. The name is part of the key, so after a change of channel the old numbers
      // aren't shown.
      return await kept.get(`kick:${name}`, force, async () => {
        const { stream, ...channel } = await site.fetchChannel(name);
        const { name: shown, bio, picture, verified, followers } = channel;
        return {
          numbers: {
            ok: true,
            connected: true,
            platform: 'kick',
            channel: { slug: name, name: shown || name, bio, profileImage: picture, verified },
            followerCount: followers,
            live: stream
              ? {
                  live: true,
                  title: stream.title,
                  startedAt: stream.startedAt,
                  viewerCount: stream.viewers,
                  categories: stream.categories,
                  thumbnailUrl: stream.thumbnail,
                  isMature: stream.mature,
                }
              : { live: false },
            fetchedAt: Date.now(),
          } as const,
          keepMs: KEPT_MS,
        };
      });
    } catch (error) {
      // A failed request stores nothing, so numbers kept earlier stay until they expire.
      const why = plainError(error, { platform: 'Kick' }) ?? messageOf(error);
      return { ok: false, connected: true, platform: 'kick', error: why };
    }
  };
