import type { RecentEvent, ShownMessage } from '#shared/contract/hub.ts';
import { EVENT_FILTERS } from '#shared/eventFilters.ts';
import type { Settings } from '#shared/settings/index.ts';
import { toText } from '#shared/settings/rules.ts';
import { createRush } from '../../../overlay/rush.ts';

export type EventList = Settings['eventList'];

export interface EventRow extends Omit<RecentEvent, 'at'> {
  /** Came while the page was open and few others did, and makes an entrance. */
  isFresh?: boolean;
}

const MOST = 40;
const CLASSES: ReadonlySet<string> = new Set(EVENT_FILTERS.map(({ key }) => key));
const rush = createRush();
let lastId = 0;

/** The row of a live event; null for what the list doesn't know, such as likes. */
export function rowOf(message: ShownMessage): EventRow | null {
  const { eventClass = '', platform, quantity = 1, money = null, giftName, simulated, _test } = message;
  const user = toText(message.user).trim();
  if (message.kind !== 'event' || !CLASSES.has(eventClass) || !user) return null;
  lastId += 1;
  return {
    // Also two copies of one event are two rows.
    id: `live-${lastId}`,
    platform,
    eventClass,
    user,
    quantity,
    money,
    detail: toText(giftName) || (eventClass === 'raid' ? toText(message.value) : ''),
    isFresh: !rush.isOn(1, performance.now()),
    ...((simulated || _test) && { test: true }),
  };
}

/** Newest first. */
export const withRow = (rows: readonly EventRow[], row: EventRow): readonly EventRow[] =>
  [row, ...rows].slice(0, MOST);

const sample = (
  platform: string,
  eventClass: string,
  user: string,
  rest: Partial<EventRow> = {},
): EventRow => ({
  id: `sample-${eventClass}`,
  platform,
  eventClass,
  user,
  quantity: 1,
  money: null,
  detail: '',
  ...rest,
});
const SAMPLES: readonly EventRow[] = [
  sample('twitch', 'gift_sub', 'SubGifter', { quantity: 5 }),
  sample('tiktok', 'virtual_gift', 'GiftSender', {
    quantity: 12,
    money: { value: 12, unit: 'coins', currency: null },
    detail: 'Rose',
  }),
  sample('youtube', 'superchat', 'ChatPatron', { money: { value: 10, unit: 'currency', currency: 'USD' } }),
  sample('kick', 'follow', 'FreshFollower'),
  sample('twitch', 'cheer', 'CheerMaker', { money: { value: 500, unit: 'bits', currency: null } }),
  sample('twitch', 'raid', 'RaidLeader', { detail: '128' }),
];

/** What the streamer wants to see, before the list is cut to its length. */
export function wantedRows(
  rows: readonly EventRow[],
  { types }: Pick<EventList, 'types'>,
  { isLive, isPreview }: { isLive: boolean; isPreview: boolean },
) {
  const isWanted = ({ eventClass }: EventRow) => CLASSES.has(eventClass) && types[eventClass] !== false;
  const wanted = rows.filter(isWanted).filter(({ test }) => !test || !isLive || isPreview);
  const hasSamples = isPreview && wanted.every(({ test }) => test);
  return { rows: hasSamples ? [...wanted, ...SAMPLES.filter(isWanted)] : wanted, hasSamples };
}
