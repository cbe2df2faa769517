/*
 * Draws one gift card from a GiftCard and the settings: avatar, name, what was done and its worth,
 * then the picture with the count. Sizes, colors and times reach the stylesheet as CSS variables
 * worked out in styleOf. A picture that is missing or fails gives way to an initial or an emoji.
 * When a card counts up, its bumpSeq restarts the motion while the card element itself stays.
 */
import './giftCard.css';
import { type CSSProperties, memo, type ReactNode, useState } from 'react';
import { pickNameColor } from '#shared/nameColor.ts';
import { isTipService } from '#shared/platforms/list.ts';
import { edgeFor, hexToRgba } from '../../../components/controls/colors.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { giftActionText, giftValueLine } from './cardLines.ts';
import type { GiftAlertSettings, GiftCard, GiftEvent, GiftType } from './cards.ts';

/**
 * Typed by GiftType, so a new type doesn't compile until it has a sign here.
 */
const SIGNS: Record<GiftType, string> = {
  gift: '🎁',
  gift_sub: '🎟️',
  sub: '⭐',
  cheer: '💎',
  tip: '💵',
  superchat: '💬',
  kofi_tip: '☕',
  raid: '🚀',
  member: '👑',
};

/** A picture from the internet, or what stands in for one that is missing or fails. */
function Picture({ src, className, children }: { src: string; className: string; children: ReactNode }) {
  const [failed, setFailed] = useState('');
  if (!src || failed === src) return children;
  return (
    <img className={className} src={src} alt="" referrerPolicy="no-referrer" onError={() => setFailed(src)} />
  );
}

function Avatar({ event, withPlatform }: { event: GiftEvent; withPlatform: boolean }) {
  // The initial is taken from [...user], which splits by code points, so a name that starts with
  // an emoji isn't cut in half. An empty name gives "?".
  const { user, avatarUrl, platform } = event;
  // Tip services get no logo. When this is false or empty, the badge is left out.
  const logo = withPlatform && !isTipService(platform) && platformDescriptor(platform).logo;
  return (
    <span className="gift-avatar" style={{ '--own-color': pickNameColor(user) }}>
      <Picture src={avatarUrl} className="gift-face">
        <span className="gift-face">{[...user][0]?.toUpperCase() ?? '?'}</span>
      </Picture>
      {logo && <img className="gift-platform" src={logo} alt={platformDescriptor(platform).label} />}
    </span>
  );
}

/** Before its time is over, in which it fades. */
const LEAVES_MS = 280;

/**
 * The two times add up to durationMs: with 5000, the wait is 4720ms and the fade 280ms, so the
 * card has faded just as it expires. A duration below 280 would make the wait negative.
 */
function styleOf(settings: GiftAlertSettings, accent: string): CSSProperties {
  // The right side gets 4px more padding than the left. A card never grows wider than its
  // container, and with an opacity of 0 no background is set here.
  const { bubbleColor, bubbleOpacity, paddingX, paddingY, avatarSize, giftSize } = settings;
  return {
    '--accent-color': accent,
    '--edge': edgeFor(settings.textColor),
    '--leaves': `${settings.durationMs - LEAVES_MS}ms`,
    '--leaving': `${LEAVES_MS}ms`,
    '--avatar': `${avatarSize}px`,
    '--gift': `${giftSize}px`,
    maxWidth: `min(${settings.width}px, 100%)`,
    padding: `${paddingY}px ${paddingX + 4}px ${paddingY}px ${paddingX}px`,
    borderRadius: settings.borderRadius,
    borderColor: hexToRgba(accent, 0.34),
    background: bubbleOpacity > 0 ? hexToRgba(bubbleColor, bubbleOpacity) : undefined,
    fontFamily: fontStack(settings.fontFamily),
  };
}

/**
 * The view is memoized on these two, so it relies on a changed card being a new object and an
 * unchanged one staying the same, which is how addGift builds its list.
 */
interface GiftCardViewProps {
  card: GiftCard;
  settings: GiftAlertSettings;
}

/** One supporter, with how often they did it. */
export const GiftCardView = memo(function GiftCardView({ card, settings }: GiftCardViewProps) {
  // The count can jump by several or, for money, stay at 1, so it can't signal a repeat. From 1 to
  // 3 it even stays odd, while bumpSeq goes from 0 to 1 and flips data-counted each time. As a key
  // it also remounts the number.
  const { event, count, bumpSeq } = card;
  const { user, type, platform, giftImageUrl } = event;
  // The streamer's color wins, then the platform's, then a fixed one, so styleOf always has a
  // color to work with.
  const accent = settings.accentColor || platformDescriptor(platform).color || '#ffd166';
  // Empty where no worth is known, and then the line is left out.
  const worth = giftValueLine(event, count);
  const lang = useCjkLanguage(user);
  return (
    <div
      className={settings.textShadow ? 'gift-card over-game' : 'gift-card'}
      data-plate={settings.bubbleOpacity > 0 || undefined}
      // Another name starts its time anew.
      data-counted={bumpSeq % 2 || undefined}
      style={styleOf(settings, accent)}
    >
      {settings.showAvatar && <Avatar event={event} withPlatform={settings.showPlatformIcon} />}
      <div className="gift-words">
        <bdi
          className="gift-user viewer-name"
          lang={lang}
          style={{ color: settings.usernameColor, fontWeight: settings.fontWeight || 800 }}
        >
          {user}
        </bdi>
        <span className="gift-action amount" style={{ color: settings.textColor }}>
          {giftActionText(event)}
        </span>
        {worth && <span className="gift-worth amount">{worth}</span>}
      </div>
      <div className="gift-counted">
        {settings.giftSize > 0 && (
          <Picture src={giftImageUrl} className="gift-picture">
            <span className="gift-picture gift-sign">{SIGNS[type]}</span>
          </Picture>
        )}
        <span key={bumpSeq} translate="no" className="gift-count amount" data-one={count === 1 || undefined}>
          x{count}
        </span>
      </div>
    </div>
  );
});
