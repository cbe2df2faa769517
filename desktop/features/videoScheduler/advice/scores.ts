/*
 * Rates the 168 hours of a week for one kind of post. scoreSlots blends three sources for each
 * hour: the general prior of platform and category, the channel's own past results, and the
 * followers' presence where it is known. The fewer posts the channel has at an hour, the more the
 * prior stands in for them. Nothing is kept between calls.
 */
import type { ScoredSlot } from '#shared/contract/videoScheduler.ts';
import { clamp } from '#shared/settings/rules.ts';
import { type Heatmap, slotKey } from './history.ts';
import { type Grid, priorsOf, USUAL } from './priors.ts';

interface Situation {
  platform: string;
  category: string;
  /** "short" and "reel" do better at some hours. */
  contentType: string;
  /** When the streamer's followers are there, from 0 to 100; null where nobody knows. */
  availability: Grid | null;
  heatmap: Heatmap;
}

const isShort = (contentType: string) => contentType === 'short' || contentType === 'reel';

function typeFactor(contentType: string, hour: number) {
  if (!isShort(contentType)) return 1;
  if (hour >= 19 && hour <= 22) return 1.08;
  return hour >= 11 && hour <= 13 ? 1.04 : 1;
}

function quality(totalPosts: number, isKnown: boolean): ScoredSlot['dataQuality'] {
  // Known followers without enough posts stay in the middle: 3 posts with availability give
  // 'medium', 3 posts without it 'low'.
  if (isKnown && totalPosts >= 10) return 'high';
  return totalPosts >= 5 || isKnown ? 'medium' : 'low';
}

/** Every hour of the week, the best first. Of equal ones the earlier. */
export function scoreSlots({
  platform,
  category,
  contentType,
  availability,
  heatmap,
}: Situation): ScoredSlot[] {
  const priors = priorsOf(platform, category);
  const { slots, totalPosts } = heatmap;
  // Rises quickly at first, then levels off: 20 posts give 0.63, 60 give 0.95.
  const channelConfidence = 1 - Math.exp(-totalPosts / 20);

  const scored = Array.from({ length: 7 * 24 }, (_, index): ScoredSlot => {
    const [dayOfWeek, hour] = [Math.floor(index / 24), index % 24];
    const prior = priors?.[dayOfWeek]?.[hour] ?? USUAL;
    const own = slots.get(slotKey(dayOfWeek, hour));
    // An hour with 3 posts of its own counts 63% by them and 37% by the prior; one without any has
    // confidence 0.
    const confidence = 1 - Math.exp(-(own?.n ?? 0) / 3);
    // An average of 0.5 lands on 50 and 1.2 on 85; from 1.5 upwards it stays at 100.
    const past = own ? clamp((own.avg - 0.5) * 50 + 50, 0, 100) : null;
    const blended = past === null ? prior : confidence * past + (1 - confidence) * prior;
    const there = availability?.[dayOfWeek]?.[hour] ?? null;

    // A small channel is lost among the large ones at the best hours.
    const common = prior * (totalPosts < 20 && prior > 75 ? 0.93 : 1);
    // The weights of either sum below add up to 1. A prior of 80 with no own posts, no
    // availability, fewer than 20 posts in all and a factor of 1 gives 57.6 + 17.1 + 4, so 79.
    const typical = prior * 0.05 * typeFactor(contentType, hour);
    const score =
      there === null
        ? blended * 0.72 + common * 0.23 + typical
        : blended * 0.6 + there * 0.25 + common * 0.1 + typical;
    // The parts can approach 100, hence the cap of 95 below. With 20 posts, known followers and
    // own results here it is 47.4 + 15 + 5 + 5, shown as 72.
    const certainty = channelConfidence * 75 + (there === null ? 0 : 15) + (past === null ? 0 : 5) + 5;
    return {
      dayOfWeek,
      hour,
      score: Math.round(score),
      confidence: Math.round(Math.min(95, certainty)),
      dataQuality: quality(totalPosts, there !== null),
      layers: {
        historical: {
          score: past === null ? null : Math.round(blended),
          posts: totalPosts,
          slotN: Math.round((own?.n ?? 0) * 10) / 10,
        },
        availability: {
          score: there === null ? null : Math.round(there),
          source: there === null ? null : 'instagram_api',
        },
        prior: Math.round(prior),
      },
    };
  });
  // The sort is stable and compares rounded scores, so hours that tie stay in the order of the
  // week.
  return scored.sort((a, b) => b.score - a.score);
}
