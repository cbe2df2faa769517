/*
 * Turns a window's settings into CSS. rowsLook collects custom properties and a few direct text
 * styles in one object, and calls textShadow for the edge of the letters. Numbers get their units
 * here, and some are limited or given a fallback on the way. isBare reads the same settings to
 * tell when letters have neither a shadow, an outline nor a bubble of at least half opacity.
 */
import type { CSSProperties } from 'react';
import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { clamp } from '#shared/settings/rules.ts';
import { hexToRgba } from '../../../components/controls/index.ts';
import { fontStack } from '../../../overlay/fonts.ts';

/** What makes letters stand out from the game, as the streamer chose it. */
export function textShadow({
  textShadow: isOn,
  textShadowStrength,
  textOutline,
  textOutlineColor,
  textOutlineWidth,
}: Pick<
  ChatWindow,
  'textShadow' | 'textShadowStrength' | 'textOutline' | 'textOutlineColor' | 'textOutlineWidth'
>) {
  const blur = Math.max(1, textShadowStrength);
  const soft = [`0 2px ${blur}px rgba(0, 0, 0, 0.85)`, `0 0 ${blur}px rgba(0, 0, 0, 0.6)`];
  // Each pixel more asks for many more shadows.
  const width = clamp(Math.round(textOutlineWidth), 1, 6);
  // Offsets on one axis, from -width to width. A width of 2 gives 5 steps, so 5 × 5 less the
  // centre makes 24 shadows; the limit of 6 makes 168.
  const steps = Array.from({ length: 2 * width + 1 }, (_, at) => at - width);
  const around = steps.flatMap(x =>
    steps.filter(y => x || y).map(y => `${x}px ${y}px 0 ${textOutlineColor}`),
  );
  // With both switches off this is an empty string, which rowsLook turns into undefined so that no
  // style is set.
  return [...(isOn ? soft : []), ...(textOutline ? around : [])].join(', ');
}

/** Letters right on the game, which the streamer has given no edge. */
export const isBare = ({ bubbleOpacity, textShadow: isOn, textOutline }: ChatWindow) =>
  bubbleOpacity < 0.5 && !isOn && !textOutline;

/** What all rows of a window share, for its style sheet. */
export function rowsLook(settings: ChatWindow): CSSProperties {
  const { baseFontSize, usernameFontSize, avatarSize, paddingX, paddingY, bubbleOpacity } = settings;
  // The fallbacks with || also replace a 0: an enterDurationMs of 0 becomes 220ms.
  return {
    '--text-size': `${baseFontSize}px`,
    '--name-size': `${usernameFontSize}px`,
    '--avatar': settings.showAvatar ? `${avatarSize}px` : '0px',
    '--pad-x': `${paddingX}px`,
    '--pad-y': `${paddingY}px`,
    '--spacing': `${Math.max(0, settings.spacing)}px`,
    '--corner': `${settings.borderRadius}px`,
    '--bubble': bubbleOpacity > 0 ? hexToRgba(settings.bubbleColor, bubbleOpacity) : 'transparent',
    '--tint-part': `${clamp(settings.badgeTintOpacity, 0, 1) * 100}%`,
    '--enter': `${settings.enterDurationMs || 220}ms`,
    '--leave': `${settings.fadeOutMs || 400}ms`,
    '--name-color': settings.usernameColor,
    '--name-weight': settings.fontWeight,
    '--first-time': settings.firstTimeHighlight.color || '#ffd166',
    color: settings.textColor,
    fontFamily: fontStack(settings.fontFamily),
    textShadow: textShadow(settings) || undefined,
  };
}
