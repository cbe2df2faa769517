import { hide, OWN_FOLDER, type Rules, userFolders } from './userFolders.ts';

const PATH_START = String.raw`(?:\b[A-Za-z]:[\\/](?!/)|\\\\(?=[^\s\\])|/(?:Users|home)/)`;
/** The apostrophe of a name, such as "O'Neil", ends no path. */
const QUOTED_PATH = new RegExp(String.raw`(["'])${PATH_START}(?:(?!\1(?!\p{L})).)*`, 'gu');
const WORD = String.raw`(?:[^\s"'\\/]|'(?=\p{L}))*`;
/** Two to four of them. */
const words = (begin: string) => String.raw`(?:${begin}[^\s"'\\/:]*\s+){1,3}${begin}[^\s"'\\/:]*`;
/** What follows a blank and belongs to the path all the same. */
const GOES_ON = [
  // "My Videos/", and "My Great Videos\". In prose, "is a read/write folder" has that slash too.
  String.raw`\s+(?=${WORD}[\\/])`,
  String.raw`(?<!\.\w{2,5})\s+(?=${words(String.raw`[^\s"'\\/:]`)}\\)`,
  String.raw`(?<!\.\w{2,5})\s+(?=${words(String.raw`[\p{Lu}\p{N}]`)}/)`,
  // The rest of its file's name.
  String.raw`(?<!\.\w{2,5})\s+(?=(?:(?!\s)${WORD}\s+){0,3}${WORD}\.\w{2,5}(?!\w))`,
];
const BARE_PATH = new RegExp(String.raw`${PATH_START}(?:[^\s"']|'(?=\p{L})|${GOES_ON.join('|')})*`, 'gu');

/** `user`: how the folder of whoever uses this PC is called. */
export function createWithoutPaths(user: string) {
  const folders: Rules = userFolders(user);
  return (text: string) => hide(text, folders).replace(QUOTED_PATH, '$1…').replace(BARE_PATH, '…');
}
/** Paths hold the name of the computer's user, and are no words for a streamer. */
export const withoutPaths = createWithoutPaths(OWN_FOLDER);
