import { isGiftRemoved, isRemoved, type Removal, type Row } from '#shared/removal.ts';
import { toText } from '#shared/settings/rules.ts';
import type { SendMeta } from '../../platforms/index.ts';

interface Waiting {
  /** The line or event that it answers. */
  about: Row;
  isTakenBack: boolean;
}

/** What still waits to be said when a moderator removes the viewer or line that it is about. */
export function createTakenBack() {
  const waiting = new Set<Waiting>();

  return {
    /** Answers whether it was taken back, for as long as it waits. */
    async whileWaiting<Result>(
      { kind, words }: SendMeta,
      wait: (isTakenBack: () => boolean) => Promise<Result>,
    ): Promise<Result> {
      const viewer = words === 'ours' ? {} : (words.viewer ?? {});
      const one = { about: { ...viewer, platform: toText(viewer.platform) }, isTakenBack: false };
      // A warning says why something was removed.
      if (kind !== 'automod') waiting.add(one);
      try {
        return await wait(() => one.isTakenBack);
      } finally {
        waiting.delete(one);
      }
    },
    takeBack(removal: Removal) {
      for (const one of waiting) {
        // Clearing the whole chat is meant for the talk: thanks stay.
        const isMeant = one.about.kind === 'event' ? isGiftRemoved : isRemoved;
        one.isTakenBack ||= isMeant(one.about, removal);
      }
    },
  };
}
