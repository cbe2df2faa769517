/*
 * Heading of the first setup screen, with a language picker at its side when there is more than
 * one language to pick. The headline depends on whether the stream comes from a phone, and a new
 * language is saved as soon as it is chosen. An empty language setting shows in the picker as
 * 'auto'.
 */
import { Globe } from 'lucide-react';
import { LanguageSelect } from '../../components/widgets/index.ts';
import { TRANSLATED_LANGUAGES, t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { streamSourceOf } from './source.ts';

/** The first words that a newcomer reads, and the language that they are in. */
export function BeginHeading({ children }: { children: string }) {
  const { updateSetting } = useAppWindow();
  const language = useSetting('language');
  const isPhone = streamSourceOf(useSetting('relay')) === 'phone';
  // Splitting the headline at the double asterisks gives three parts, and the one at index 1 is
  // the emphasised piece. Translations therefore need exactly one marked pair.
  return (
    <header className="begin-head">
      <div>
        <h2>
          {(isPhone ? t("Let's bring your chat **to this screen**") : t("Let's get your chat **on stream**"))
            .split('**')
            .map((part, at) => (at === 1 ? <span key={at}>{part}</span> : part))}
        </h2>
        <p>{children}</p>
      </div>
      {TRANSLATED_LANGUAGES.length > 1 && (
        <div className="begin-language">
          <Globe size={15} aria-hidden="true" />
          <LanguageSelect
            auto
            size="sm"
            value={language || 'auto'}
            onChange={next => updateSetting('language', next)}
          />
        </div>
      )}
    </header>
  );
}
