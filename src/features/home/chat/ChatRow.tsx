import { type KeyboardEvent, memo } from 'react';
import { valueWords } from '#shared/amountWords.ts';
import { giverName } from '#shared/giverName.ts';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { isTipService, platformLabel } from '#shared/platforms/list.ts';
import type { ChatFragment } from '#shared/records.ts';
import { PlatformIcon } from '../../../components/controls/index.ts';
import { comma, pageWords, t } from '../../../i18n/index.ts';
import { shortClock } from '../../../i18n/times.ts';
import { isEvent } from '../../../live/chat/list.ts';
import type { FeedRow } from '../../../live/feed.ts';
import { eventMark } from '../../../overlay/eventMarks.ts';
import { isRemoteMode } from '../../../services/address.ts';
import { isPress } from '../../../services/marking.ts';
import { messagePlatforms } from '../../chat/message/index.ts';

interface ChatRowProps {
  row: FeedRow;
  /** The platform's lines come from several channels. */
  namesChannel: boolean;
  isSelected: boolean;
  /** Where the keyboard enters the list. */
  isStop: boolean;
  onSelect: (row: FeedRow) => void;
}

/** Sent without a word. */
const Stickers = ({ fragments = [] }: { fragments: readonly ChatFragment[] | undefined }) =>
  fragments.map(
    (fragment, key) =>
      fragment.type === 'emote' && (
        <img
          key={key}
          className="home-sticker"
          src={fragment.url}
          alt={fragment.text || t('Sticker')}
          referrerPolicy="no-referrer"
        />
      ),
  );

/** One line of chat as the streamer reads it, from any platform, or what somebody paid to say. */
export const HomeChatRow = memo(({ row, namesChannel, isSelected, isStop, onSelect }: ChatRowProps) => {
  const { timestamp } = row;
  const text = plainWords(row);
  // Tips of every service come by way of one: its name would be the wrong one.
  const platforms = messagePlatforms(row).filter(platform => !isTipService(platform));
  const channel = row.sourceChannelName || (namesChannel && row.channelName);
  const user = (isEvent(row) ? giverName(row.user ?? '', t) : row.user) || t('anon');
  const line = (
    <>
      <span className="home-face" aria-hidden="true" translate="no">
        {[...user][0]?.toUpperCase()}
        {platforms[0] && <PlatformIcon platform={platforms[0]} size={12} />}
      </span>
      <span className="sd-unseen">{platforms.map(platformLabel).join(comma())}</span>
      {/* On the line itself, the tip would be read out after each. */}
      <span
        className="home-said"
        dir="auto"
        translate="no"
        title={isRemoteMode ? undefined : t('Click to moderate')}
      >
        <b>
          <bdi>{user}</bdi>
        </b>
        {/* Each part brings its own blank: where two meet, Chromium tells screen readers of none. */}
        {platforms.length > 1 && (
          <span className="home-logos" aria-hidden="true">
            {platforms.map(platform => (
              <PlatformIcon key={platform} platform={platform} size={12} />
            ))}
          </span>
        )}
        {isEvent(row) && (
          <small className="home-gave">
            {` ${[eventMark(row), valueWords(row, pageWords)].filter(Boolean).join(' · ')}`}
          </small>
        )}
        {channel && <small>{` ${t('in {channel}', { channel: String(channel) })}`}</small>}
        {` ${text}`}
        {!text && <Stickers fragments={row.fragments as ChatFragment[] | undefined} />}
      </span>
      {/* Seen at the front. Whoever hears the line wants to know first who wrote. */}
      <time>{shortClock(Number(timestamp ?? row.at) || 0)}</time>
    </>
  );
  // Moderators work on the PC: the website may not.
  if (isRemoteMode) return <div className="home-line">{line}</div>;

  function onKeyDown(event: KeyboardEvent) {
    const isLetGo = event.key === 'Escape' && isSelected;
    if (event.key !== 'Enter' && event.key !== ' ' && !isLetGo) return;
    event.preventDefault();
    onSelect(row);
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: nobody can mark the text of a real button.
    <div
      role="button"
      className="home-line"
      aria-pressed={isSelected}
      tabIndex={isStop ? 0 : -1}
      onClick={event => isPress(event, isSelected) && onSelect(row)}
      onKeyDown={onKeyDown}
    >
      {line}
    </div>
  );
});
