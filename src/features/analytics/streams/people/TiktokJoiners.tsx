/*
 * Shows how many TikTok joiners there were, how many of them chatted, and the rate between the
 * two, each with its change since the stream before when there is one. All numbers come from the
 * two stream objects, so nothing is loaded.
 */
import { formatNumber, t, tp } from '../../../../i18n/index.ts';
import { percentText } from '../../formats.ts';
import { Change } from '../../parts/Change.tsx';
import { StatTile, StatTiles } from '../../parts/StatTile.tsx';
import type { Stream } from '../../stream.ts';
import type { StreamDetailProps } from '../StreamDetail.tsx';

/**
 * Without joiners the rate is 0 and not NaN.
 */
const rateOf = ({ tiktokJoiners, tiktokJoinersChatted }: Stream) =>
  tiktokJoiners > 0 ? tiktokJoinersChatted / tiktokJoiners : 0;

/** How many of those who came in on TikTok said something. */
export function TiktokJoiners({ stream, before }: Pick<StreamDetailProps, 'stream' | 'before'>) {
  // Takes a function so that the same reading is applied to both streams before subtracting.
  const change = (count: (stream: Stream) => number, form?: 'percent') =>
    before && <Change by={count(stream) - count(before)} form={form} label={t('vs. last')} />;
  // Rates are rounded to whole percents before they are compared: 8 of 30 becomes 0.27, and
  // against 0.2 the change is about 0.07. The closing sentence needs at least one joiner last
  // time.
  return (
    <>
      <StatTiles>
        <StatTile label={t('Joiners')} value={stream.tiktokJoiners}>
          {change(({ tiktokJoiners }) => tiktokJoiners)}
        </StatTile>
        <StatTile label={t('Chatted')} value={stream.tiktokJoinersChatted}>
          {change(({ tiktokJoinersChatted }) => tiktokJoinersChatted)}
        </StatTile>
        <StatTile label={t('Chatted %')} value={percentText(rateOf(stream))}>
          {change(one => Math.round(rateOf(one) * 100) / 100, 'percent')}
        </StatTile>
      </StatTiles>
      {before && before.tiktokJoiners > 0 && (
        <p className="sd-hint">
          {tp(
            before.tiktokJoiners,
            'Last stream: {count} joiner, {chatted} chatted ({pct}% conversion).',
            'Last stream: {count} joiners, {chatted} chatted ({pct}% conversion).',
            {
              chatted: formatNumber(before.tiktokJoinersChatted),
              pct: Math.round(rateOf(before) * 100),
            },
          )}
        </p>
      )}
    </>
  );
}
