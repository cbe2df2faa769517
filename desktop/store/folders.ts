import { at, withEdits } from '#shared/settings/edits.ts';
import { type Members, toText } from '#shared/settings/rules.ts';

/** Where chat and spoken clips are written. On another computer's share, they would be somebody else's. */
const FOLDERS = [
  ['dataLog', 'location'],
  ['nativeTts', 'saveToFile', 'folder'],
];

/** Whether a save would have them written to a new place. Empty means the usual one. */
export const movesFolders = (sent: unknown, stored: unknown) =>
  FOLDERS.some(place => {
    const folder = toText(at(sent, place));
    return folder !== '' && folder !== at(stored, place);
  });

/** Of a backup, with the folders of this PC: a friend's file names the friend's. */
export const withOwnFolders = (incoming: Members, current: unknown): Members =>
  withEdits(
    incoming,
    FOLDERS.filter(place => at(incoming, place) !== undefined).map(place => ({
      at: place,
      to: at(current, place),
    })),
  );
