import type { ShownMessage } from '#shared/contract/hub.ts';
import { searchLetters, searchName } from '#shared/searchLetters.ts';
import { isReal } from '../../../hub/index.ts';
import { entryOf, keepNewest } from '../../../lib/maps.ts';
import { canBeLogin, loginKey } from '../../../platforms/botRules/index.ts';
import { platformOf, viewerNamed, viewerOf } from '../../../platforms/index.ts';
import { note as noteChange } from './unsent.ts';
import type { SavedViewer, SavedViewers } from './viewers.ts';

const SEEN_MAX = 20_000;

type Figures = Pick<SavedViewer, 'points' | 'watch'>;

const sum = (one: number | undefined, other: number | undefined) =>
  one === undefined && other === undefined ? undefined : (one ?? 0) + (other ?? 0);
/** Without figures that nobody has. */
const withFigures = ({ points, watch, ...viewer }: SavedViewer): SavedViewer => ({
  ...viewer,
  ...(points !== undefined && { points }),
  ...(watch !== undefined && { watch }),
});

interface Deps {
  saved: SavedViewers;
  changed: () => void;
  /** Somebody of whom only the name was known has written. */
  onKnown: (from: string, viewer: string) => void;
}

/** Every viewer's own figures, and who is meant by a name. */
export function createBook({ saved: { viewers, changes }, changed, onKnown }: Deps) {
  /** Whom the account means by a name. */
  const told = new Map<string, string>();
  /** Names of a platform, as `viewerNamed` writes them, to those who carry them: in the file, and in this run's chat. */
  const listed = new Map<string, string>();
  const seen = new Map<string, string>();
  /** The other way round. */
  const names = new Map<string, string>();

  function enter(viewer: string, { name, isLocal }: SavedViewer) {
    listed.set(viewerNamed(platformOf(viewer), name), viewer);
    if (!isLocal) entryOf(told, name, () => viewer);
  }
  for (const [viewer, record] of viewers) enter(viewer, record);

  /** For the account, if it knows this viewer. */
  function note(viewer: string, name: string, { points = 0, watch = 0 }: Figures) {
    if (told.get(name) === viewer) noteChange(changes, name, { points, watch });
  }

  function put(viewer: string, { isLocal: _, ...given }: SavedViewer) {
    const record: SavedViewer = told.has(given.name) ? { ...given, isLocal: true } : given;
    viewers.set(viewer, record);
    enter(viewer, record);
    note(viewer, record.name, { points: record.points });
    return record;
  }
  function take(viewer: string) {
    const record = viewers.get(viewer);
    if (!record) return undefined;
    const { name, points = 0 } = record;
    // Their watch time stays there under the old name: the account knows none that goes back.
    note(viewer, name, { points: -points });
    for (const [index, key] of [
      [told, name],
      [listed, viewerNamed(platformOf(viewer), name)],
    ] as const) {
      if (index.get(key) === viewer) index.delete(key);
    }
    viewers.delete(viewer);
    return record;
  }

  /** Who is known by a name alone may have an id by now. */
  const current = (viewer: string) => seen.get(viewer) ?? listed.get(viewer) ?? viewer;
  const nameOf = (viewer: string) =>
    viewers.get(viewer)?.name ?? names.get(viewer) ?? viewer.replace(/^[^:]*:@?/, '');
  const recordOf = (viewer: string) => viewers.get(viewer) ?? put(viewer, { name: nameOf(viewer) });

  return {
    nameOf,
    /** Whose names hold a text: of everybody in the file, and in this run's chat. */
    search(text: string) {
      const wanted = searchName(text);
      const isFound = (name: string) => searchLetters(name).includes(wanted);
      const found = new Map<string, string>();
      for (const [viewer, name] of names) if (isFound(name)) found.set(viewer, name);
      for (const [viewer, { name }] of viewers) if (isFound(name)) found.set(viewer, name);
      return found;
    },
    recordOf,
    /** Without a word to the account when the change came from there. */
    change(viewer: string, { points, watch }: Figures, isTold = true) {
      const before = recordOf(viewer);
      const after = withFigures({
        ...before,
        points: points === undefined ? before.points : Math.max(0, (before.points ?? 0) + points),
        watch: watch === undefined ? before.watch : Math.max(0, (before.watch ?? 0) + watch),
      });
      viewers.set(viewer, after);
      const difference = (name: 'points' | 'watch') => (after[name] ?? 0) - (before[name] ?? 0);
      if (isTold) note(viewer, after.name, { points: difference('points'), watch: difference('watch') });
    },
    /** Whom the account means by a name; undefined for nobody yet. */
    toldAs: (name: string) => told.get(name),
    told: (): ReadonlyMap<string, string> => told,

    current,
    /** The viewer whom a name means on a platform. One who never wrote gets what they are given when they do. */
    called: (platform: string, typed: string) => current(viewerNamed(platform, loginKey(typed))),

    /** Everything that is shown: whoever writes is known by id from then on, and by the name of today. */
    meet(message: ShownMessage) {
      const { kind, platform, platformUserId, userName, user } = message;
      const name = loginKey(userName || user);
      if (kind === 'event' || !platformUserId || !name || !isReal(message)) return;
      const viewer = viewerOf(message);
      seen.set(viewerNamed(platform, name), viewer);
      names.set(viewer, name);
      // Twitch shows some by a name in other letters than their login. Others know and type that one alone.
      const shown = loginKey(user);
      if (platform === 'twitch' && shown && !canBeLogin(shown))
        seen.set(viewerNamed(platform, shown), viewer);
      for (const map of [seen, names]) keepNewest(map, SEEN_MAX);

      const byName = viewerNamed(platform, name);
      const known = viewers.get(viewer);
      const isUnclaimed = byName !== viewer && viewers.has(byName);
      if (!isUnclaimed && (!known || known.name === name)) return;
      const [waiting, before] = [isUnclaimed ? take(byName) : undefined, take(viewer)];
      const alsoOn = before?.alsoOn ?? waiting?.alsoOn;
      put(
        viewer,
        withFigures({
          name,
          points: sum(waiting?.points, before?.points),
          watch: sum(waiting?.watch, before?.watch),
          ...(alsoOn && { alsoOn }),
        }),
      );
      if (waiting) onKnown(byName, viewer);
      changed();
    },
  };
}
export type Book = ReturnType<typeof createBook>;
