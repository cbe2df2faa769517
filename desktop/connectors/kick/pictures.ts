import type { KickSite } from './site.ts';

/** A raid brings hundreds of new chatters at once, and Kick turns away who asks too much. */
const AT_ONCE = 8;

/** Chat lines lack the picture of their sender. It is looked up for the lines that follow. */
export function createPictures({ fetchChannel }: Pick<KickSite, 'fetchChannel'>) {
  const known = new Map<string, string>();
  const asked = new Set<string>();

  async function look(slug: string) {
    asked.add(slug);
    try {
      const { picture } = await fetchChannel(slug);
      if (picture) known.set(slug, picture);
    } catch {
      // Their next line looks again.
    } finally {
      asked.delete(slug);
    }
  }

  return (slug: string): string | null => {
    const picture = known.get(slug);
    if (picture) return picture;
    if (slug && !asked.has(slug) && asked.size < AT_ONCE) void look(slug);
    return null;
  };
}
export type Pictures = ReturnType<typeof createPictures>;
