/** So many parts of texts may appear one by one at a time. A browser without a graphics card draws no more. */
const MOST = 150;

export type RevealBy = 'letter' | 'word' | 'message';

/** Gives each new message as fine a reveal as the display can still draw: in a busy chat, none. */
export function createRevealRoom(most = MOST) {
  let taken = 0;

  return {
    claimReveal(letters: number, words: number, durationMs: number): RevealBy {
      const [by, parts]: [RevealBy, number] =
        letters <= most - taken
          ? ['letter', letters]
          : words <= most - taken
            ? ['word', words]
            : ['message', 0];
      taken += parts;
      if (parts > 0)
        setTimeout(() => {
          taken -= parts;
        }, durationMs);
      return by;
    },
  };
}

/** A page has one display. */
export const revealRoom = createRevealRoom();
