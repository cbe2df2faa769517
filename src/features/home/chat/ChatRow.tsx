import { memo } from 'react';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { ChatFragment } from '#shared/records.ts';
import { PlatformIcon } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { shortClock } from '../../../i18n/times.ts';
import type { FeedRow } from '../../../live/feed.ts';
import { isRemoteMode } from '../../../services/address.ts';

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

/** One line of chat as the streamer reads it, from any platform. */
export const HomeChatRow = memo(({ row, namesChannel, isSelected, isStop, onSelect }: ChatRowProps) => {
  const { platform, text, timestamp } = row;
  const channel = row.sourceChannelName || (namesChannel && row.channelName);
  const user = row.user || t('anon');
  const line = (
    <>
      <span className="home-face" aria-hidden="true" translate="no">
        {[...user][0]?.toUpperCase()}
        <PlatformIcon platform={platform} size={12} />
      </span>
      <span className="sd-unseen">{platformLabel(platform)}</span>
      <span className="home-said" dir="auto" translate="no">
        <b>
          <bdi>{user}</bdi>
        </b>
        {channel && <small> {t('in {channel}', { channel: String(channel) })}</small>} {plainWords(row)}
        {!text && <Stickers fragments={row.fragments as ChatFragment[] | undefined} />}
      </span>
      {/* Seen at the front. Whoever hears the line wants to know first who wrote. */}
      <time>{shortClock(Number(timestamp ?? row.at) || 0)}</time>
    </>
  );
  // Moderators work on the PC: the website may not.
  if (isRemoteMode) return <div className="home-line">{line}</div>;
  return (
    <button
      type="button"
      className="home-line"
      title={t('Click to moderate')}
      aria-pressed={isSelected}
      tabIndex={isStop ? 0 : -1}
      onClick={() => onSelect(row)}
    >
      {line}
    </button>
  );
});
