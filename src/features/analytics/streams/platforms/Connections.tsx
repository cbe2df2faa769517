/*
 * Says for each platform how well its chat connection held during a stream. The server sends
 * drops, errors and the longest connected time, and saidOf turns them into one sentence or into
 * nothing. That result is used twice: first to leave out platforms with nothing to say, then as
 * the text of the row.
 */
import type { ConnectorStats } from '#shared/contract/streamAnalytics.ts';
import { MutedText, PlatformIcon } from '../../../../components/controls/index.ts';
import { t, tp } from '../../../../i18n/index.ts';
import { apiRequest } from '../../../../services/api.ts';
import { useStreamPart } from '../../data.ts';
import { durationText, platformName } from '../../formats.ts';
import { Loaded } from '../../parts/Loaded.tsx';
import type { Stream } from '../../stream.ts';

/** Chat connects a moment after the start. */
const NOTICEABLE_MS = 2 * 60_000;

/** A platform that never connected stayed nowhere. */
function saidOf({ disconnects, errors, longestUptimeMs }: ConnectorStats, streamMs: number) {
  // False without errors, so that it drops out of the join below and can stand for "nothing to
  // say".
  const failures = errors > 0 && tp(errors, '{count} error', '{count} errors');
  // Drops come first: once there is one, the connected time no longer matters to the sentence.
  if (disconnects > 0) {
    const drops = tp(
      disconnects,
      'Chat dropped {count} time and came back',
      'Chat dropped {count} times and came back',
    );
    return [drops, failures].filter(Boolean).join(' · ');
  }
  // Errors without a drop are told alone. With neither errors nor any connected time the result is
  // false, and the platform gets no row.
  if (longestUptimeMs === 0 || failures) return failures;
  // For a stream of 60 minutes, 58 connected minutes or more count as the whole of it.
  return longestUptimeMs >= streamMs - NOTICEABLE_MS
    ? t('Chat stayed connected the whole stream')
    : t('Chat was connected for a part of the stream');
}

/** Whether chat was heard all the time. */
export function Connections({ stream }: { stream: Stream }) {
  const connectors = useStreamPart(stream, query =>
    apiRequest('GET /api/stream-analytics/connectors', { query }),
  );
  // While a stream runs, endedAt is 0 and the length is measured up to now, anew on each render.
  const streamMs = (stream.endedAt || Date.now()) - stream.startedAt;
  return (
    <Loaded of={connectors}>
      {({ byPlatform }) => {
        // Has to use the same streamMs as the row below, so that a row that is kept also has a
        // sentence.
        const rows = Object.entries(byPlatform).filter(([, stats]) => saidOf(stats, streamMs));
        if (rows.length === 0) {
          return (
            <MutedText center>
              {t('No connection drops this stream. Any drops or reconnects show here.')}
            </MutedText>
          );
        }
        return (
          <ul className="stats-rows">
            {rows.map(([platform, stats]) => (
              <li key={platform} className="stats-row">
                <PlatformIcon platform={platform} size={16} isNamed />
                <b>{platformName(platform)}</b>
                {stats.longestUptimeMs > 0 && (
                  <span className="stats-row-end">
                    {t('Longest connected {time}', { time: durationText(stats.longestUptimeMs) })}
                  </span>
                )}
                <p data-tone={stats.disconnects + stats.errors > 0 ? 'warning' : undefined}>
                  {saidOf(stats, streamMs)}
                </p>
              </li>
            ))}
          </ul>
        );
      }}
    </Loaded>
  );
}
