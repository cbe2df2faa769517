/*
 * Fetches the chatters of a stream and lists them with a rank and a number of messages. Nothing is
 * sorted here: the rank is the position in the answer, so it rests on the order the server sends.
 */
import { MutedText } from '../../../../components/controls/index.ts';
import { formatNumber, t, tp } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useStreamPart } from '../../data.ts';
import { Loaded } from '../../parts/Loaded.tsx';
import { LongList } from '../../parts/LongList.tsx';
import { PersonRow } from '../../parts/people.tsx';
import type { Stream } from '../../stream.ts';

/**
 * The limit can cut the rows, so the hint above the list shows the count from the answer and not
 * their length.
 */
const LISTED = '2000';

/** Who wrote, the most eager first. */
export function Everyone({ stream }: { stream: Stream }) {
  const chatters = useStreamPart(stream, query =>
    apiRequest('GET /api/stream-analytics/unique-chatters', { query: { ...query, limit: LISTED } }),
  );
  // A row with isNoViewer shows a dash but still uses up a number: if it stands second, the next
  // row is 3. Keys fall back to the name when userId is empty.
  return (
    <Loaded of={chatters}>
      {({ count, rows }) =>
        rows.length === 0 ? (
          <MutedText center>{t('No chatters in this window.')}</MutedText>
        ) : (
          <>
            <p className="sd-hint">
              {tp(
                count,
                '{count} unique chatter · ranked by chat count',
                '{count} unique chatters · ranked by chat count',
              )}
            </p>
            <LongList rows={rows}>
              {(one, index) => (
                <PersonRow
                  key={`${one.platform}:${one.userId || one.user}`}
                  {...one}
                  lead={one.isNoViewer ? '–' : formatNumber(index + 1)}
                  end={tp(one.chats, '{count} msg', '{count} msgs')}
                />
              )}
            </LongList>
          </>
        )
      }
    </Loaded>
  );
}
