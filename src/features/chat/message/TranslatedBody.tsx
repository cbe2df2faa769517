import type { CSSProperties } from 'react';
import type { ChatFragment } from '#shared/records.ts';
import { t } from '../../../i18n/index.ts';
import type { ChatLook } from '../../../overlay/look.ts';
import type { Translation } from '../../../services/translation/index.ts';
import { EmoteImage } from './emotes.tsx';
import { withEmotes } from './translated.ts';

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

interface WithEmotesProps {
  text: string;
  fragments: readonly ChatFragment[] | undefined;
  /** Of an emote, in pixels. */
  height: number;
}

/** A translated text with the message's emotes as pictures. */
export const WithEmotes = ({ text, fragments, height }: WithEmotesProps) =>
  withEmotes(text, fragments).map((part, key) =>
    part.type === 'emote' ? <EmoteImage key={key} emote={part} height={height} /> : part.text,
  );

interface TranslatedBodyProps extends Translation {
  /** Of the message, for its emotes. */
  fragments: readonly ChatFragment[] | undefined;
  settings: ChatLook;
}

/** A translation in the message's place, whole and at once. */
export const TranslatedBody = ({ translated, sourceLang, fragments, settings }: TranslatedBodyProps) => (
  <span dir="auto" className="chat-body">
    <TranslationMark
      sourceLang={sourceLang}
      style={{
        '--bubble': settings.bubbleColor,
        color: settings.textColor || '#ffffff',
        fontSize: Math.round(settings.fontSize * 0.85),
      }}
    />
    <WithEmotes text={translated} fragments={fragments} height={settings.fontSize * 1.5} />
  </span>
);
