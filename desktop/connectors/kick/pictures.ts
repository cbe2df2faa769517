import type { KickSite } from './site.ts';

/** A raid brings hundreds of new chatters at once, and Kick turns away who asks too much. */
const AT_ONCE = 8;
/** Whoever asks on is turned away for longer, and couldn't find the chat again after a drop. */
const REST_MS = 60_000;

/** Chat lines lack the picture of their sender. It is looked up for the lines that follow. */
export function createPictures({ fetchChannel }: Pick<KickSite, 'fetchChannel'>) {
  /** Null for who has none. */
  const known = new Map<string, string | null>();
  const asked = new Set<string>();
  let restsUntil = 0;

  async function look(slug: string) {
    asked.add(slug);
    try {
      const { picture } = await fetchChannel(slug);
      known.set(slug, picture);
    } catch (error) {
      if ((error as { status?: number }).status === 404) known.set(slug, null);
      // A later line looks again.
      else restsUntil = performance.now() + REST_MS;
    } finally {
      asked.delete(slug);
    }
  }

  return (slug: string): string | null => {
    const isFree = asked.size < AT_ONCE && performance.now() >= restsUntil;
    if (slug && isFree && !known.has(slug) && !asked.has(slug)) void look(slug);
    return known.get(slug) ?? null;
  };
}
export type Pictures = ReturnType<typeof createPictures>;
