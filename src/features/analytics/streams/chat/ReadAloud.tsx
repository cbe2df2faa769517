/*
 * Fetches the text-to-speech figures of a stream and shows three tiles for the whole, then a row
 * for each engine in `byEngine`. `Loaded` holds the content back until the answer is there; a
 * count of 0 then gives one sentence in place of tiles and rows.
 */
import { MutedText } from '../../../../components/controls/index.ts';
import { formatNumber, t } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useStreamPart } from '../../data.ts';
import { percentText } from '../../formats.ts';
import { Loaded } from '../../parts/Loaded.tsx';
import { StatTile, StatTiles } from '../../parts/StatTile.tsx';
import type { Stream } from '../../stream.ts';

/**
 * Rounds first, so 812.6 comes out as 813; the tile and the engine rows share it.
 */
const delayText = (ms: number) => t('{n} ms', { n: formatNumber(Math.round(ms)) });

/** How reading chat aloud went. */
export function ReadAloud({ stream }: { stream: Stream }) {
  const stats = useStreamPart(stream, query => apiRequest('GET /api/stream-analytics/tts', { query }));
  // The average and the success rate may be absent and then count as 0. Rates are shares of 1: an
  // engine's 0.974 becomes 97 here, as its text brings its own percent sign, while the overall
  // rate is left to `percentText`.
  return (
    <Loaded of={stats}>
      {({ count, avgMs = 0, successRate = 0, byEngine }) =>
        count === 0 ? (
          <MutedText center>{t('Nothing was read out this stream.')}</MutedText>
        ) : (
          <>
            <StatTiles>
              <StatTile label={t('Messages read')} value={count} />
              <StatTile label={t('Avg delay')} value={delayText(avgMs)} />
              <StatTile label={t('Success rate')} value={percentText(successRate)} />
            </StatTiles>
            <ul className="stats-rows">
              {Object.entries(byEngine).map(([engine, one]) => (
                <li key={engine} className="stats-row">
                  <b translate="no">{engine}</b>
                  <span className="stats-row-end">
                    {t('{count} · avg {delay} · {pct}% ok', {
                      count: formatNumber(one.count),
                      delay: delayText(one.avgMs),
                      pct: Math.round(one.successRate * 100),
                    })}
                  </span>
                </li>
              ))}
            </ul>
          </>
        )
      }
    </Loaded>
  );
}
