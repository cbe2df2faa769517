import './analytics.css';
import { CalendarClock, MessageSquareText, Users } from 'lucide-react';
import { MutedText } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { type NumbersAsked, type Streams, usePlatformNumbers, useStreams } from './data.ts';
import { STREAMS_TAB } from './open.ts';
import { OverviewPage } from './overview/OverviewPage.tsx';
import { FirstStream } from './parts/FirstStream.tsx';
import { useTop } from './parts/useTop.ts';
import { AiSettings } from './streams/AiSettings.tsx';
import { StreamsPage } from './streams/StreamsPage.tsx';

interface Shared {
  streams: Streams;
  numbers: NumbersAsked;
}

/** Nothing was streamed, and no platform tells of its own. Unknown as long as one of them hasn't answered. */
function isFirstDay({ streams, numbers }: Shared): boolean | null {
  if (streams.value === null || streams.value.length > 0) return false;
  if (numbers.value === null) return numbers.error ? false : null;
  const { twitch, youtube, kick } = numbers.value;
  return ![twitch, youtube, kick].some(one => 'connected' in one && one.connected);
}

function Overview(shared: Shared) {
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

const PastStreams = (shared: Shared) => (
  <>
    <StreamsPage {...shared} />
    <AiSettings />
  </>
);

/** What the pages of the analytics share: it stays while the streamer goes from one to the next. */
export default function AnalyticsPage({ tab }: { tab: string }) {
  const shared = { streams: useStreams(), numbers: usePlatformNumbers() };
  const top = useTop(tab);
  return (
    <div ref={top} key={tab} className="analytics">
      {tab === STREAMS_TAB ? <PastStreams {...shared} /> : <Overview {...shared} />}
    </div>
  );
}
