/*
 * Fetches one summary of a stream's gifts and shows it four ways: as totals, by type of gift, by
 * giver, and as single gifts with their time. The sums come ready from the server, and this code
 * adds nothing up. It just words them, with the same helpers for all three lists.
 */
import { MutedText } from '../../../../components/controls/index.ts';
import { formatNumber, t, tp } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useStreamPart } from '../../data.ts';
import { clockText } from '../../formats.ts';
import { Group } from '../../parts/Group.tsx';
import { Loaded } from '../../parts/Loaded.tsx';
import { LongList } from '../../parts/LongList.tsx';
import { People, PersonRow } from '../../parts/people.tsx';
import { StatTile, StatTiles } from '../../parts/StatTile.tsx';
import type { Stream } from '../../stream.ts';

/**
 * Limits the rows drawn, not the numbers: with 80 givers, the tile and the heading say 80 and the
 * list ends after 50. The first ones are taken as they come, so the order of byUser decides who is
 * shown.
 */
const GIFTERS_MAX = 50;

const coinsText = (coins: number) => tp(coins, '{count} coin', '{count} coins');
/**
 * Puts the number of gifts before their coins: 3 gifts and 30 coins read "3× · 30 coins". The
 * coins are shown as passed and not multiplied by the count.
 */
const worth = (count: number, coins: number) => `${formatNumber(count)}× · ${coinsText(coins)}`;

/** What was given, and by whom. */
export function Gifts({ stream }: { stream: Stream }) {
  const gifts = useStreamPart(stream, query =>
    apiRequest('GET /api/stream-analytics/gifts-summary', { query }),
  );
  // A totalCount of 0 replaces the tiles and all three groups with one line. Single gifts are
  // keyed by position, as one person can give the same thing more than once, while givers are
  // keyed by platform and id, or by name when the id is empty. The "3×" form is used from a
  // repeatCount of 2 on; a single gift shows its coins alone.
  return (
    <Loaded of={gifts}>
      {({ totalCount, totalCoins, byGift, byUser, rows }) =>
        totalCount === 0 ? (
          <MutedText center>{t('No gifts with coins.')}</MutedText>
        ) : (
          <>
            <StatTiles>
              <StatTile label={t('Total gifts')} value={totalCount} />
              <StatTile label={t('Total coins')} value={totalCoins} />
              <StatTile label={t('Gifters')} value={byUser.length} />
            </StatTiles>
            <div className="sd-list">
              <Group title={t('By gift type')} count={byGift.length}>
                <ul className="stats-rows">
                  {byGift.map(({ name, count, coins }) => (
                    <li key={name} className="stats-row">
                      <b translate="no">{name}</b>
                      <span className="stats-row-end">{worth(count, coins)}</span>
                    </li>
                  ))}
                </ul>
              </Group>
              <Group title={t('Top gifters')} count={byUser.length}>
                <People>
                  {byUser.slice(0, GIFTERS_MAX).map(one => (
                    <PersonRow
                      key={`${one.platform}:${one.userId || one.user}`}
                      {...one}
                      end={worth(one.count, one.coins)}
                    />
                  ))}
                </People>
              </Group>
              <Group title={t('Every gift')} count={rows.length}>
                <LongList rows={rows}>
                  {(row, index) => (
                    <PersonRow
                      key={index}
                      {...row}
                      lead={clockText(row.at)}
                      end={
                        <>
                          <span translate="no">{row.giftName}</span>{' '}
                          {row.repeatCount > 1 ? worth(row.repeatCount, row.coins) : coinsText(row.coins)}
                        </>
                      }
                    />
                  )}
                </LongList>
              </Group>
            </div>
          </>
        )
      }
    </Loaded>
  );
}
