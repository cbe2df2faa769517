/*
 * Puts together what sums up a stream: its health report if there are problems, the AI text, a row
 * of counts and the timeline. The tiles are built from `STATS`, where an entry joins a count to
 * the tab that a click opens and to the key it is compared by. The comparison comes from
 * `usualPace.ts`, which may decline to give one, and then the tile shows the bare count.
 */
import { alertsOf, subsOf } from '#shared/alertCounts.ts';
import { msg, t } from '../../../../i18n/index.ts';
import { ReportCard } from '../../../relay/index.ts';
import { Change } from '../../parts/Change.tsx';
import { StatTile, StatTiles } from '../../parts/StatTile.tsx';
import type { Stream } from '../../stream.ts';
import { type Compared, comparedWithUsual } from '../../usualPace.ts';
import { problemsOf } from '../rows.ts';
import type { DetailTab, StreamDetailProps } from '../StreamDetail.tsx';
import { AiSummary } from './AiSummary.tsx';
import { OverTheStream } from './OverTheStream.tsx';

/**
 * `key` selects the counter that the usual pace was built with, while `count` gives the number on
 * the tile. Both must measure the same thing, or the percentage would belong to another number.
 */
interface Stat {
  key: Compared;
  label: string;
  tab: DetailTab;
  tip?: string;
  count: (stream: Stream) => number;
}
/**
 * Tiles stand in this order, and the first one is drawn as the main tile.
 */
const STATS: readonly Stat[] = [
  { key: 'chats', label: msg('Chats'), tab: 'chat', count: ({ chats }) => chats },
  { key: 'uniqueChatters', label: msg('Chatters'), tab: 'people', count: one => one.uniqueChatters },
  {
    key: 'firstTimeChatters',
    label: msg('First-timers'),
    tab: 'people',
    count: one => one.firstTimeChatters,
  },
  {
    key: 'alerts',
    label: msg('Alerts'),
    tab: 'people',
    tip: msg('Subs, follows, raids, cheers, tips, redeems, Super Chats, shares and new members'),
    count: alertsOf,
  },
  {
    key: 'gifts',
    label: msg('Gifts'),
    tab: 'people',
    tip: msg('Gifts with coins. Gifted subs count as subs.'),
    count: ({ gifts }) => gifts,
  },
  { key: 'subs', label: msg('Subs'), tab: 'people', count: subsOf },
];
/** A smaller change is chance. */
const FLAT = 0.05;

/** The numbers of a stream, each the door to what is behind it. */
export function SummaryTab(props: StreamDetailProps & { onTab: (tab: DetailTab) => void }) {
  const { stream, report, before, usual, isRebuilt, onChanged, onTab } = props;
  return (
    <>
      {report && problemsOf(report) > 0 && <ReportCard title={t('Stream health')} report={report} />}
      {!isRebuilt && <AiSummary stream={stream} onChanged={onChanged} />}
      <section className="ui-card sd-stack">
        <StatTiles>
          {STATS.map(({ key, label, tab, tip, count }, index) => {
            // With a usual 40 chats an hour, a stream of 2 hours is expected to get 80, so 100
            // chats give 100 / 80 - 1 = 0.25. The result is null for a live stream, for fewer than
            // 5 expected, and without a usual pace, which is why `usual!` holds further down.
            const compared = comparedWithUsual(stream, usual, key);
            return (
              <StatTile
                key={key}
                isMain={index === 0}
                label={t(label)}
                tip={tip && t(tip)}
                value={count(stream)}
                onClick={() => onTab(tab)}
              >
                {compared && (
                  <Change
                    by={compared.change}
                    form="percent"
                    flat={FLAT}
                    title={t(
                      'What a stream this long usually gets: your typical per-hour rate over your last {n} streams',
                      { n: usual!.count },
                    )}
                  />
                )}
              </StatTile>
            );
          })}
        </StatTiles>
        {!usual && !stream.isLive && (
          <p className="sd-hint">
            {t('After a few more streams, each number shows how it compares with your usual.')}
          </p>
        )}
      </section>
      <OverTheStream stream={stream} before={before} />
    </>
  );
}
