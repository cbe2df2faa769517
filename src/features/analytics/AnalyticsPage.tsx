/*
 * Shows one of the analytics pages, chosen by `tab`, and holds what has to outlast a change of
 * tab: the two answers, the choice on the growth page and the viewer who is open. The overview and
 * the growth page get both answers and first put them through one check, which picks between a
 * loading text, an introduction and the real page. The other two tabs skip that check. The open
 * viewer can be set by an event from elsewhere or by the viewers page, and both end in the same
 * state.
 */
import './analytics.css';
import { CalendarClock, ChartColumn, MessageSquareText, Users } from 'lucide-react';
import { useEffect, useState } from 'react';
import { MutedText } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { listen } from '../../services/pageEvents.ts';
import { type NumbersAsked, type Streams, usePlatformNumbers, useStreams } from './data.ts';
import { type GrowthChoice, GrowthPage, type GrowthPageProps } from './growth/GrowthPage.tsx';
import { STREAMS_TAB, VIEWERS_TAB, type Viewer } from './open.ts';
import { OverviewPage } from './overview/OverviewPage.tsx';
import { FirstStream } from './parts/FirstStream.tsx';
import { useTop } from './parts/useTop.ts';
import { AiSettings } from './streams/AiSettings.tsx';
import { StreamsPage } from './streams/StreamsPage.tsx';
import { createNotes } from './viewers/notes.ts';
import { ViewersPage } from './viewers/ViewersPage.tsx';

interface Shared {
  streams: Streams;
  numbers: NumbersAsked;
}

/** Nothing was streamed, and no platform tells of its own. Unknown as long as one of them hasn't answered. */
function isFirstDay({ streams, numbers }: Shared): boolean | null {
  // One remembered stream settles it, whatever the platforms answer.
  if (streams.value === null || streams.value.length > 0) return false;
  // If the platforms couldn't be asked, the real page is shown, as waiting for an answer that
  // failed would leave the loading text up.
  if (numbers.value === null) return numbers.error ? false : null;
  const { twitch, youtube, kick } = numbers.value;
  return ![twitch, youtube, kick].some(one => 'connected' in one && one.connected);
}

function Overview(shared: Shared) {
  // Null has to be told apart before the test below, which would take it for "not the first day".
  const isFirst = isFirstDay(shared);
  if (isFirst === null) return <MutedText center>{t('Loading…')}</MutedText>;
  if (!isFirst) return <OverviewPage {...shared} />;
  return (
    <FirstStream
      title={t('This page fills in after your first stream')}
      body={t('Go live once and Sendaro starts keeping track for you. Nothing to set up.')}
      points={[
        { icon: MessageSquareText, text: t('How busy your chat was, and when') },
        { icon: Users, text: t('Who came back, and who was new') },
        { icon: CalendarClock, text: t('What to try next time') },
      ]}
    />
  );
}

function Growth({ choice, onChoose, ...shared }: Shared & Pick<GrowthPageProps, 'choice' | 'onChoose'>) {
  const isFirst = isFirstDay(shared);
  if (isFirst === null) return <MutedText center>{t('Loading…')}</MutedText>;
  if (!isFirst) return <GrowthPage {...shared} choice={choice} onChoose={onChoose} />;
  return (
    <FirstStream
      title={t('Your growth shows up after your first stream')}
      body={t(
        'This page tracks how your channel changes over time. Go live once and it starts filling in by itself.',
      )}
      points={[
        { icon: ChartColumn, text: t('Followers, chats and hours, week by week') },
        { icon: CalendarClock, text: t('The hours you stream') },
        { icon: Users, text: t('Where your chat comes from') },
      ]}
    />
  );
}

const PastStreams = (shared: Shared) => (
  <>
    <StreamsPage {...shared} />
    <AiSettings />
  </>
);

const GROWTH_TAB = 'analyticsGrowth';
/** Another language makes every component anew; what was typed outlives them. */
const notes = createNotes();

/** What the pages of the analytics share: it stays while the streamer goes from one to the next. */
export default function AnalyticsPage({ tab }: { tab: string }) {
  // Asked here and not in the pages, so going to another tab keeps the answers at hand.
  const shared = { streams: useStreams(), numbers: usePlatformNumbers() };
  const [growth, setGrowth] = useState<GrowthChoice>({ range: '90d', metric: null });
  const [viewer, setViewer] = useState<Viewer | null>(null);
  // What `listen` returns ends the listening when the page goes. Until then the viewer is set on
  // whichever tab is shown, and is there once the viewers page opens.
  useEffect(() => listen('analytics:open-viewer', setViewer), []);
  const top = useTop(tab);
  // The `key` makes React build the page anew for each tab, so state inside a page is lost when
  // leaving it. A tab that matches none of the three names shows the overview.
  return (
    <div ref={top} key={tab} className="analytics">
      {tab === STREAMS_TAB ? (
        <PastStreams {...shared} />
      ) : tab === GROWTH_TAB ? (
        <Growth {...shared} choice={growth} onChoose={setGrowth} />
      ) : tab === VIEWERS_TAB ? (
        <ViewersPage numbers={shared.numbers} notes={notes} viewer={viewer} onOpen={setViewer} />
      ) : (
        <Overview {...shared} />
      )}
    </div>
  );
}
