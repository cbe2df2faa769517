import { isText, membersOf } from '#shared/settings/rules.ts';

export interface SavedLinks {
  /** From each linked viewer to the one who stands for the person; that one is in no list itself. */
  links: Map<string, string>;
}

export const readLinks = (saved: unknown) => {
  const links = Object.entries(membersOf(saved)).filter((link): link is [string, string] => isText(link[1]));
  const linked = new Set(links.map(([viewer]) => viewer));
  return new Map(links.filter(([, person]) => !linked.has(person)));
};

/** One person on several platforms, as the streamer linked them. */
export function createLinks({ links }: SavedLinks) {
  const personOf = (viewer: string) => links.get(viewer) ?? viewer;
  const viewersOf = (viewer: string) => {
    const viewers = [personOf(viewer)];
    for (const [linked, person] of links) if (person === viewers[0]) viewers.push(linked);
    return viewers;
  };

  /** Whoever was linked to the first one goes with them. */
  function link(viewer: string, other: string) {
    const person = personOf(other);
    for (const one of viewersOf(viewer)) if (one !== person) links.set(one, person);
  }
  /** The others stay one person. */
  function unlink(viewer: string) {
    const [next, ...rest] = viewersOf(viewer).filter(one => one !== viewer);
    links.delete(viewer);
    if (next) links.delete(next);
    for (const one of rest) links.set(one, next!);
  }

  return {
    link,
    unlink,
    /** The viewer who stands for this one's person: themselves where nothing is linked. */
    personOf,
    /** All viewers who are this one's person, that one first. */
    viewersOf,
    /** A viewer is known by another id from now on. */
    rename(from: string, to: string) {
      const other = viewersOf(from).find(one => one !== from);
      const stoodForThem = personOf(from) === from;
      unlink(from);
      if (!other) return;
      if (stoodForThem) link(other, to);
      else link(to, other);
    },
  };
}
