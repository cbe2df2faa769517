import { censorName } from '#shared/censor/index.ts';
import { type ReadAloudRules, tts } from '#shared/settings/readAloud.ts';
import { own } from '#shared/settings/rules.ts';
import type { Store } from '../../store/index.ts';
import type { SpokenText } from './spokenText.ts';

/** Nothing is left out of what was paid for, or written by the streamer. */
const WHOLE: Partial<ReadAloudRules> = {
  skipCommands: false,
  skipLinks: false,
  skipEmoteOnly: false,
  stripUrls: false,
  stripMentions: false,
  lowercaseIfYelling: false,
  blockedWords: '',
  minLength: 1,
  maxLength: 0,
};

interface Deps {
  store: Pick<Store, 'settings'>;
  censor: (text: string) => string;
  spokenText: SpokenText;
}

/** What is heard of an alert, or of a text in the streamer's actions. A viewer's name may stand anywhere in it. */
export const createAloud =
  ({ store, censor, spokenText }: Deps) =>
  (text: string, platform = '') => {
    const rules = own(store.settings.tts, platform) as ReadAloudRules | undefined;
    // Tips belong to no chat.
    const spoken = spokenText({ ...(rules ?? tts.kick), ...WHOLE }, censorName(censor, text));
    return 'skip' in spoken ? '' : spoken.text;
  };
