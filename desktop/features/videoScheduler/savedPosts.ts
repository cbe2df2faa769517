/*
 * Stands between the scheduler's page and its database. loadData gathers all that the page shows,
 * with the PC's own settings filling gaps, and keys and tokens pass through `masked` on the way
 * out. createPosts saves: what a page sent goes through sanitizePost, then timesOf lays the times
 * over it, and the stored row comes back through rowToPost. The earlier row must be read before a
 * change is written, since planned times are kept from it.
 */
import {
  SCHEDULER_PLATFORMS,
  type ScheduledPost,
  type SchedulerConnection,
  type SchedulerData,
  type SchedulerPlatform,
} from '#shared/contract/videoScheduler.ts';
import { cut, isList, toText } from '#shared/settings/rules.ts';
import { zoneOk } from '#shared/zonedTime.ts';
import type { Row, Supabase } from '../../connectors/supabase.ts';
import { masked, type SchedulerAccount } from './account.ts';
import { rowToPost, sanitizePost, timesOf } from './posts.ts';

const tagsOf = (row: Row | undefined) => (isList(row?.tags) ? row.tags.map(toText) : []);

/**
 * Only a literal true counts as connected.
 */
const connectionOf = ({ connected, username, access_token, refresh_token }: Row): SchedulerConnection => ({
  connected: connected === true,
  username: toText(username),
  accessToken: masked(access_token),
  refreshToken: masked(refresh_token),
});

/**
 * Should two rows name the same platform, the later one wins.
 */
const keyed = <Value>(rows: readonly Row[], read: (row: Row) => Value) =>
  Object.fromEntries(rows.map(row => [toText(row.platform), read(row)])) as Partial<
    Record<SchedulerPlatform, Value>
  >;

/**
 * The zone in the database goes first; the PC's own serves when that one is missing or unusable.
 */
const zoneIn = ({ timezone }: Row, account: SchedulerAccount) =>
  zoneOk(timezone) ? timezone : account.zone();

/** In the history. Hundreds of pictures would hold up the page, and nobody edits what is published. */
const PICTURED = 50;
/**
 * Each platform can carry a picture of its own, so those go as well. The post that was handed in
 * stays unchanged.
 */
const withoutPictures = (post: ScheduledPost): ScheduledPost => ({
  ...post,
  thumbnail: null,
  platforms: Object.fromEntries(
    Object.entries(post.platforms).map(([id, options]) => [id, { ...options, thumbnail: null }]),
  ),
});

/** Without a database there is nothing but the settings on this PC. */
export const emptyData = (account: SchedulerAccount): SchedulerData => ({
  queue: [],
  drafts: [],
  history: [],
  savedTags: Object.fromEntries(SCHEDULER_PLATFORMS.map(id => [id, []])),
  connections: {},
  settings: {
    ...(account.settings() as SchedulerData['settings']),
    claudeApiKey: masked(account.settings().claudeApiKey),
  },
});

export async function loadData(
  database: Supabase,
  account: SchedulerAccount,
  /** The app's own sign-in. */
  youtube: SchedulerConnection,
): Promise<SchedulerData> {
  // The four reads run side by side. If one fails, the whole load fails, and no half-filled page
  // results.
  const [posts, connections, tags, row] = await Promise.all([
    database.posts(),
    database.connections(),
    database.tags(),
    database.settings(),
  ]);
  // Filters the raw rows first, so only those that are wanted get converted. The order is the
  // database's, and it decides which 50 of the history keep their pictures; failed posts keep
  // theirs at any place.
  const having = (...statuses: string[]) =>
    posts.filter(({ status }) => statuses.includes(toText(status))).map(rowToPost);
  const here = account.settings();
  return {
    queue: having('scheduled'),
    drafts: having('draft'),
    history: having('published', 'failed').map((post, place) =>
      place < PICTURED || post.status === 'failed' ? post : withoutPictures(post),
    ),
    savedTags: keyed(tags, tagsOf),
    connections: { ...keyed(connections, connectionOf), youtube },
    settings: {
      timezone: zoneIn(row, account),
      contentCategory: toText(row.content_category) || here.contentCategory || 'gaming',
      defaultAutoSchedule: (row.default_auto_schedule ?? here.defaultAutoSchedule ?? true) !== false,
      claudeApiKey: masked(row.claude_api_key || here.claudeApiKey),
    },
  };
}

/**
 * A platform without a row has an empty list.
 */
export const findTags = async (database: Supabase, platform: string) =>
  tagsOf((await database.tags()).find(row => row.platform === platform));

/** New, changed and moved posts get their times alike. */
export function createPosts(database: Supabase, account: SchedulerAccount) {
  /** The one that the settings show, which may have been chosen on another PC. */
  const findZone = async () => zoneIn(await database.settings(), account);
  const shown = (row: Row | null): ScheduledPost | null => row && rowToPost(row);
  return {
    async add(post: Record<string, unknown>, target: unknown) {
      // The target decides the status, whatever the post itself says; it must come after the
      // spread for that.
      const row = { ...sanitizePost(post), status: target === 'queue' ? 'scheduled' : 'draft' };
      // timesOf runs before the database is asked to store anything, so a post without a usable
      // time throws and isn't added.
      return shown(await database.addPost({ ...row, ...timesOf(row, null, await findZone()) }));
    },
    async change(id: string, post: Record<string, unknown>) {
      const row = sanitizePost(post);
      // The earlier row lets timesOf keep the dates of unchanged hours.
      const [before, zone] = await Promise.all([database.post(id), findZone()]);
      return shown(await database.changePost(id, { ...row, ...timesOf(row, before, zone) }));
    },
    // The address takes the place of the path on this PC, so a row doesn't hold both.
    putVideo: (id: string, url: string) =>
      database.changePost(id, { video_url: cut(url, 2000), video_path: null }),
    async move(id: string, target: 'queue' | 'draft' | 'history') {
      // Only the status changes. The planned times stay in the row and can be used again when the
      // post returns to the queue.
      if (target === 'draft') return shown(await database.changePost(id, { status: 'draft' }));
      if (target === 'history') {
        const published_at = new Date().toISOString();
        return shown(await database.changePost(id, { status: 'published', published_at }));
      }
      const [before, zone] = await Promise.all([database.post(id), findZone()]);
      if (!before) return null;
      // The status is set first because timesOf gives no times for a draft's chosen hours. The
      // same row serves as before and after, so hours still ahead keep their dates and passed ones
      // move on.
      const times = timesOf({ ...before, status: 'scheduled' }, before, zone);
      return shown(await database.changePost(id, { status: 'scheduled', ...times }));
    },
  };
}
