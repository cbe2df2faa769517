/*
 * Searches Kick's categories for what a user typed and ranks the hits. Each term goes to the newer
 * search first and to the older one if that finds nothing. If the hits are too few or none fits
 * well, other spellings add theirs before everything is scored.
 */
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import { categoryMatch } from '../../platforms/index.ts';
import type { AskKick } from './request.ts';

const MOST = 10;
/** With fewer hits than this, other spellings are tried. */
const FEW = 3;

const readCategory = (entry: unknown) => ({
  id: toText(own(entry, 'id')),
  name: toText(own(entry, 'name')),
  thumbnail: toText(own(entry, 'thumbnail')) || null,
});
export type KickCategory = ReturnType<typeof readCategory>;

export function createCategorySearch(ask: AskKick) {
  async function find(token: string, path: string, query: Record<string, string>) {
    // A failed request counts as no hits, so the other search or spelling still gets its turn.
    const answer = await ask(token, path, { query }).catch(() => null);
    const found = answer?.ok ? itemsOf(own(answer.body, 'data')) : [];
    return found.map(readCategory).filter(({ id, name }) => id && name);
  }

  /** The older search also finds parts of words, and takes shorter ones. */
  async function findTerm(token: string, term: string) {
    // "lo" has two letters and goes straight to the older search.
    const found = term.length < 3 ? [] : await find(token, '/v2/categories', { name: term, limit: '10' });
    return found.length > 0 ? found : find(token, '/v1/categories', { q: term });
  }

  return {
    /** Best first. Never fails. */
    async searchCategories(token: string, query: string): Promise<KickCategory[]> {
      const asked = query.trim();
      if (asked.length < 2) return [];
      const found = await findTerm(token, asked);
      // Checked again before each spelling, as `found` grows: three hits without a confident match
      // still lead to another request.
      const enough = () => found.length >= FEW && categoryMatch.best(asked, found).confident;
      for (const spelling of categoryMatch.variants(asked)) {
        if (enough()) break;
        const more = await findTerm(token, spelling);
        found.push(...more.filter(one => !found.some(({ id }) => id === one.id)));
      }
      // Scored against the typed text, not the spelling that found it. Cutting to ten comes after
      // sorting, so late but better hits aren't lost.
      return found
        .map(category => ({ category, score: categoryMatch.score(asked, category.name) }))
        .sort((a, b) => b.score - a.score)
        .slice(0, MOST)
        .map(({ category }) => category);
    },
  };
}
