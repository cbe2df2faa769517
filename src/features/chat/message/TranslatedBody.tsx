import { t } from '../../../i18n/index.ts';
import type { ChatLook } from '../../../overlay/look.ts';
import type { Translation } from '../../../services/translation/index.ts';

interface TranslatedBodyProps extends Translation {
  settings: ChatLook;
}

/** A translation in the message's place, whole and at once. */
export function TranslatedBody({ translated, sourceLang, settings }: TranslatedBodyProps) {
  return (
    <span dir="auto" className="chat-body">
      <span
        translate="no"
        role="img"
        aria-label={t('Translation')}
        title={
          sourceLang
            ? t('Translated from {language}', { language: sourceLang.toUpperCase() })
            : t('Translation')
        }
        className="translation-mark"
        style={{
          '--bubble': settings.bubbleColor,
          color: settings.textColor || '#ffffff',
          fontSize: Math.round(settings.fontSize * 0.85),
        }}
      >
        A
      </span>
      {translated}
    </span>
  );
}
