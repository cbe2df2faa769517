/*
 * Draws the one viewer event that the window's activity slot holds at the moment, as a picture, a
 * name and a verb. Its look comes from the giftAlertOverlay setting, so a change to the gift cards
 * reaches this card too; the width that limits the name is the window's own.
 */
import './cards.css';
import { msg, t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { Face } from '../Face.tsx';
import { useChatWindow, useShown, useWindowSettings } from '../window/chatWindow.ts';
import { Reveal } from './Reveal.tsx';

/**
 * A type without an entry here, such as join, reads as joined.
 */
const VERBS: Readonly<Record<string, string>> = { follow: msg('followed'), like: msg('liked') };

/** Who joins, follows or likes, one after the other. */
export function ActivityCard() {
  const activity = useShown(useChatWindow().activity);
  const gifts = useSetting('giftAlertOverlay');
  const { width } = useWindowSettings().settings;
  // The hooks stand above this return because React needs the same ones in the same order on every
  // render.
  if (!activity) return null;
  // The id is the key of the inner div, so the next viewer gets a new element while Reveal around
  // it stays.
  const { id, event, isLeaving } = activity;
  const { user = '', type, avatarUrl } = event;
  const platform = platformDescriptor(event.platform);
  // A little over half the gift picture, but at least 28: the default 56 gives 30.8 and so 31,
  // while 40 gives 22 and so 28.
  const size = Math.max(28, Math.round(0.55 * (gifts.avatarSize || 56)));
  return (
    <Reveal isLeaving={isLeaving}>
      <div
        key={id}
        className={gifts.textShadow ? 'activity-card over-game' : 'activity-card'}
        style={{ '--size': `${size}px` }}
      >
        <Face
          user={user}
          src={avatarUrl}
          size={size}
          platform={gifts.showPlatformIcon ? event.platform : undefined}
        />
        <bdi
          translate="no"
          className="viewer-name"
          title={user ?? undefined}
          style={{
            maxWidth: Math.max(120, 0.55 * width),
            color: gifts.usernameColor || '#ffffff',
            fontWeight: gifts.fontWeight || 800,
          }}
        >
          {user}
        </bdi>
        <span style={{ color: gifts.accentColor || platform.color || '#25f4ee' }}>
          {t(VERBS[type] ?? msg('joined'))}
        </span>
      </div>
    </Reveal>
  );
}
