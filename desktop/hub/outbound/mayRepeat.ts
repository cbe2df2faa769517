import { applyCensor, censorName } from '#shared/censor/index.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { type OthersWords, withoutRole } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';
import type { Joined } from '../joining.ts';
import { othersWordsIn } from './othersWords.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  maySay: Joined['maySay'];
  read: Joined['read'];
  viewersLanguage: () => string;
}

/** Keeps out of the streamer's own texts what others wrote and viewers shouldn't read. */
export function createRepeating({ store, maySay, read, viewersLanguage }: Deps) {
  function saidIn(text: string, words: OthersWords) {
    const calls = read((words.viewer ?? {}) as ShownMessage).calls();
    return othersWordsIn(
      text,
      words,
      calls.map(({ word }) => word),
    );
  }
  function mayRepeat(platform: string, text: string, words: OthersWords) {
    const { viewer = {}, others = [] } = words;
    const said = saidIn(text, words);
    return !said || maySay(platform, said, others.some(Boolean) ? withoutRole(viewer) : viewer);
  }

  return {
    mayRepeat,
    /** A part of a title, a poll or a text on screen, as viewers may read it. Null where the filters of these chats take it off. */
    forViewers(text: string, words: OthersWords, chats: readonly string[]): string | null {
      if (!saidIn(text, words)) return text;
      if (!chats.every(chat => mayRepeat(chat, text, words))) return null;
      const { censor } = store.settings;
      return censor.affectChat
        ? censorName(part => applyCensor(part, censor, viewersLanguage()), text)
        : text;
    },
  };
}
export type Repeating = ReturnType<typeof createRepeating>;
