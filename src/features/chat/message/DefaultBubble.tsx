/*
 * Draws a chat row as an avatar beside a column with the name pill and the bubble. The finished
 * body passes through a wrapper that sets the platform's mark beside it, so the mark lives inside
 * the bubble and goes with it when large emotes take the bubble's place. Vertical places are
 * worked out from the same line height that the text uses, which keeps avatar, first line and mark
 * on one middle. A grouped row drops its name but keeps its avatar mounted, lifted and
 * transparent, so that it can slide into place once the row stops being grouped.
 */
import './bubble.css';
import type { CSSProperties, ReactNode } from 'react';
import type { ChatLine } from '#shared/records.ts';
import { hexToRgba } from '../../../components/controls/colors.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import type { ChatLook } from '../../../overlay/look.ts';
import { appearAnimation } from '../../../overlay/motion.ts';
import { withAlpha } from '../../../theme/tokens.ts';
import { ChatAvatar } from './Avatar.tsx';
import { BigEmotes } from './BigEmotes.tsx';
import { avatarLift, avatarTop, LINE } from './geometry.ts';
import { NamePill } from './NamePill.tsx';
import {
  logoStackWidth,
  messagePlatforms,
  PlatformDot,
  PlatformLogoStack,
  platformLook,
} from './platforms.tsx';
import type { RowParts } from './row.ts';

/** Where a message comes from: a logo, a dot or a bar beside its text. */
function Marked({
  message,
  settings,
  children,
}: {
  message: ChatLine;
  settings: ChatLook;
  children: ReactNode;
}) {
  const {
    platformDotStyle,
    platformDotSize,
    platformDotGlow: glow,
    platformShowLogo,
    platformLogoSize,
  } = settings;
  // The logo stack alone shows each platform of an echoed message. The dot and the bar stand for
  // the message's own platform.
  const platforms = messagePlatforms(message);
  const mark = platformShowLogo ? (
    <PlatformLogoStack platforms={platforms} size={platformLogoSize} glow={glow} />
  ) : (
    <PlatformDot
      platform={message.platform}
      size={platformDotSize}
      glow={glow}
      pulses={settings.platformDotPulse}
    />
  );
  // The bar takes just the platform's colour and the glow, so the logo setting changes nothing
  // here.
  if (platformDotStyle === 'bar') {
    const { dot } = platformLook(message.platform);
    const boxShadow = glow > 0 ? `0 0 ${glow}px ${withAlpha(dot, 0.6)}` : undefined;
    return (
      <div style={{ paddingLeft: 8 }}>
        <span className="bubble-bar" style={{ background: dot, boxShadow }} />
        {children}
      </div>
    );
  }
  if (platformDotStyle === 'corner') {
    // The text is pushed right by the mark's width plus 10. Three logos of 20 pixels have gaps of
    // 3 between them: 66 wide, so the text starts at 76.
    const [width, height] = platformShowLogo
      ? [logoStackWidth(platforms.length, platformLogoSize), platformLogoSize]
      : [platformDotSize, platformDotSize];
    // Centres the mark on the first line of text. With a padding of 10, letters of 20 and a dot of
    // 8, the line is 28 high and the top is 10 + 10 = 20. A mark higher than the line would give a
    // negative rest, so it stays at the padding.
    const top = settings.bubblePadding + Math.max(0, (settings.fontSize * LINE - height) / 2);
    return (
      <div style={{ paddingLeft: width + 10 }}>
        <span className="bubble-corner" style={{ top }}>
          {mark}
        </span>
        {children}
      </div>
    );
  }
  // A style that is none of the three leaves the text without a mark.
  if (platformDotStyle !== 'inline') return children;
  // The first line stands on the middle of a logo that is higher.
  const marginTop = platformShowLogo ? Math.max(0, (platformLogoSize - settings.fontSize * LINE) / 2) : 0;
  return (
    <div className="bubble-line" style={{ gap: Math.max(6, platformDotSize * 0.7) }}>
      <span className="bubble-mark">{mark}</span>
      <span style={{ marginTop }}>{children}</span>
    </div>
  );
}

/** The look that the streamer shapes: an avatar, a name pill and a bubble. */
export function DefaultBubble(parts: RowParts) {
  // Null emotes mean a normal bubble. Otherwise the large emotes replace it, and the avatar has to
  // be centred on them instead of on a line of text.
  const { message, settings, isGrouped, isNextGrouped, isFresh, body, emotes } = parts;
  const { bubblePadding: padding, appearDuration, exitAnimateDuration, iconSize } = settings;
  // Two durations, matched by their place to the transitions that the style sheet names. Settings
  // of 0 fall through to the next value, and the floors of 240 and 150 keep the change visible.
  // With no exit duration and an appear duration of 400 they are 360ms and 200ms.
  const slide: CSSProperties = {
    marginTop: avatarTop(settings, isGrouped, emotes !== null),
    transform: isGrouped ? `translateY(${-avatarLift(settings)}px)` : undefined,
    opacity: isGrouped ? 0 : 1,
    transitionDuration: [
      Math.max(240, Math.round(0.9 * (exitAnimateDuration || appearDuration || 400))),
      Math.max(150, Math.round(0.5 * (appearDuration || 400))),
    ]
      .map(ms => `${ms}ms`)
      .join(),
  };
  // The space below this row depends on the next one: the tighter grouped spacing applies when
  // that row continues the group.
  return (
    <div
      lang={parts.lang}
      className={isFresh ? 'chat-row bubble-row cs-fresh' : 'chat-row bubble-row'}
      style={{
        gap: settings.iconGap,
        marginBottom: isNextGrouped ? settings.groupedSpacing : settings.messageSpacing,
        fontFamily: fontStack(settings.fontFamily),
      }}
    >
      {settings.showLeftIcon && (
        <div className="bubble-avatar" style={slide}>
          <ChatAvatar
            user={message.user}
            role={message.role}
            size={iconSize}
            preferRoleIcon={settings.preferRoleIcon}
            background={settings.roleIconBg}
            src={message.avatarUrl}
            padding={settings.avatarPadding}
            grow={appearAnimation(settings, settings.avatarGrow && isFresh && !isGrouped)}
          />
        </div>
      )}
      <div className="bubble-column">
        {!isGrouped && <NamePill message={message} settings={settings} isFresh={isFresh} />}
        {emotes ? (
          <BigEmotes emotes={emotes} settings={settings} />
        ) : (
          <div
            className="bubble"
            style={{
              '--emoji': `${settings.emojiSize}px`,
              padding: `${padding}px ${padding + 4}px`,
              borderRadius: settings.borderRadius,
              fontSize: settings.fontSize,
              lineHeight: LINE,
              color: settings.textColor,
              background: hexToRgba(settings.bubbleColor, settings.bubbleOpacity / 100),
              ...appearAnimation(settings, settings.bubbleGrow && isFresh, false),
            }}
          >
            <Marked message={message} settings={settings}>
              {body}
            </Marked>
          </div>
        )}
      </div>
    </div>
  );
}
