import { verbatim } from '#shared/msg.ts';
import { Sample } from '../../../components/page/index.ts';
import { DAY, HOUR } from '../formats.ts';
import type { StreamRow } from './rows.ts';
import { StreamCard } from './StreamCard.tsx';

const STREAMS: readonly [title: string, hours: number][] = [
  [verbatim('The last level, at last'), 3.2],
  [verbatim('Chat picks the game'), 2.5],
  [verbatim('Slow Sunday with tea'), 4],
  [verbatim('Ranked until I win once'), 1.8],
  [verbatim('Building the castle'), 3.5],
  [verbatim('First try of the new map'), 2.2],
];

const rows = (): StreamRow[] =>
  STREAMS.map(([title, hours], index) => {
    const startedAt = Date.now() - (index + 1) * 3 * DAY;
    const span = { startedAt, endedAt: startedAt + hours * HOUR };
    return { key: title, title, ...span, stream: null, video: null, report: null };
  });

/** How the list will look. */
export const SampleStreams = () => (
  <Sample>
    <ul className="stream-grid" translate="no">
      {rows().map(row => (
        <StreamCard
          key={row.key}
          row={row}
          usual={null}
          isRepeated={false}
          onOpen={() => {}}
          onDelete={() => {}}
        />
      ))}
    </ul>
  </Sample>
);
