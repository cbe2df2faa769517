const DOTS = '•••';

/** What is left to read of a private detail, so that its owner still knows which one it is. */
export const MASKS = {
  email: (address: string) => address.replace(/^(.?)[^@]*/, `$1${DOTS}`),
  /** The name of the PC's user, as it stands in the path of every file of theirs. */
  path: (path: string) => path.replace(/((?:^|[\\/])(?:Users|home)[\\/])[^\\/]+/gi, `$1${DOTS}`),
  /** Whoever has the address can use it. */
  link: (address: string) => address.replace(/^(\w+:\/\/[^/]+\/?).*/s, `$1${DOTS}`),
  /** Nothing of it helps its owner. */
  all: (text: string) => (text ? DOTS : ''),
} satisfies Record<string, (text: string) => string>;
export type Detail = keyof typeof MASKS;
