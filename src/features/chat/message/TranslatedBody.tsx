import type { CSSProperties } from 'react';
import { t } from '../../../i18n/index.ts';
import type { ChatLook } from '../../../overlay/look.ts';
import type { Translation } from '../../../services/translation/index.ts';

type MarkProps = Pick<Translation, 'sourceLang'> & { style?: CSSProperties };

/** Stands before a translation, and says from which language it is. */
export const TranslationMark = ({ sourceLang, style }: MarkProps) => (
  <span
    translate="no"
    role="img"
    aria-label={t('Translation')}
    title={
      sourceLang ? t('Translated from {language}', { language: sourceLang.toUpperCase() }) : t('Translation')
    }
    className="translation-mark"
    style={style}
  >
    A
  </span>
);

interface TranslatedBodyProps extends Translation {
  settings: ChatLook;
}

/** A translation in the message's place, whole and at once. */
export const TranslatedBody = ({ translated, sourceLang, settings }: TranslatedBodyProps) => (
  <span dir="auto" className="chat-body">
    <TranslationMark
      sourceLang={sourceLang}
      style={{
        '--bubble': settings.bubbleColor,
        color: settings.textColor || '#ffffff',
        fontSize: Math.round(settings.fontSize * 0.85),
      }}
    />
    {translated}
  </span>
);
