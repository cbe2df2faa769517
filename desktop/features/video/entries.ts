/*
 * Keeps the saved list of videos and the ways to search, extend, change and order it. It holds no
 * copy: reads go to the store, and each change hands the store a whole new list and then calls
 * onChange. Adding doesn't check the limit itself, so a caller has to ask checkRoom first.
 */
import { randomBytes } from 'node:crypto';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { isList } from '#shared/settings/rules.ts';
import type { RelayVideo } from '#shared/settings/signIns.ts';
import type { Store } from '../../store/index.ts';

export const MOST_VIDEOS = 50;
export const GONE = msg("That video isn't in your list any more.");

type Named = Pick<RelayVideo, 'name' | 'source' | 'audio'> & { imported?: boolean };

interface Deps {
  store: Pick<Store, 'relay' | 'setRelayVideos'>;
  t: Translate;
  onChange(): void;
}

/** The library as it is saved. */
export function createEntries({ store, t, onChange }: Deps) {
  const all = () => store.relay.videos;
  const find = (id: string) => all().find(video => video.id === id);

  function save(list: readonly RelayVideo[]) {
    // The store comes first, so that whoever reacts to onChange reads the new list.
    store.setRelayVideos(list);
    onChange();
  }
  // Doubles and unknown ids drop out without an error: with a and b saved, asking for b, b, x
  // gives just b.
  const known = (ids: readonly string[]) => [...new Set(ids)].flatMap(id => find(id) ?? []);

  return {
    all,
    find,
    /** In the order asked for; the whole library when nothing is. */
    pick: (ids: unknown) => (isList(ids) && ids.length > 0 ? known(ids.map(String)) : [...all()]),
    known,

    checkRoom(count = 1) {
      // With 48 saved, two more fit; three would make 51 and throw.
      if (all().length + count > MOST_VIDEOS) {
        throw new Error(t('You can keep up to {max} videos. Remove one first.', { max: MOST_VIDEOS }));
      }
    },
    /** Answers the new ids. */
    add(videos: readonly Named[]): string[] {
      // The defaults stand before the spread, so what the caller passes wins, such as `imported`.
      const added = videos.map(video => ({
        id: randomBytes(6).toString('hex'),
        file: '',
        seconds: 0,
        made: null,
        converted: false,
        bytes: 0,
        at: Date.now(),
        trimIn: 0,
        trimOut: 0,
        imported: false,
        ...video,
      }));
      save([...all(), ...added]);
      return added.map(({ id }) => id);
    },
    change(id: string, fields: Partial<RelayVideo>) {
      // An unknown id changes no video, yet the list is still saved and onChange still runs.
      save(all().map(video => (video.id === id ? { ...video, ...fields } : video)));
    },
    remove(id: string) {
      save(all().filter(video => video.id !== id));
    },
    /** Those that aren't named come last. */
    reorder(ids: readonly string[]) {
      // With a, b, c saved, asking for c gives c, a, b. The Set drops the second c only because
      // find and all() hand out the same objects; copies would show up twice.
      save([...new Set([...known(ids), ...all()])]);
    },
  };
}
export type Entries = ReturnType<typeof createEntries>;
