/*
 * Serves the ranking of TikTok gifters and a way to reset the supporters behind it, bounding the
 * query values before they reach the ranking.
 */
import { clamp, toNumber } from '#shared/settings/rules.ts';
import type { Hub } from '../../hub/index.ts';
import type { Route } from '../router.ts';

interface Deps {
  supporters: Pick<Hub['audience']['supporters'], 'reset' | 'topTiktokGifters'>;
}

const number = (value: string | undefined) => toNumber(value ?? '') || 0;

export function mountTiktokRoutes(route: Route, { supporters }: Deps) {
  route('POST /api/tiktok/stats/reset', () => {
    supporters.reset();
    return { ok: true };
  });

  route('GET /api/tiktok/topgifters', ({ query }) => {
    // A missing or zero n becomes 3, but -2 is truthy and is clamped to 1; 50 ends as 20.
    const most = clamp(number(query.n) || 3, 1, 20);
    const gifters = supporters.topTiktokGifters(most, Math.max(0, number(query.min)));
    return {
      topGifters: gifters.map(({ user, value, count, avatarUrl, lastAt }) => ({
        user,
        value,
        count,
        avatarUrl,
        lastAt,
      })),
    };
  });
}
