import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { toText } from '#shared/settings/rules.ts';
import { readRows } from '../../viewers/eventLog.ts';
import type { PeopleNames } from '../../viewers/whoIsNoViewer.ts';

/** Part of an evening, or all of it. Plain, so that it reaches other threads. */
export interface StreamWindow {
  folder: string;
  from: number;
  to: number;
  /** In lower case; empty for every channel. */
  channel: string;
  /** Who is no viewer. */
  names: PeopleNames;
}

/** Chat is no event here. */
export const isChat = ({ t }: MetricsEventRow) => t === 'chat';
export const personOf = ({ p, u, id }: MetricsEventRow) => ({ platform: p, user: u, userId: toText(id) });

/** The rows in pieces, of one platform where one is named. */
export async function* piecesOf({ folder, from, to, channel }: StreamWindow, platform = '') {
  for await (const rows of readRows(folder, { from, to })) {
    yield rows.filter(({ s, p }) => !(channel && s && s !== channel) && (!platform || p === platform));
  }
}

export async function eachRow(window: StreamWindow, visit: (row: MetricsEventRow) => void) {
  for await (const rows of piecesOf(window)) rows.forEach(visit);
}
