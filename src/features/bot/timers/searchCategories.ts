import type { TagResult } from '../../../components/controls/index.ts';
import { apiRequest } from '../../../services/api.ts';

/** The size at which a suggestion shows it. */
const smallArt = (address = '') =>
  address.replace('{width}', '26').replace('{height}', '36').replace('52x72', '26x36');

/** Twitch's categories whose names match. */
export async function searchTwitchCategories(q: string): Promise<TagResult[]> {
  const { categories } = await apiRequest('GET /api/stream-info/categories', {
    query: { q, platform: 'twitch' },
  });
  return categories.map(({ id, name, box_art_url }) => ({ id, name, art: smallArt(box_art_url) }));
}
