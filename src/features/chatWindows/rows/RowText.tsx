/*
 * Draws the body of one chat row: what was written, with emotes as images, and beneath it the
 * translation if there is one. RowText builds the original first and then decides whether it
 * stands alone, above the translation or not at all. Only the original goes through Highlighted,
 * piece by piece; the translated text goes to WithEmotes without censor marks.
 */
import { Fragment } from 'react';
import type { CompiledCensor } from '#shared/censor/index.ts';
import type { ChatFragment } from '#shared/records.ts';
import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { t } from '../../../i18n/index.ts';
import type { Translation } from '../../../services/translation/index.ts';
import { EmoteImage, TranslationMark, WithEmotes } from '../../chat/message/index.ts';

/** A text in which the streamer sees what the censor would change for viewers. */
export function Highlighted({ text, censor }: { text: string; censor: CompiledCensor | null }) {
  if (!censor) return text;
  return censor.segments(text).map((segment, key) =>
    segment.flagged ? (
      <span
        key={key}
        className="would-censor"
        title={t('This word would have been censored on the chat overlay.')}
      >
        <s>{segment.original}</s> → {segment.text}
      </span>
    ) : (
      segment.text
    ),
  );
}

interface RowTextProps {
  text: string;
  fragments: readonly ChatFragment[] | undefined;
  isGiant: boolean | undefined;
  settings: ChatWindow;
  /** Null: nothing is highlighted. */
  censor: CompiledCensor | null;
  translation: Translation | null;
}

/** What somebody wrote, and what it means in the streamer's language. */
export function RowText({ text, fragments = [], isGiant, settings, censor, translation }: RowTextProps) {
  const { baseFontSize, gigantifyScale, translation: wish } = settings;
  const plain = (words: string) => <Highlighted text={words} censor={censor} />;
  // Emotes stand one and a half times as high as the text size: 20 gives 30. A giant one at the
  // fallback scale of 4 then gets 120, and a scale below 1 counts as 1.
  const height = Math.round(baseFontSize * 1.5);
  // The viewer paid for one of them: the last.
  const giant = isGiant ? fragments.findLastIndex(({ type }) => type === 'emote') : -1;
  // As soon as there are fragments, the text prop is ignored, so they must carry the words as well
  // as the emotes.
  const own =
    fragments.length === 0
      ? plain(text)
      : fragments.map((fragment, key) =>
          fragment.type === 'emote' ? (
            <EmoteImage
              key={key}
              emote={fragment}
              height={key === giant ? height * Math.max(1, gigantifyScale || 4) : height}
            />
          ) : (
            <Fragment key={key}>{plain(fragment.text)}</Fragment>
          ),
        );
  // Without a translation the original shows even under 'translated-only', so the row does not go
  // blank.
  if (!translation) return <div dir="auto">{own}</div>;

  const { translated, sourceLang } = translation;
  return (
    <>
      {wish.display !== 'translated-only' && <div dir="auto">{own}</div>}
      <div dir="auto" className="row-translation">
        <TranslationMark sourceLang={sourceLang} />
        <WithEmotes text={translated} fragments={fragments} height={height} />
      </div>
    </>
  );
}
