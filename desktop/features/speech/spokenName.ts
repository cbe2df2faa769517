import { censorName } from '#shared/censor/index.ts';
import type { TtsRequest } from '#shared/contract/speech.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { listedWord } from '#shared/wordLists.ts';
import type { Store } from '../../store/index.ts';
import { cleanTtsText } from './cleanText.ts';
import { sayable } from './sayable.ts';

/** Of a longer name, the beginning is said. */
const NAME_MAX = 30;

interface Deps {
  store: Pick<Store, 'settings'>;
  censor: (text: string) => string;
}

/**
 * What is said of a line: its text, behind the viewer's name where that is wanted. A name may be any sentence, so it
 * passes the rules for the text of its platform; of one that they don't let through, the text alone is said.
 */
export function createWithName({ store, censor }: Deps) {
  function nameAloud(platform: string, user: string) {
    const rules = own(store.settings.tts, platform) as ReadAloudRules | undefined;
    const asName = {
      skipCommands: false,
      skipEmoteOnly: false,
      lowercaseIfYelling: false,
      stripMentions: false,
    };
    const limits = { minLength: 1, maxLength: NAME_MAX, truncateLong: true };
    const cleaned = cleanTtsText({ ...rules, ...asName, ...limits }, censorName(censor, user));
    const name = 'skip' in cleaned ? '' : censor(sayable(cleaned.text)).trim();
    return listedWord(toText(rules?.blockedWords), name) ? '' : name;
  }

  return ({ platform, user, text, readUsername }: TtsRequest) => {
    const name = readUsername && user ? nameAloud(platform, user) : '';
    return name ? `${name}: ${text}` : text;
  };
}
export type WithName = ReturnType<typeof createWithName>;
