import { censorName } from '#shared/censor/index.ts';
import type { TtsRequest } from '#shared/contract/speech.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { own } from '#shared/settings/rules.ts';
import type { Store } from '../../store/index.ts';
import { cleanTtsText } from './cleanText.ts';

/** Of a longer name, the beginning is said. */
const NAME_MAX = 30;

/**
 * A name as a voice can say it. TikTok calls viewers "user8273648273648", which takes seven seconds, YouTube "@ann", and
 * some voices say "underscore".
 */
function sayable(name: string) {
  const words = name.replace(/^\s*@/, '').replace(/_/g, ' ');
  // Of a number alone, the beginning has to do.
  return (words.replace(/\d{5,}/g, '').trim() || words.slice(0, 4)).replace(/\s+/g, ' ').trim();
}

/** A text that names a viewer, as a template has it. */
export const withSayable = (text: string, name: string) =>
  name ? text.replaceAll(name, sayable(name)) : text;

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
    return 'skip' in cleaned ? '' : sayable(censor(cleaned.text));
  }

  return ({ platform, user, text, readUsername }: TtsRequest) => {
    const name = readUsername && user ? nameAloud(platform, user) : '';
    return name ? `${name}: ${text}` : text;
  };
}
export type WithName = ReturnType<typeof createWithName>;
