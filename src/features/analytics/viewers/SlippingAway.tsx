/*
 * Lists regulars who have missed a chosen number of streams, with their chats and the date they
 * were last seen. The choice is both the key of the question and a part of its query, so changing
 * it asks the server anew. An empty list gets one of two texts, depending on whether there are
 * regulars to speak of yet.
 */
import { useState } from 'react';
import { MutedText, SectionCard, SelectMenu } from '../../../components/controls/index.ts';
import { msg, t, tp } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { shortDate } from '../formats.ts';
import { Loaded } from '../parts/Loaded.tsx';
import { People, PersonRow } from '../parts/people.tsx';
import { useAsked } from '../useAsked.ts';

const MISSED = [
  { value: 2, label: msg('Missed 2 streams') },
  { value: 3, label: msg('Missed 3 streams') },
  { value: 5, label: msg('Missed 5 streams') },
];
const LISTED = '20';

/** Regulars who have stopped coming. */
export function SlippingAway() {
  // Has to be one of the values in `MISSED`, or the menu would have no option for it.
  const [streams, setStreams] = useState(3);
  // The number of streams is all that varies, so it names the question in full. Were the limit to
  // become a choice, it would have to join the key.
  const lapsed = useAsked(String(streams), () =>
    apiRequest('GET /api/stream-analytics/lapsed', { query: { streams: String(streams), limit: LISTED } }),
  );
  return (
    <SectionCard
      title={t('Slipping away')}
      action={
        <SelectMenu
          align="right"
          ariaLabel={t('How long they stayed away')}
          value={streams}
          options={MISSED.map(({ value, label }) => ({ value, label: t(label) }))}
          onChange={setStreams}
        />
      }
    >
      <Loaded of={lapsed}>
        {({ rows, regulars, isEarly }) =>
          rows.length > 0 ? (
            <People>
              {rows.map(one => (
                <PersonRow
                  key={`${one.platform}:${one.userId || one.user}`}
                  {...one}
                  end={tp(one.chats, '{count} chat · last {date}', '{count} chats · last {date}', {
                    date: shortDate(one.lastSeen),
                  })}
                />
              ))}
            </People>
          ) : (
            <MutedText center>
              {regulars > 0 && !isEarly
                ? t("Nobody's slipping away: your regulars keep showing up.")
                : t(
                    'No regulars yet. Once people chat in a few of your streams, the ones who stop coming show up here.',
                  )}
            </MutedText>
          )
        }
      </Loaded>
    </SectionCard>
  );
}
