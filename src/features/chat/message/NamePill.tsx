/*
 * Draws the sender's name with badges before it and a channel behind it. Badge data is checked and
 * freed of doubles first, so each picture has a usable address and a key of its own. The height
 * comes from the helper that also places the avatar, so the two have to change together.
 */
import type { ChatLine } from '#shared/records.ts';
import { isObject, isText } from '#shared/settings/rules.ts';
import type { ChatLook } from '../../../overlay/look.ts';
import { appearAnimation } from '../../../overlay/motion.ts';
import { pillHeight } from './geometry.ts';
import { keepJoined } from './text.ts';

interface Badge {
  url: string;
  set_id?: unknown;
  id?: unknown;
}

function badgesOf({ badges = [] }: ChatLine): Badge[] {
  // Badges arrive unchecked: one without an address that has more than blanks is dropped.
  const shown = badges.filter(
    (badge): badge is Badge => isObject(badge) && isText(badge.url) && badge.url.trim() !== '',
  );
  // The first of equal addresses stays, so a, b, a becomes a, b. The address is the React key
  // below and must not repeat.
  return shown.filter((badge, at) => shown.findIndex(({ url }) => url === badge.url) === at);
}

function BadgeImage({ badge: { url, set_id, id }, message }: { badge: Badge; message: ChatLine }) {
  const { user, platform } = message;
  return (
    <img
      src={url}
      alt={String(set_id ?? '')}
      referrerPolicy="no-referrer"
      onError={({ currentTarget }) => {
        // Hidden on the element itself, so a failed picture leaves no broken icon and needs no
        // state.
        currentTarget.hidden = true;
        console.warn(
          `[pill-badge] image failed user=${user} platform=${platform} set_id=${set_id} id=${id} url=${url}`,
        );
      }}
    />
  );
}

interface NamePillProps {
  message: ChatLine;
  settings: ChatLook;
  isFresh: boolean;
}

/** The sender's name above the bubble. */
export function NamePill({ message, settings, isFresh }: NamePillProps) {
  const { usernameFontSize: fontSize, usernamePosition, usernameGrow } = settings;
  const { user, channelName, sourceChannelName } = message;
  // A source channel is shown whatever the setting says; the row's own channel needs the setting.
  // Empty names draw nothing.
  const channel = sourceChannelName || (settings.showChannelName && channelName);
  return (
    <div
      className={usernamePosition === 'overlap' ? 'name-pill overlaps' : 'name-pill'}
      style={{
        height: pillHeight(settings),
        fontSize,
        color: settings.usernameColor,
        background: settings.usernamePillColor,
        ...appearAnimation(settings, isFresh && usernameGrow, false),
      }}
    >
      {settings.showBadges &&
        badgesOf(message).map(badge => <BadgeImage key={badge.url} badge={badge} message={message} />)}
      <b style={keepJoined(user)}>{user}</b>
      {channel && <small style={keepJoined(channel)}>· {channel}</small>}
    </div>
  );
}
