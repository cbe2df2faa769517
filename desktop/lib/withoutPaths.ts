const PATH_START = String.raw`(?:[A-Za-z]:\\|/(?:Users|home)/)`;
/** The apostrophe of a name, such as "O'Neil", ends no path. */
const QUOTED_PATH = new RegExp(String.raw`(["'])${PATH_START}(?:(?!\1(?!\p{L})).)*`, 'gu');
/** A blank belongs to the path when the next word goes on with it: "C:\Users\Ann Lee\…". */
const BARE_PATH = new RegExp(
  String.raw`${PATH_START}(?:[^\s"']|'(?=\p{L})|\s+(?=(?:[^\s"'\\/]|'(?=\p{L}))*[\\/]))*`,
  'gu',
);

/** Paths hold the name of the computer's user, and are no words for a streamer. */
export const withoutPaths = (text: string) => text.replace(QUOTED_PATH, '$1…').replace(BARE_PATH, '…');
