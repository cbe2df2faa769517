/*
 * Holds the ready-made pages as short strings of key names, which page() turns into cells when the
 * module loads. A layout gives the size of its grid, and its pages list their cells in reading
 * order. Only the layout with a touch strip names dials as well.
 */
import type { DeckCell, DeckLayout, DeckModel } from '#shared/contract/deck.ts';

/** "golive platform:twitch scene:2": the keys of a page row by row, with what each of them stands for. */
function page(...rows: string[]): DeckCell[] {
  // The rows are joined into one flat list, so where one string ends is lost and `cols` alone
  // tells where a row breaks. Each string must therefore hold exactly `cols` keys: one missing
  // would move all keys after it forward by a place. Keys are parted by a single space, as a
  // double one would make a cell with an empty key.
  return rows
    .join(' ')
    .split(' ')
    .map(cell => {
      // "scene:2" becomes the key "scene" with slot 2, "platform:kick" keeps its choice as text,
      // and "mic" is a key alone.
      const [key = '', choice] = cell.split(':');
      if (!choice) return { key };
      return key === 'platform' ? { key, platform: choice } : { key, slot: Number(choice) };
    });
}

/** A ready-made page for each size of Stream Deck. Scenes and actions go by their place, so that it fits everybody. */
export const LAYOUTS: Record<DeckModel, DeckLayout> = {
  xl: {
    name: 'Stream Deck XL',
    cols: 8,
    rows: 4,
    pages: [
      page(
        'golive brb clock health platform:twitch platform:youtube platform:kick platform:tiktok',
        'scene:1 scene:2 scene:3 scene:4 scene:5 vscene:1 mic replay',
        'clip marker clearoverlay slow emoteonly subonly shield cleartwitch',
        'ttsskip ttsstop ttstoggle songreq songskip action:1 action:2 action:3',
      ),
    ],
  },
  standard: {
    name: 'Stream Deck (15 keys) and Stream Deck Mobile',
    cols: 5,
    rows: 3,
    pages: [
      page(
        'golive brb clock mic clip',
        'scene:1 scene:2 scene:3 scene:4 marker',
        'ttsskip songreq clearoverlay slow more',
      ),
      page(
        'back health platform:twitch platform:youtube platform:tiktok',
        'scene:5 vscene:1 replay record shield',
        'emoteonly subonly ttstoggle action:1 action:2',
      ),
    ],
  },
  mini: {
    name: 'Stream Deck Mini',
    cols: 3,
    rows: 2,
    pages: [
      page('golive brb more', 'mic clip marker'),
      page('back scene:1 scene:2', 'scene:3 ttsskip action:1'),
    ],
  },
  neo: {
    name: 'Stream Deck Neo',
    cols: 4,
    rows: 2,
    pages: [
      page('golive brb mic clip', 'scene:1 scene:2 scene:3 marker'),
      page('health ttsskip songreq clearoverlay', 'scene:4 action:1 action:2 action:3'),
    ],
  },
  plus: {
    name: 'Stream Deck +',
    cols: 4,
    rows: 2,
    pages: [page('golive brb health clip', 'scene:1 scene:2 scene:3 marker')],
    dials: ['vol-mic', 'vol-desktop', 'vol-tts', 'scenes'],
  },
};
