import './analytics.css';
import { usePlatformNumbers, useStreams } from './data.ts';
import { useTop } from './parts/useTop.ts';
import { AiSettings } from './streams/AiSettings.tsx';
import { StreamsPage } from './streams/StreamsPage.tsx';

/** What the pages of the analytics share: it stays while the streamer goes from one to the next. */
export default function AnalyticsPage({ tab }: { tab: string }) {
  const streams = useStreams();
  const numbers = usePlatformNumbers();
  const top = useTop(tab);
  return (
    <div ref={top} key={tab} className="analytics">
      <StreamsPage streams={streams} numbers={numbers} />
      <AiSettings />
    </div>
  );
}
