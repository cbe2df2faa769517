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
export function createLinks({ links }: SavedLinks, changed: () => void) {
  const personOf = (viewer: string) => links.get(viewer) ?? viewer;
  const viewersOf = (viewer: string) => {
    const person = personOf(viewer);
    return [person, ...[...links].filter(([, other]) => other === person).map(([linked]) => linked)];
  };

  return {
    /** The viewer who stands for this one's person: themselves where nothing is linked. */
    personOf,
    /** All viewers who are this one's person, that one first. */
    viewersOf,
    /** Whoever was linked to the first one goes with them. */
    link(viewer: string, other: string) {
      const person = personOf(other);
      for (const one of viewersOf(viewer)) if (one !== person) links.set(one, person);
      changed();
    },
    /** The others stay one person. */
    unlink(viewer: string) {
      const [next, ...rest] = viewersOf(viewer).filter(one => one !== viewer);
      links.delete(viewer);
      if (next) links.delete(next);
      for (const one of rest) links.set(one, next!);
      changed();
    },
  };
}
