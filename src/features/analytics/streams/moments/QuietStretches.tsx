/*
 * Shows how long chat went quiet: a verdict, three tiles and a bar for each band of gap lengths.
 * `gapsOf` does the counting, and its one result feeds the verdict, two of the tiles and the bars,
 * so they agree with each other. The longest silence and its time come straight from the stream.
 */
import { clockTime } from '#shared/clockTime.ts';
import { MutedText } from '../../../../components/controls/index.ts';
import { formatNumber, t, tp } from '../../../../i18n/index.ts';
import { clockText, gapText, percentText } from '../../formats.ts';
import { Change } from '../../parts/Change.tsx';
import { StatTile, StatTiles } from '../../parts/StatTile.tsx';
import type { StreamDetailProps } from '../StreamDetail.tsx';
import { gapsOf } from './gaps.ts';

/**
 * Checks the worst case first, so the order matters: with `dead` at 1 and `long` at 4, only the
 * dead air is mentioned. The parameter type leaves out the empty result of `gapsOf`, which the
 * caller has to rule out before.
 */
function verdictOf({ dead, long }: NonNullable<ReturnType<typeof gapsOf>>) {
  if (dead > 0) {
    return {
      tone: 'danger',
      text: tp(
        dead,
        '{count} stretch of dead air over 5 minutes: worth scrubbing the VOD around those moments.',
        '{count} stretches of dead air over 5 minutes: worth scrubbing the VOD around those moments.',
      ),
    };
  }
  // Reached only without dead air, which is why the text can say that chat otherwise kept pace.
  if (long > 0) {
    return {
      tone: 'warning',
      text: tp(
        long,
        '{count} quiet patch over 2 minutes. Otherwise chat kept pace.',
        '{count} quiet patches over 2 minutes. Otherwise chat kept pace.',
      ),
    };
  }
  return { tone: 'success', text: t('Chat stayed engaged: no significant breaks.') };
}

/** How long chat went quiet. */
export function QuietStretches({ stream, before }: Pick<StreamDetailProps, 'stream' | 'before'>) {
  const gaps = gapsOf(stream);
  // No result has two texts: one for a stream that has buckets but not enough in them to show, one
  // for a stream without any buckets.
  if (!gaps) {
    return (
      <MutedText center>
        {stream.gapBuckets.length > 0
          ? t('No quiet stretches to show yet. This fills in once chat has a few messages.')
          : t('No gaps yet. This shows how long chat goes quiet between messages.')}
      </MutedText>
    );
  }
  const { bands, typical, long } = gaps;
  // The fullest band sets the scale: counts of 40 and 10 give bars of 100% and 25%. The text
  // beside a bar shows `share` instead, so the two can differ. At least one band must have a count
  // above 0, as the bars divide by this.
  const most = Math.max(...bands.map(({ count }) => count));
  const verdict = verdictOf(gaps);
  // A `longestGapAt` of 0 means there is no time to show, and the line with the clock is left out.
  // A typical gap that begins at 0 reads as an upper bound: 0 to 5 becomes `< 5s`, while 5 to 15
  // becomes `5 to 15s`.
  return (
    <>
      <p className="quiet-verdict">
        <span className="sd-dot" data-tone={verdict.tone} /> {verdict.text}
      </p>
      <StatTiles>
        <StatTile label={t('Longest silence')} value={gapText(stream.longestGapMs)}>
          {stream.longestGapAt > 0 && (
            <span title={t('When it ended, and how far into the stream')}>
              {t('until {time}', { time: clockText(stream.longestGapAt) })} ·{' '}
              {clockTime(stream.longestGapAt - stream.startedAt)}{' '}
            </span>
          )}
          {before && (
            <Change by={stream.longestGapMs - before.longestGapMs} form="gap" isBad label={t('vs. last')} />
          )}
        </StatTile>
        <StatTile
          label={t('Typical gap')}
          value={
            typical.from === 0
              ? t('< {n}s', { n: typical.to })
              : t('{low} to {high}s', { low: typical.from, high: typical.to })
          }
        />
        <StatTile label={t('Quiet over 2 min')} value={long} />
      </StatTiles>
      <ul className="quiet-bands">
        {bands.map(({ label, range, tone, count, share }) => (
          <li key={label} data-tone={tone}>
            <b>{t(label)}</b>
            <span className="sd-hint">{t(range)}</span>
            <i style={{ '--share': `${(count / most) * 100}%` }} />
            <span>
              {formatNumber(count)} · {percentText(share)}
            </span>
          </li>
        ))}
      </ul>
    </>
  );
}
