/*
 * Answers when a post should go out and collects the figures behind that advice. Audience data
 * from Instagram and YouTube and the results of earlier posts are handed to the advisor, which
 * also answers the best-time question with a Claude key. Handlers run inside the shared answer
 * wrapper, so a thrown BadRequest becomes a 400 and a missing database a 503.
 */
import { SECRET_MASK } from '#shared/secretMask.ts';
import { cut, isList, isObject, isText, own, toText } from '#shared/settings/rules.ts';
import type { ServiceAddresses } from '../../../connectors/serviceAddresses.ts';
import {
  type Advisor,
  gridOfDays,
  instagramAudience,
  type SchedulerAccount,
  youtubeDays,
} from '../../../features/videoScheduler/index.ts';
import type { Route } from '../../router.ts';
import type { Ground } from '../../wiring/ground.ts';
import { BadRequest, createAnswering, isSchedulerPlatform } from './answering.ts';

const MODEL = 'claude-sonnet-4-6';

interface Deps extends Pick<Ground, 'store' | 't'> {
  account: SchedulerAccount;
  advisor: Advisor;
  services: Pick<ServiceAddresses, 'instagramGraph' | 'youtubeAnalytics'>;
  /** Renewed when it has run out; null while YouTube isn't signed in. */
  youtubeToken(): Promise<string | null>;
}

/** When to post. */
export function mountAdviceRoutes(route: Route, deps: Deps) {
  const { store, account, advisor, services, youtubeToken, t } = deps;
  const answer = createAnswering({ t });
  /** The settings show it as saved, also where it was typed in on another PC. */
  const keyOfAll = async () => {
    // The row in the database is a fallback, so a failed read becomes null and the search for a
    // key goes on. Asking hasDatabase first keeps database() from being called when none is set
    // up.
    const row =
      account.hasDatabase() &&
      (await account
        .database()
        .settings()
        .catch(() => null));
    return toText(own(row, 'claude_api_key'));
  };
  // The page holds the mask in place of a saved key. Sent back, it counts as no key, so the next
  // source is tried and the mask never reaches Claude.
  const keyIn = (value: unknown) => (isText(value) && value !== SECRET_MASK ? value : '');

  route('POST /api/video-scheduler/best-time', ({ body }) =>
    answer(async () => {
      // The first key found wins: the one in the request, this PC's scheduler settings, the shared
      // database, then the app's analytics settings. The database is read only when the first two
      // are empty, which spares a request in the usual case.
      const apiKey =
        keyIn(body.apiKey) ||
        account.settings().claudeApiKey ||
        (await keyOfAll()) ||
        store.settings.analytics.claudeApiKey;
      if (!apiKey) {
        throw new BadRequest(t('Claude API key required. Add it in Video Scheduler → Settings.'));
      }
      // Entries that aren't objects are dropped, as the fields are read from each one below.
      const platforms = isList(body.platforms) ? body.platforms.filter(isObject) : [];
      const result = await advisor.bestTime({
        apiKey,
        model: toText(body.model) || MODEL,
        title: cut(toText(body.title), 200),
        description: cut(toText(body.description), 500),
        tags: isList(body.tags) ? body.tags.slice(0, 30).map(toText) : [],
        platforms: platforms.map(one => ({
          platform: toText(own(one, 'platform')),
          enabled: own(one, 'enabled') === true,
        })),
        contentCategory: toText(body.contentCategory) || 'gaming',
        contentType: toText(body.contentType) || 'video',
        timezone: toText(body.timezone) || account.zone(),
        forceRefresh: Boolean(body.forceRefresh),
      });
      return { result };
    }),
  );
  route('GET /api/video-scheduler/analytics/status', () => answer(() => ({ status: advisor.status() })));

  route('POST /api/video-scheduler/analytics/instagram', ({ body }) =>
    answer(async () => {
      // Throws without a database, which answers 503 before the checks for a token and a user id.
      const rows = await account.database().connections();
      const token = toText(rows.find(({ platform }) => platform === 'instagram')?.access_token);
      if (!token) throw new BadRequest(t("Instagram isn't connected. Connect it in Platforms first."));
      const userId = toText(body.igUserId);
      if (!userId) throw new BadRequest('igUserId required');
      const grid = await instagramAudience(services, token, userId);
      // Noted after the fetch has succeeded, so a refusal by Instagram leaves the advisor's
      // earlier figures alone.
      advisor.noteAudience('instagram', grid);
      return { grid };
    }),
  );
  route('POST /api/video-scheduler/analytics/youtube', ({ body }) =>
    answer(async () => {
      const token = await youtubeToken();
      if (!token) throw new BadRequest(t('YouTube not connected. Connect YouTube in Platforms.'));
      const days = { startDate: toText(body.startDate), endDate: toText(body.endDate) };
      const dayScores = await youtubeDays(services, token, days);
      // The advisor gets the scores as a grid, while the page gets them by day.
      advisor.noteAudience('youtube', gridOfDays(dayScores));
      return { dayScores };
    }),
  );
  route('POST /api/video-scheduler/performance/record', ({ body }) =>
    answer(() => {
      // An unreadable date doesn't throw here but gives an invalid Date, whose time is NaN. That
      // is why it is tested further down, before anything is recorded.
      const postedAt = new Date(toText(body.postedAt));
      const velocity = Number.parseFloat(toText(body.velocityScore));
      if (!isSchedulerPlatform(body.platform)) throw new BadRequest('invalid platform');
      if (Number.isNaN(postedAt.getTime())) throw new BadRequest('invalid postedAt');
      if (Number.isNaN(velocity)) throw new BadRequest('velocityScore must be a number');
      advisor.recordPost(body.platform, postedAt, velocity);
      return {};
    }),
  );
}
