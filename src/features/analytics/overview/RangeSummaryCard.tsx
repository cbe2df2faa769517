/*
 * Sums up the range in a headline and a row of tiles, each with its change against the range
 * before and, given enough streams, a small line. The tiles are described as data first: a tile's
 * name picks its value from the totals of both ranges and from the series, and its write function
 * formats both numbers alike. Compare and toneOf share one threshold, so the arrow and the color
 * of the line agree.
 */
import { formatNumber, t } from '../../../i18n/index.ts';
import { Sparkline } from '../charts/Sparkline.tsx';
import { durationText, HOUR, moneyText } from '../formats.ts';
import { StatTile, StatTiles } from '../parts/StatTile.tsx';
import type { Labels } from './ranges.ts';
import { type Beside, summarySentences } from './summarySentences.ts';
import type { Series, Totals } from './totals.ts';
import { useNewFollowers } from './useNewFollowers.ts';

/** A smaller difference is none. */
const NOTABLE = 0.05;
/** With fewer, a line would only show when they were. */
const STREAMS_FOR_LINES = 5;

interface CompareProps {
  now: number;
  earlier: number;
  before: string;
  /**
   * Formats only the earlier number here; the tile has already written the present one.
   */
  write: (value: number) => string;
  /** Tells the difference itself, for small counts. */
  isAbsolute?: boolean;
}

/** A number beside that of the range before. */
function Compare({ now, earlier, before, write, isAbsolute }: CompareProps) {
  // Must come first, as the next line divides by earlier.
  if (earlier === 0) return <span title={t('None in {before}', { before })}>{t('none before')}</span>;
  // A fraction: 120 against 100 gives 0.2 and reads "↑ 20%", while 103 against 100 falls under
  // NOTABLE and reads "about the same". The threshold stays relative for absolute counts too: 3
  // against 5 is -0.4 and reads "↓ 2".
  const change = now / earlier - 1;
  const by = isAbsolute
    ? formatNumber(Math.abs(now - earlier))
    : t('{pct}%', { pct: formatNumber(Math.round(Math.abs(change) * 100)) });
  return (
    <span title={t('Compared with {before}', { before })}>
      {Math.abs(change) < NOTABLE ? (
        t('about the same')
      ) : (
        <span className="stats-change" data-tone={change > 0 ? 'good' : 'bad'}>
          {change > 0 ? '↑' : '↓'} {by}
        </span>
      )}{' '}
      {t('vs {n}', { n: write(earlier) })}
    </span>
  );
}

/**
 * No tone without an earlier number, which also avoids dividing by 0.
 */
const toneOf = (now: number, earlier: number) =>
  earlier > 0 && Math.abs(now / earlier - 1) >= NOTABLE ? (now > earlier ? 'up' : 'down') : undefined;

const count = (value: number) => formatNumber(value);
/**
 * The totals hold hours but durationText takes milliseconds: 2.5 hours go in as 9,000,000.
 */
const hours = (value: number) => durationText(value * HOUR);

interface Tile {
  /**
   * Each name must be a key of both Totals and Series, because the tiles are looked up by it.
   */
  name: 'follows' | 'chats' | 'hours' | 'earned' | 'streams';
  label: string;
  tip?: string;
  write: (value: number) => string;
  /** Instead of the number itself. */
  value?: string;
  isAbsolute?: boolean;
}

interface RangeSummaryCardProps {
  now: Totals;
  beside: Beside;
  series: Series;
  labels: Labels;
  isLoading: boolean;
  /** Without an answer nobody knows of followers and money. */
  isKnown: boolean;
}

/** One sentence on how it went, and the numbers behind it. */
export function RangeSummaryCard({ now, beside, series, labels, isLoading, isKnown }: RangeSummaryCardProps) {
  // Can be empty after loading as well; the headline then says that nothing was streamed.
  const said = isLoading ? null : summarySentences(now, beside, labels);
  const { earlier } = beside;
  // A range before without streams and chats counts as none, so no tile is compared with it.
  const before = earlier && earlier.streams + earlier.chats > 0 ? earlier : null;
  const newFollowers = useNewFollowers()(now.follows);
  // Earnings in either range keep the tile, so a drop from $20 to nothing is still seen. Otherwise
  // the number of streams takes its place.
  const hasEarned = now.earned + (earlier?.earned ?? 0) > 0;
  // An entry that is false is filtered out before drawing. newFollowers is spread after tip, so a
  // tip of its own replaces the general one.
  const tiles: (Tile | false)[] = [
    isKnown && {
      name: 'follows',
      label: t('New followers'),
      tip: t("Who followed while Sendaro was open. Growth has the platforms' own counts."),
      write: count,
      ...newFollowers,
      isAbsolute: true,
    },
    { name: 'chats', label: t('Chats'), write: count },
    { name: 'hours', label: t('Hours live'), write: hours },
    hasEarned
      ? { name: 'earned', label: t('Earned'), write: moneyText }
      : { name: 'streams', label: t('Streams'), write: count, isAbsolute: true },
  ];

  return (
    <section className="ui-card overview-summary">
      <div>
        <h2>{said?.headline ?? (isLoading ? t('Loading…') : t('Nothing streamed in this range yet.'))}</h2>
        {said && <p>{said.body}</p>}
      </div>
      <StatTiles>
        {tiles
          .filter(tile => tile !== false)
          .map(({ name, label, tip, write, value = write(now[name]), isAbsolute }) => (
            <StatTile key={name} isMain label={label} tip={tip} value={isLoading ? '…' : value}>
              {!isLoading && before && now[name] + before[name] > 0 && (
                <Compare
                  write={write}
                  isAbsolute={isAbsolute}
                  now={now[name]}
                  earlier={before[name]}
                  before={labels.before}
                />
              )}
              {!isLoading && now.streams >= STREAMS_FOR_LINES && (
                <Sparkline values={series[name]} tone={toneOf(now[name], before?.[name] ?? 0)} />
              )}
            </StatTile>
          ))}
      </StatTiles>
    </section>
  );
}
