const PATH_START = String.raw`(?:\b[A-Za-z]:[\\/](?!/)|\\\\(?=[^\s\\])|/(?:Users|home)/)`;
/** The apostrophe of a name, such as "O'Neil", ends no path. */
const QUOTED_PATH = new RegExp(String.raw`(["'])${PATH_START}(?:(?!\1(?!\p{L})).)*`, 'gu');
const WORD = String.raw`(?:[^\s"'\\/]|'(?=\p{L}))*`;
/** A blank belongs to the path when what follows goes on with it, "C:\Users\Ann Lee\…", or ends its file's name. */
const BARE_PATH = new RegExp(
  String.raw`${PATH_START}(?:[^\s"']|'(?=\p{L})|\s+(?=${WORD}[\\/])|(?<!\.\w{2,5})\s+(?=(?:(?!\s)${WORD}\s+){0,3}${WORD}\.\w{2,5}(?!\w)))*`,
  'gu',
);

/** Paths hold the name of the computer's user, and are no words for a streamer. */
export const withoutPaths = (text: string) => text.replace(QUOTED_PATH, '$1…').replace(BARE_PATH, '…');
