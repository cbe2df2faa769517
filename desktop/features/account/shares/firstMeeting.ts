/** What a share says of its part, as long as this PC and the account haven't met. */
interface Part {
  /** Whether nobody has set any of it in the account. Null while the account can't be asked. */
  isUnusedThere: () => Promise<boolean | null>;
  isUnusedHere: () => boolean;
}

interface Deps {
  /** The account's id; empty where it isn't known. */
  account: () => string;
  /** Copies the settings as they are, and tells the streamer of it. */
  keepSettings: () => void;
}

/** What the shares have to settle together, once for each account that this PC signs in to. */
export function createFirstMeeting({ account, keepSettings }: Deps) {
  const parts: Part[] = [];
  let asked: { account: string; isUnused: Promise<boolean | null> } | null = null;
  let keptBefore: string | null = null;

  async function ask() {
    const answers = await Promise.all(parts.map(part => part.isUnusedThere()));
    if (answers.includes(false)) return false;
    return answers.includes(null) ? null : true;
  }

  return {
    join: (part: Part) => void parts.push(part),

    /**
     * Whether nobody has ever set anything in this account: a PC that was just installed may have signed in first. As it
     * was before any share sent something. Null while the account can't be asked.
     */
    async isUnused() {
      if (asked?.account !== account()) asked = { account: account(), isUnused: ask() };
      const isUnused = await asked.isUnused;
      if (isUnused === null) asked = null;
      return isUnused;
    },

    /** The account's settings are about to replace those of this PC: years of work, perhaps. */
    beforeTaking() {
      if (keptBefore === account()) return;
      if (!parts.every(part => part.isUnusedHere())) keepSettings();
      keptBefore = account();
    },
  };
}
export type FirstMeeting = ReturnType<typeof createFirstMeeting>;
