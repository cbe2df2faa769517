/*
 * Draws the head of a page: a choice of time ranges and, where numbers are given, their age with a
 * refresh button. The range belongs to the caller, which hears of a choice through onChoose.
 * Refreshing goes through the numbers' own request unless the caller passes its own state and
 * handler.
 */
import { RefreshCw } from 'lucide-react';
import { IconButton, SegmentedControl } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { timeAgoShort } from '../../../i18n/times.ts';
import { useTick } from '../../../overlay/useTick.ts';
import type { NumbersAsked } from '../data.ts';
import { MINUTE } from '../formats.ts';

interface RangeHeadProps<Range extends string> {
  range: Range;
  /**
   * The order of the keys is the order of the choices. Each span is translated while drawing.
   */
  ranges: Readonly<Record<Range, { span: string }>>;
  onChoose: (range: Range) => void;
  /** Left out while they come by themselves. */
  numbers?: NumbersAsked;
  /**
   * This and onRefresh replace what numbers would supply, for a page that has more to fetch than
   * those. Without numbers neither has an effect, as the button isn't drawn.
   */
  isRefreshing?: boolean;
  onRefresh?: () => void;
}

/** Which time a page looks back on, and how old the platforms' numbers on it are. */
export function RangeHead<Range extends string>({
  range,
  ranges,
  onChoose,
  numbers,
  isRefreshing = numbers?.isAsking,
  onRefresh = numbers?.refresh,
}: RangeHeadProps<Range>) {
  // The age is worked out while drawing, so without a regular redraw "Updated …" would stand still
  // on an open page.
  useTick(MINUTE);
  const fetchedAt = numbers?.value?.oldestFetchedAt;
  return (
    <div className="stats-head">
      <SegmentedControl
        ariaLabel={t('Time to look back on')}
        value={range}
        options={(Object.keys(ranges) as Range[]).map(value => ({ value, label: t(ranges[value].span) }))}
        onChange={onChoose}
      />
      {numbers && (
        <span>
          {fetchedAt ? (
            <span className="sd-hint">{t('Updated {ago}', { ago: timeAgoShort(fetchedAt) })}</span>
          ) : null}
          <IconButton
            icon={RefreshCw}
            title={t(
              'Numbers come straight from Twitch, YouTube and Kick and are kept for 30 minutes. Refresh fetches them again now.',
            )}
            ariaLabel={t('Refresh')}
            aria-busy={isRefreshing}
            onClick={onRefresh}
          />
        </span>
      )}
    </div>
  );
}
