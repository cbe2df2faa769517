import type { CheckItem } from '../../checkItem.ts';

/** What the streamer should know before going live. */
export interface RelayCheckItem extends CheckItem {
  level: 'fix' | 'warn' | 'info';
  /**
   * What the item's button does: switch the relay on, point OBS at it, get the OBS plugin, or show how OBS is set up.
   * The cloud also leads to the account.
   */
  action: 'enable' | 'point-obs' | 'plugin-download' | 'obs-setup' | 'account' | null;
  /** The streamer may hide it for good. */
  hideable?: true;
  /** Only where OBS must be closed first. Null where that can't be told. */
  obsOpen?: boolean | null;
}

export const checkItem = (
  level: RelayCheckItem['level'],
  id: string,
  title: string,
  detail = '',
  action: RelayCheckItem['action'] = null,
): RelayCheckItem => ({ level, id, title, detail, action });

const LEVELS = ['fix', 'warn', 'info'] as const;

/** The most urgent first; within a level they keep their order. */
export const sortItems = (items: readonly RelayCheckItem[]) =>
  LEVELS.flatMap(level => items.filter(item => item.level === level));
