import type { SavedVideo, TwitchVideo } from '#shared/contract/platformNumbers.ts';
import type { AfterStreamReport } from '#shared/contract/relayReport.ts';
import type { StreamListRow } from '#shared/contract/streamAnalytics.ts';
import { wasTroubled } from '#shared/relay/reportTrouble.ts';
import { searchLetters } from '#shared/searchLetters.ts';
import { msg } from '../../../i18n/index.ts';
import { fullDate, streamDate } from '../formats.ts';
import { endOf, titleOf } from '../stream.ts';

export type StreamVideo = (TwitchVideo | SavedVideo) & {
  /** Its place by views among those that Twitch still has. */
  rank?: { place: number; of: number };
};

export const isDeleted = (video: StreamVideo) => 'gone' in video && video.gone;

/** What stands in the list: a stream, or a video of one that the app didn't see. */
export interface StreamRow {
  key: string;
  title: string;
  startedAt: number;
  /** 0 while it runs. */
  endedAt: number;
  stream: StreamListRow | null;
  video: StreamVideo | null;
  /** How the simulcast went. */
  report: AfterStreamReport | null;
}

/** Platforms that failed, dropped out in between, or never had the stream. */
export const problemsOf = ({ platforms }: AfterStreamReport) => platforms.filter(wasTroubled).length;

/** A simulcast that ran beside a stream for longer was its own. */
const SAME_STREAM_MS = 60_000;

type Span = Pick<StreamRow, 'startedAt' | 'endedAt'>;

const spanOf = ({ createdAt, durationSec }: StreamVideo): Span => {
  const startedAt = createdAt ? Date.parse(createdAt) : 0;
  return { startedAt, endedAt: startedAt + durationSec * 1000 };
};
const overlap = (a: Span, b: Span) => Math.min(endOf(a), endOf(b)) - Math.max(a.startedAt, b.startedAt);

function ranked(videos: readonly TwitchVideo[]): StreamVideo[] {
  const counts = videos.map(({ viewCount }) => viewCount).sort((a, b) => b - a);
  return videos.map(video => ({
    ...video,
    rank: { place: counts.indexOf(video.viewCount) + 1, of: counts.length },
  }));
}

/** Streams with their videos, and the videos that are left over, the newest first. */
export function streamRows(
  streams: readonly StreamListRow[],
  videos: readonly TwitchVideo[],
  savedVideos: readonly SavedVideo[],
  reports: readonly AfterStreamReport[] = [],
  /** When streams ran that the streamer has deleted: their videos don't bring them back. */
  deleted: readonly Span[] = [],
): StreamRow[] {
  const rows = streams.map((stream): StreamRow => {
    const { id, startedAt, endedAt } = stream;
    return { key: String(id), title: titleOf(stream), startedAt, endedAt, stream, video: null, report: null };
  });
  const alone: StreamRow[] = [];
  for (const video of [...ranked(videos), ...savedVideos]) {
    const span = spanOf(video);
    if (!(span.startedAt > 0)) continue;
    const [row] = rows
      .filter(one => overlap(one, span) > 0)
      .sort((a, b) => overlap(b, span) - overlap(a, span));
    const shared = row ? overlap(row, span) : 0;
    if (deleted.some(one => overlap(one, span) > shared)) continue;
    if (!row) {
      const key = `vod-${video.id}`;
      alone.push({ key, title: titleOf(video), ...span, stream: null, video, report: null });
    } else if (!row.video || overlap(row, span) > overlap(row, spanOf(row.video))) row.video = video;
  }
  const all = [...rows, ...alone].sort((a, b) => b.startedAt - a.startedAt);
  return all.map(row => ({
    ...row,
    report: reports.find(report => overlap(row, report) > SAME_STREAM_MS) ?? null,
  }));
}

export const holds = ({ stream }: StreamRow, id: number) =>
  stream !== null && (stream.id === id || Boolean(stream.parts?.includes(id)));

const lengthOf = (row: StreamRow) => endOf(row) - row.startedAt;
const chatsOf = ({ stream }: StreamRow) => stream?.chats ?? 0;

export const STREAM_SORTS = [
  { value: 'date', label: msg('Newest'), compare: null },
  {
    value: 'chats',
    label: msg('Most chats'),
    compare: (a: StreamRow, b: StreamRow) => chatsOf(b) - chatsOf(a),
  },
  {
    value: 'length',
    label: msg('Longest'),
    compare: (a: StreamRow, b: StreamRow) => lengthOf(b) - lengthOf(a),
  },
] as const;
export type StreamSort = (typeof STREAM_SORTS)[number]['value'];

const searchText = ({ title, startedAt, stream }: StreamRow) =>
  [title, stream?.game, streamDate(startedAt), fullDate(startedAt)].join(' ');

export function findRows(rows: readonly StreamRow[], query: string, sort: StreamSort) {
  const wanted = searchLetters(query.trim());
  const found = wanted ? rows.filter(row => searchLetters(searchText(row)).includes(wanted)) : rows;
  const compare = STREAM_SORTS.find(({ value }) => value === sort)?.compare;
  return compare ? found.toSorted(compare) : found;
}
