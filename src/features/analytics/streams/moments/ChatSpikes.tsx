/*
 * Lists the spikes that `stream.moments` already holds, each with its clock time, its distance
 * from the start and its strength against normal; nothing is detected here. An earlier stream adds
 * a line with the count and its change. Without any moments a text takes the place of the list.
 */
import { clockTime } from '#shared/clockTime.ts';
import { sentences } from '#shared/sentences.ts';
import { MutedText } from '../../../../components/controls/index.ts';
import { formatNumber, t, tp } from '../../../../i18n/index.ts';
import { clockText, timesText } from '../../formats.ts';
import { Change } from '../../parts/Change.tsx';
import type { StreamDetailProps } from '../StreamDetail.tsx';

/** The minutes in which chat went wild. */
export function ChatSpikes({ stream, before }: Pick<StreamDetailProps, 'stream' | 'before'>) {
  const { moments, startedAt } = stream;
  if (moments.length === 0) {
    // The second sentence is null or false when there is no earlier stream or it had no spikes
    // either.
    return (
      <MutedText center>
        {sentences([
          t('No chat spikes yet. A spike is a minute with 3× the usual chat, and at least 20 messages.'),
          before && before.moments.length > 0 && t('Last stream had {n}.', { n: before.moments.length }),
        ])}
      </MutedText>
    );
  }
  // `at` and `startedAt` are on the same clock, so their difference is how far into the stream a
  // spike came. `at` is also the key, so no two moments may share it.
  return (
    <>
      {before && (
        <p className="sd-hint">
          {tp(moments.length, '{count} moment detected', '{count} moments detected')}{' '}
          <Change by={moments.length - before.moments.length} label={t('vs. last')} />
        </p>
      )}
      <ul className="stats-rows">
        {moments.map(({ at, count, intensity }) => (
          <li key={at} className="stats-row">
            <b>{clockText(at)}</b>
            <span className="sd-hint">{clockTime(at - startedAt)}</span>
            <span className="stats-row-end">
              {t('{n} chats/min', { n: formatNumber(count) })} ·{' '}
              {t('{x}× normal', { x: timesText(intensity) })}
            </span>
          </li>
        ))}
      </ul>
    </>
  );
}
