/*
 * Answers when to post, joining computed scores with the words of a language model. bestTime
 * scores the enabled platforms from the post history and the noted audience, hashes the question
 * together with the best scores, and asks the model just when no kept answer fits. recordPost and
 * noteAudience feed the data that later scores rest on. History, audience and answers each live in
 * memory and in a file of their own, written through kept.
 */
import { createHash } from 'node:crypto';
import {
  type BestTimeAnswer,
  SCHEDULER_PLATFORMS,
  type SchedulerPlatform,
  type ScoredSlot,
} from '#shared/contract/videoScheduler.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { isObject, itemsOf, membersOf, own, toNumber } from '#shared/settings/rules.ts';
import type { CreateMessage } from '../../../connectors/languageModel.ts';
import type { Keeper } from '../../../lib/keeper.ts';
import { heatmapOf, isRecord, type PerformanceRecord, withRecord } from './history.ts';
import type { Grid } from './priors.ts';
import { type Content, questionFor, TOOL } from './question.ts';
import { scoreSlots } from './scores.ts';

export { gridOfDays, instagramAudience, youtubeDays } from './audience.ts';

const DAY_MS = 86_400_000;
const FRESH_MS = 7 * DAY_MS;

interface Request extends Content {
  apiKey: string;
  model: string;
  platforms: readonly { platform: string; enabled: boolean }[];
  forceRefresh: boolean;
}
type Audience = Record<string, { fetchedAt: number; grid: Grid }>;
type Answers = Record<string, { result: BestTimeAnswer; generatedAt: number }>;
type Advice = BestTimeAnswer & { cached: boolean; scoredSlots: Record<string, ScoredSlot[]> };

/**
 * Hashes the JSON text, so the order of keys and list entries counts too.
 */
const hashOf = (value: unknown, digits: number) =>
  createHash('sha256').update(JSON.stringify(value)).digest('hex').slice(0, digits);

interface Deps {
  keeper: Keeper;
  createMessage: CreateMessage;
  t: Translate;
}

/** When to post: the app rates every hour of the week by itself, and a language model says what that means. */
export function createAdvice({ keeper, createMessage, t }: Deps) {
  // Reads a file once and then works from memory. The content callback refers to held, which is
  // declared after it, so the keeper must not call it before load has returned.
  function kept<Value>(name: string, holds: 'list' | 'object', read: (saved: unknown) => Value) {
    const file = keeper.file({
      name: `video-scheduler/${name}`,
      area: 'video-scheduler',
      isCache: name.includes('cache'),
      holds,
      content: () => held.value,
    });
    const held: { value: Value } = { value: read(file.load()) };
    return Object.assign(held, {
      // Callers pass a new value instead of changing the old one, since file.changed() is what
      // tells the keeper about it.
      set(value: Value) {
        held.value = value;
        file.changed();
      },
    });
  }
  const recordOf = <Value>(saved: unknown) => membersOf(saved) as Value;
  const history = kept<PerformanceRecord[]>('perf-history.json', 'list', saved =>
    itemsOf(saved).filter(isRecord),
  );
  const audience = kept<Audience>('analytics-cache.json', 'object', recordOf);
  const answers = kept<Answers>('best-time-cache.json', 'object', recordOf);
  /** By what was asked: whoever asks the same meanwhile gets the same answer. */
  const underWay = new Map<string, Promise<Advice>>();

  // Null when nothing was noted or the grid is more than 7 days old; a missing entry counts as
  // fetched at 0 and has no grid anyway.
  function availability(platform: string) {
    const { fetchedAt = 0, grid = null } = audience.value[platform] ?? {};
    return Date.now() - toNumber(fetchedAt) <= FRESH_MS ? grid : null;
  }

  async function ask(key: string, request: Request, scoredSlots: Advice['scoredSlots']): Promise<Advice> {
    const { content } = await createMessage({
      feature: 'videoscheduler',
      byoKey: request.apiKey,
      params: { model: request.model, ...questionFor(request, scoredSlots) },
    });
    const block = content.find(one => one.type === 'tool_use' && one.name === TOOL);
    const result = own(block, 'input');
    // Thrown before answers.set, so a reply without usable input is never kept and the next
    // request asks again.
    if (!isObject(result)) throw new Error(t('Claude did not return recommendations'));
    answers.set({ ...answers.value, [key]: { result, generatedAt: Date.now() } });
    return { ...(result as BestTimeAnswer), cached: false, scoredSlots };
  }

  return {
    async bestTime(request: Request): Promise<Advice> {
      const { contentCategory, contentType, timezone, title, forceRefresh } = request;
      const platforms = request.platforms.map(({ platform, enabled }) => ({ platform, enabled }));
      const enabled = platforms.filter(one => one.enabled);
      if (enabled.length === 0) throw new Error(t('No platforms selected'));
      const scoredSlots = Object.fromEntries(
        enabled.map(({ platform }) => [
          platform,
          scoreSlots({
            platform,
            category: contentCategory,
            contentType,
            availability: availability(platform),
            heatmap: heatmapOf(history.value, platform),
          }),
        ]),
      );
      // The five best scores go into the key without their hours. New posts thus lead to a new
      // question once they move one of these scores.
      const best = Object.entries(scoredSlots).map(([id, slots]) => [
        id,
        slots.slice(0, 5).map(s => s.score),
      ]);
      const topSlots = hashOf(Object.fromEntries(best), 12);
      // Description, tags and model aren't part of the key, so changing them alone still finds the
      // kept answer. Of the title the first 80 characters count.
      const key = hashOf(
        { platforms, contentCategory, contentType, timezone, title: title.slice(0, 80), topSlots },
        16,
      );
      const known = answers.value[key];
      // The advice may be a kept one, but scoredSlots are always those just computed.
      if (known && !forceRefresh) return { ...known.result, cached: true, scoredSlots };
      // A forced refresh passes over the kept answer, yet still joins a question already under
      // way. The entry is removed after success and failure alike, so a failed question can be
      // asked again.
      const asking = underWay.get(key) ?? ask(key, request, scoredSlots).finally(() => underWay.delete(key));
      underWay.set(key, asking);
      return asking;
    },

    recordPost(platform: SchedulerPlatform, postedAt: Date, velocityScore: number) {
      history.set(withRecord(history.value, platform, postedAt, velocityScore));
    },
    noteAudience(platform: SchedulerPlatform, grid: Grid) {
      audience.set({ ...audience.value, [platform]: { fetchedAt: Date.now(), grid } });
    },
    status() {
      const platforms = Object.entries(audience.value).map(([id, { fetchedAt }]) => {
        const age = Date.now() - fetchedAt;
        // The age is rounded but stale isn't: 7.4 days show as 7 and are stale already.
        return [id, { fetchedAt, ageDays: Math.round(age / DAY_MS), stale: age > FRESH_MS }] as const;
      });
      const counts = SCHEDULER_PLATFORMS.map(
        id => [id, history.value.filter(({ platform }) => platform === id).length] as const,
      );
      return {
        platforms: Object.fromEntries(platforms),
        perfHistoryCounts: Object.fromEntries(counts) as Record<SchedulerPlatform, number>,
      };
    },
  };
}
export type Advisor = ReturnType<typeof createAdvice>;
