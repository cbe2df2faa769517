import type { ChatLook } from '../../../overlay/look.ts';

/** A line of text, in parts of its letters' size. */
export const LINE = 1.4;

/** The name pill's height, in which the name is centred. */
export const pillHeight = ({ usernameFontSize }: ChatLook) => usernameFontSize + 8;

/** Puts the avatar's middle on the middle of the first line, or of the large emotes. */
export function avatarTop(settings: ChatLook, isGrouped: boolean, hasEmotes: boolean) {
  const { usernamePosition, fontSize, platformLogoSize, emoteBubbleSize, bubblePadding, iconSize } = settings;
  const pill = pillHeight(settings);
  const nameHeight = isGrouped ? 0 : usernamePosition === 'overlap' ? Math.max(0, pill - 10) : pill + 4;
  const showsLogo = settings.platformDotStyle === 'inline' && settings.platformShowLogo;
  const line = Math.max(fontSize * LINE, showsLogo ? platformLogoSize : 0);
  const emoteHeight = emoteBubbleSize * (settings.emoteComboEnabled ? 1 : 0.75 + 0.36);
  return nameHeight + (hasEmotes ? emoteHeight / 2 : bubblePadding + line / 2) - iconSize / 2;
}

/** How far above its place a grouped row's avatar waits, out of sight, for the row above to leave. */
export const avatarLift = (settings: ChatLook) =>
  Math.max(
    140,
    Math.round(
      1.5 *
        ((settings.iconSize || 40) +
          2 * settings.fontSize +
          settings.usernameFontSize +
          2 * settings.bubblePadding +
          settings.messageSpacing),
    ),
  );
