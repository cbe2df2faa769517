/*
 * Shows the chat feed as a compact list, with events among the lines. The rows live in a feed
 * outside React; the dock subscribes to it and draws a line for each row. The scroll position
 * decides whether the view keeps to the newest line, and the same answer goes back to the feed, so
 * that reading further back and the arrival of new rows work together. Lines are memoized, so a
 * new message doesn't redraw the ones already there.
 */
import { memo, useSyncExternalStore } from 'react';
import { valueWords } from '#shared/amountWords.ts';
import { giverName } from '#shared/giverName.ts';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { isTipService } from '#shared/platforms/list.ts';
import { isObject, toText } from '#shared/settings/rules.ts';
import { PlatformIcon } from '../../../components/controls/index.ts';
import { pageWords, t } from '../../../i18n/index.ts';
import { isEvent } from '../../../live/chat/list.ts';
import type { FeedRow } from '../../../live/feed.ts';
import { eventMark } from '../../../overlay/eventMarks.ts';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { ChatAvatar } from '../../chat/message/index.ts';
import { JumpToNewest, useHeldRows, useNewestEdge } from '../../chatWindows/newest/index.ts';
import type { DockLists } from '../lists.ts';

/**
 * A cap for each line, so a chatter with many badges doesn't push the name out of a narrow dock.
 */
const MOST_BADGES = 6;

/**
 * Takes badges as unknown and keeps only objects, as their shape isn't checked before this point.
 * The cap comes before the look at the address: if two of the first six have none, four pictures
 * are drawn, even when more badges follow.
 */
const Badges = ({ badges }: { badges: readonly unknown[] }) =>
  badges
    .filter(isObject)
    .slice(0, MOST_BADGES)
    .map((badge, index) => {
      const url = toText(badge.url);
      const name = toText(badge.set_id);
      // An empty address gives an empty string, which React draws as nothing, so no broken picture
      // appears.
      return url && <img key={index} src={url} alt={name} title={name} referrerPolicy="no-referrer" />;
    });

/**
 * Memo compares the row by reference. A changed message has to arrive as a new row object; one
 * changed in place would keep its old look.
 */
const Line = memo(({ row }: { row: FeedRow }) => {
  const { avatarUrl, platform, badges = [] } = row;
  // For an event the name goes through giverName with the page's own translation, while a plain
  // chat line shows the user as it came. Where either leaves nothing, the face and the name below
  // show "?".
  const user = isEvent(row) ? giverName(row.user ?? '', t) : row.user;
  // Filled when the row names a source channel, and then set small after the name; otherwise that
  // part is left out.
  const channel = toText(row.sourceChannelName);
  return (
    <li className="dock-line">
      <span className="dock-face">
        <ChatAvatar
          user={user || '?'}
          size={26}
          preferRoleIcon={false}
          background="transparent"
          src={avatarUrl}
        />
        {!isTipService(platform) && <PlatformIcon platform={platform} size={12} />}
      </span>
      <div translate="no">
        <span
          className="dock-name"
          style={{ '--own': platformDescriptor(platform).color ?? 'var(--accent-light)' }}
        >
          <Badges badges={badges as unknown[]} />
          <bdi>
            {user || '?'}
            {channel && <small> · {channel}</small>}
          </bdi>
          {isEvent(row) && (
            <small>{[eventMark(row), valueWords(row, pageWords)].filter(Boolean).join(' · ')}</small>
          )}
        </span>
        <p dir="auto">{plainWords(row)}</p>
      </div>
    </li>
  );
});

/** Every chat in one list. It stays at the newest line until the streamer reads further back. */
export function ChatDock({ lists: { chat } }: { lists: DockLists }) {
  // shown has to return the same array until the feed changes, as React compares the two by
  // reference and would otherwise render without end.
  const rows = useSyncExternalStore(chat.rows.subscribe, chat.rows.shown);
  // list is the ref of the scrolling box, and onScroll reports its movement. The rest, edge, goes
  // whole to the button that leads back to the newest line.
  const { list, onScroll, ...edge } = useNewestEdge<HTMLDivElement>(rows);
  // Tells the feed whether the reader has left the newest line, so rows being read can be held in
  // place.
  useHeldRows(chat, edge.isAway);
  // Stands after the hooks on purpose: React needs them called in the same order at each render,
  // and the list goes from empty to filled while the dock is open.
  if (rows.length === 0)
    return (
      <p className="sd-hint sd-empty">
        {t('Waiting for chat. Messages from every connected platform show up here.')}
      </p>
    );
  return (
    <div className="dock-chat">
      <div ref={list} onScroll={onScroll}>
        <ul>
          {rows.map(row => (
            <Line key={row.id} row={row} />
          ))}
        </ul>
      </div>
      <JumpToNewest edge={edge} />
    </div>
  );
}
