/*
 * Renders rows that live in a store outside React, handed in through the lists prop. The store's
 * subscribe says when to look again and its shown gives the rows of the moment. With no rows a
 * hint takes the place of the list.
 */
import { useSyncExternalStore } from 'react';
import { valueWords } from '#shared/amountWords.ts';
import { giverName } from '#shared/giverName.ts';
import { isTipService } from '#shared/platforms/list.ts';
import { toText } from '#shared/settings/rules.ts';
import { PlatformIcon, StatusPill } from '../../../components/controls/index.ts';
import { pageWords, t } from '../../../i18n/index.ts';
import { eventMark } from '../../../overlay/eventMarks.ts';
import type { DockLists } from '../lists.ts';

/** Follows, subs, gifts and raids, the newest first. */
export function EventsDock({ lists: { events } }: { lists: DockLists }) {
  // React compares what shown returns by identity, so it has to give the same array until
  // something changes, or the dock would render without end. Both functions are passed without
  // their object and cannot count on "this".
  const rows = useSyncExternalStore(events.subscribe, events.shown);
  if (rows.length === 0)
    return (
      <p className="sd-hint sd-empty">
        {t('No events yet. Follows, subs, gifts and raids land here as they happen.')}
      </p>
    );
  // toReversed makes a copy. Turning the array round in place would change the very rows that the
  // store holds.
  return (
    <ul>
      {rows.toReversed().map(row => {
        const { id, platform, user } = row;
        return (
          <li key={id} className="dock-event">
            {!isTipService(platform) && <PlatformIcon platform={platform} size={16} />}
            <bdi translate="no">{giverName(toText(user), t)}</bdi>
            <StatusPill tone="warning" dot={false}>
              {eventMark(row)}
            </StatusPill>
            <span>{valueWords(row, pageWords)}</span>
          </li>
        );
      })}
    </ul>
  );
}
