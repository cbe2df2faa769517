/*
 * Arranges the chat side of a stream: the log, the clouds of words and emoji, and, unless the
 * stream was rebuilt, mod actions and text-to-speech. The clouds draw on lists that `stream`
 * already carries, turned here into the `text` and `count` that `WordCloud` takes; the other
 * sections get the stream and load their own data.
 */
import { SectionCard } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import type { StreamDetailProps } from '../StreamDetail.tsx';
import { ChatLog } from './ChatLog.tsx';
import { hasColour } from './hasColour.ts';
import { ModActions } from './ModActions.tsx';
import { ReadAloud } from './ReadAloud.tsx';
import { WordCloud } from './WordCloud.tsx';

/** What was said, and what came of it. */
export function ChatTab({ stream, before, isRebuilt }: StreamDetailProps) {
  // One mapping serves this stream and the one before, so that `WordCloud` can match the two by
  // `text`. It keeps the order, which has to be the most used first.
  const words = ({ topWords }: typeof stream) => topWords.map(({ w, n }) => ({ text: w, count: n }));
  // Names of a platform's own emotes say nothing without their picture.
  const emotes = ({ topEmotes }: typeof stream) =>
    topEmotes.filter(({ e }) => hasColour(e)).map(({ e, n }) => ({ text: e, count: n }));
  // A missing `before` is handed on as null, not as an empty list, since `WordCloud` treats the
  // two differently. Emoji of both streams pass the same colour check, so one dropped here is
  // dropped there too.
  return (
    <>
      <SectionCard title={t('Chat log')}>
        <ChatLog stream={stream} />
      </SectionCard>
      <div className="stats-pair">
        <SectionCard title={t('Top words')}>
          <WordCloud
            items={words(stream)}
            before={before && words(before)}
            label={t('Most-used words this stream')}
            empty={t('No chat words yet. The most-used words show here once chat has a few messages.')}
          />
        </SectionCard>
        <SectionCard title={t('Top emoji')}>
          <WordCloud
            isEmotes
            items={emotes(stream)}
            before={before && emotes(before)}
            label={t('Most-used emoji this stream')}
            empty={t('No emoji yet. The emoji chat uses most show here once chat has a few messages.')}
          />
        </SectionCard>
      </div>
      {!isRebuilt && (
        <div className="stats-pair">
          <SectionCard title={t('Mod actions through Sendaro')}>
            <ModActions stream={stream} before={before} />
          </SectionCard>
          <SectionCard title={t('Text-to-speech')}>
            <ReadAloud stream={stream} />
          </SectionCard>
        </div>
      )}
    </>
  );
}
