import { type BetPool, moveStakes } from './bet.ts';
import type { Book } from './book.ts';
import type { createLinks } from './links.ts';
import type { SavedViewers } from './viewers.ts';

interface Deps {
  saved: SavedViewers & { bet: BetPool | null };
  book: Book;
  links: ReturnType<typeof createLinks>;
  changed: () => void;
}

const platformOf = (viewer: string) => viewer.slice(0, viewer.indexOf(':'));

/** Who is whom, as the streamer says. */
export function createPeople({ saved, book, links, changed }: Deps) {
  const { viewers } = saved;

  /** What this viewer has may be one's on that platform no more. */
  function settle(viewer: string, platform: string) {
    const { alsoOn = [], ...record } = book.recordOf(viewer);
    const left = alsoOn.filter(id => id !== platform);
    viewers.set(viewer, left.length > 0 ? { ...record, alsoOn: left } : record);
  }

  return {
    /** Two viewers are one person, who has what both earned. */
    link(viewer: string, other: string) {
      settle(viewer, platformOf(other));
      settle(other, platformOf(viewer));
      links.link(viewer, other);
      moveStakes(saved.bet, links.personOf);
      changed();
    },
    /** This viewer is nobody else: each has their own again. */
    unlink(viewer: string) {
      links.unlink(viewer);
      changed();
    },
    /** Whoever has this name there is somebody else. */
    keepApart(viewer: string, platform: string) {
      settle(viewer, platform);
      changed();
    },
    /** Viewers whose points may be partly those of others with their name, the highest first. */
    namesakes: (count: number) =>
      [...viewers]
        .filter(([, { alsoOn }]) => alsoOn)
        .sort(([, a], [, b]) => (b.points ?? 0) - (a.points ?? 0))
        .slice(0, count)
        .map(([viewer, { name, points = 0, alsoOn = [] }]) => ({
          viewer,
          login: name,
          amount: points,
          others: alsoOn.map(platform => book.called(platform, name)),
        })),
  };
}
