import type { EngineVoice } from '#shared/contract/speech.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';

/** "Microsoft Aria Online (Natural) - English (United States)" is Aria. */
const shortName = (name: string) => name.replace(/^Microsoft /, '').replace(/ Online.*$/s, '');
const isEnglish = ({ culture }: EngineVoice) => culture.startsWith('en-');

/** English ones first: they are by far the most asked for. */
export const readVoices = (listed: unknown): EngineVoice[] =>
  itemsOf(listed)
    .map(voice => {
      const id = toText(own(voice, 'ShortName'));
      const culture = toText(own(voice, 'Locale'));
      const name = `${shortName(toText(own(voice, 'FriendlyName')) || id)} (${culture})`;
      return { id, name, culture, gender: toText(own(voice, 'Gender')) };
    })
    .sort(
      (a, b) =>
        Number(isEnglish(b)) - Number(isEnglish(a)) ||
        a.culture.localeCompare(b.culture) ||
        a.name.localeCompare(b.name),
    );
