import { memo } from 'react';
import { PlatformIcon } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import type { FeedRow } from '../../../live/feed.ts';
import { isRemoteMode } from '../../../services/address.ts';
import { shortClock } from '../words.ts';

interface ChatRowProps {
  row: FeedRow;
  /** The platform's lines come from several channels. */
  namesChannel: boolean;
  isSelected: boolean;
  onSelect: (row: FeedRow) => void;
}

/** One line of chat as the streamer reads it, from any platform. */
export const HomeChatRow = memo(({ row, namesChannel, isSelected, onSelect }: ChatRowProps) => {
  const { platform, text, timestamp } = row;
  const channel = row.sourceChannelName || (namesChannel && row.channelName);
  const user = row.user || t('anon');
  const line = (
    <>
      <time>{shortClock(Number(timestamp ?? row.at) || 0)}</time>
      <span className="home-face" aria-hidden="true" translate="no">
        {[...user][0]?.toUpperCase()}
        <PlatformIcon platform={platform} size={12} />
      </span>
      <span className="home-said" dir="auto" translate="no">
        <b>
          <bdi>{user}</bdi>
        </b>
        {channel && <small> {t('in {channel}', { channel: String(channel) })}</small>} {String(text ?? '')}
      </span>
    </>
  );
  return (
    <li>
      {/* Moderators work on the PC: the website may not. */}
      {isRemoteMode ? (
        <div className="home-line">{line}</div>
      ) : (
        <button
          type="button"
          className="home-line"
          title={t('Click to moderate')}
          aria-pressed={isSelected}
          onClick={() => onSelect(row)}
        >
          {line}
        </button>
      )}
    </li>
  );
});
