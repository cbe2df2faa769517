import type { LinkedViewer } from '#shared/contract/bot.ts';
import { platformOf } from '../../../platforms/index.ts';
import type { Book } from './book.ts';
import type { createLinks } from './links.ts';
import type { SavedViewers } from './viewers.ts';

interface Deps {
  saved: SavedViewers;
  book: Book;
  links: ReturnType<typeof createLinks>;
  changed: () => void;
}

/** Who is whom, as the streamer says. */
export function createPeople({ saved, book, links, changed }: Deps) {
  const { viewers } = saved;
  const named = (viewer: string): LinkedViewer => ({ viewer, login: book.nameOf(viewer) });

  /** The streamer has said whether this viewer is the one of their name there. */
  function settle(viewer: string, platform: string) {
    const { alsoOn = [], ...record } = book.recordOf(viewer);
    const left = alsoOn.filter(id => id !== platform);
    viewers.set(viewer, left.length > 0 ? { ...record, alsoOn: left } : record);
  }

  return {
    /** Two viewers are one person, or aren't. One person has what all of them earned; apart, each has their own again. */
    setSame(one: string, another: string, isSame: boolean) {
      const [viewer, other] = [book.current(one), book.current(another)];
      settle(viewer, platformOf(other));
      settle(other, platformOf(viewer));
      if (isSame) links.link(viewer, other);
      else if (links.personOf(viewer) === links.personOf(other)) links.unlink(viewer);
      changed();
    },
    /** All who are one person, with the one who stands for them first. */
    viewersOf: (person: string) => links.viewersOf(person).map(named),
    /** Viewers who may have what others of their name earned, the richest first. */
    namesakes: (count: number) =>
      [...viewers]
        .filter(([, { alsoOn }]) => alsoOn)
        .sort(([, a], [, b]) => (b.points ?? 0) - (a.points ?? 0))
        .slice(0, count)
        .map(([viewer, { name, points = 0, alsoOn = [] }]) => ({
          viewer,
          login: name,
          amount: points,
          others: alsoOn.map(platform => named(book.called(platform, name))),
        })),
    /** Whose names hold a text: first those that begin with it, and whoever has watched longer. */
    search: (text: string, count: number): LinkedViewer[] =>
      [...book.search(text)]
        .map(([viewer, login]) => ({ viewer, login, watch: viewers.get(viewer)?.watch ?? 0 }))
        .sort(
          (a, b) => Number(b.login.startsWith(text)) - Number(a.login.startsWith(text)) || b.watch - a.watch,
        )
        .slice(0, count)
        .map(({ viewer, login }) => ({ viewer, login })),
  };
}
