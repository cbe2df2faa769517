/*
 * Lists what happened on a stream besides plain chat, in nine groups driven by one table. For each
 * kind, the number in the heading is read off the stream through ALERT_COUNTS, while the rows
 * beneath are requested from the server by event type. These are two sources, so a heading doesn't
 * depend on its rows having arrived. Each row then gets its closing words from the event itself.
 */
import { ALERT_COUNTS } from '#shared/alertCounts.ts';
import { valueWords } from '#shared/amountWords.ts';
import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { eventVerb } from '#shared/eventWords.ts';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { MutedText } from '../../../../components/controls/index.ts';
import { msg, pageWords, t } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useStreamPart } from '../../data.ts';
import { clockText } from '../../formats.ts';
import { Group } from '../../parts/Group.tsx';
import { Loaded } from '../../parts/Loaded.tsx';
import { People, PersonRow } from '../../parts/people.tsx';
import { eventOf } from '../../rowEvent.ts';
import type { Stream } from '../../stream.ts';

interface Kind {
  title: string;
  /**
   * Picks the function in ALERT_COUNTS that reads this kind's number off the stream.
   */
  counts: keyof typeof ALERT_COUNTS;
  /** Event types, with commas between them. */
  types: string;
  empty: string;
}

/**
 * Built once when the module loads, so the words are only marked with msg here and go through t at
 * render. The types text is also the React key of a group, so no two kinds may share it.
 */
const KINDS: readonly Kind[] = [
  {
    title: msg('Subs'),
    counts: 'subs',
    types: 'sub,gift_sub',
    empty: msg('No subs in this window.'),
  },
  {
    title: msg('Follows'),
    counts: 'follows',
    types: 'follow',
    empty: msg('No follows in this window.'),
  },
  {
    title: msg('Raids'),
    counts: 'raids',
    types: 'raid',
    empty: msg('No raids this stream.'),
  },
  {
    title: msg('Cheers'),
    counts: 'cheers',
    types: 'cheer',
    empty: msg('No cheers this stream.'),
  },
  { title: msg('Tips'), counts: 'tips', types: 'tip', empty: msg('No tips this stream.') },
  {
    title: msg('Channel-point redeems'),
    counts: 'rewards',
    types: 'reward',
    empty: msg('No redeems.'),
  },
  {
    title: msg('Super Chats'),
    counts: 'superchats',
    types: 'superchat',
    empty: msg('No Super Chats.'),
  },
  { title: msg('Shares'), counts: 'shares', types: 'share', empty: msg('No shares.') },
  { title: msg('Members'), counts: 'members', types: 'member', empty: msg('No new members.') },
];

/** Among subs, a number alone says nothing. */
function given(row: MetricsEventRow) {
  const event = eventOf(row);
  // A gift without a quantity counts as one.
  if (row.t === 'gift_sub') return eventVerb('gift_sub', { ...event, quantity: row.q ?? 1 }, pageWords);
  // When there are no words for a value, a sub still says so, and other kinds leave the end of the
  // row blank.
  return valueWords(event, pageWords) || (row.t === 'sub' ? t('sub') : '');
}

function Events({ stream, kind: { types, empty } }: { stream: Stream; kind: Kind }) {
  // The types go into the request and are also the third argument, the one thing here that differs
  // between the groups, as they all pass the same stream.
  const events = useStreamPart(
    stream,
    async query =>
      (await apiRequest('GET /api/stream-analytics/events', { query: { ...query, type: types } })).rows,
    types,
  );
  // Rows are keyed by their position. A viewer's own text is optional; it goes through plainWords
  // with its platform and is marked so that browsers don't translate it.
  return (
    <Loaded of={events}>
      {rows =>
        rows.length === 0 ? (
          <MutedText center>{t(empty)}</MutedText>
        ) : (
          <People>
            {rows.map((row, index) => (
              <PersonRow
                key={index}
                platform={row.p}
                user={row.u}
                userId={row.id}
                lead={clockText(row.at)}
                end={<span dir="auto">{given(row)}</span>}
              >
                {row.text && (
                  <p dir="auto" translate="no">
                    {plainWords({ platform: row.p, text: row.text })}
                  </p>
                )}
              </PersonRow>
            ))}
          </People>
        )
      }
    </Loaded>
  );
}

/** Everything but chat, by kind. */
export const Alerts = ({ stream }: { stream: Stream }) => (
  <div className="sd-list">
    {KINDS.map(kind => (
      <Group key={kind.types} title={t(kind.title)} count={ALERT_COUNTS[kind.counts](stream)}>
        <Events stream={stream} kind={kind} />
      </Group>
    ))}
  </div>
);
