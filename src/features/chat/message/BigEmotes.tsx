/*
 * Draws the emotes of a message in one of two layouts, sized from emoteBubbleSize. With the combo
 * off they share one pill. With it on each gets a circle of its own up to a maximum, and the rest
 * are counted in a last chip. Both layouts pass their items through one helper that staggers the
 * entrance.
 */
import type { CSSProperties, ReactNode } from 'react';
import { hexToRgba } from '../../../components/controls/colors.ts';
import type { ChatLook } from '../../../overlay/look.ts';
import { EmoteImage } from './emotes.tsx';
import type { Emote } from './prepare.ts';

/** Colours that mean "none chosen": earlier versions stored their own defaults. */
const UNSET_COLORS = ['', '#1a1735', '#141417'];
/**
 * Spaces and case don't matter: ' #1A1735 ' counts as unset too.
 */
export const isUnsetColor = (color: string) => UNSET_COLORS.includes(color.trim().toLowerCase());

/**
 * Between one item and the next: the third, at index 2, starts after 180 ms.
 */
const POP_STEP_MS = 90;

/** A message of nothing but emotes, one bubble for each or all in one. */
export function BigEmotes({ emotes, settings }: { emotes: readonly Emote[]; settings: ChatLook }) {
  const { emoteBubbleSize: size, emoteComboMax, emoteComboEnabled, emoteOverflowBg } = settings;
  // The opacity setting is a percentage, so 85 becomes an alpha of 0.85. The chip below falls back
  // to this same background.
  const background = isUnsetColor(settings.emoteBubbleBg)
    ? hexToRgba(settings.bubbleColor, settings.bubbleOpacity / 100)
    : settings.emoteBubbleBg;
  // The delay comes after the spread, so a style passed in can't replace it.
  const popping = (index: number, style: CSSProperties, className: string, content: ReactNode) => (
    <span key={index} className={className} style={{ ...style, animationDelay: `${index * POP_STEP_MS}ms` }}>
      {content}
    </span>
  );

  if (!emoteComboEnabled) {
    const style = { background, padding: `${size * 0.18}px ${size * 0.32}px`, gap: Math.max(2, size * 0.06) };
    return (
      <div className="emote-pill" style={{ ...style, fontSize: size * 0.75, color: settings.textColor }}>
        {emotes.map((emote, index) =>
          popping(index, {}, 'emote-pop', <EmoteImage emote={emote} height={size * 0.75} />),
        )}
      </div>
    );
  }
  // With seven emotes and a maximum of five, five circles show and the chip reads +2. When all
  // fit, left is 0 and there is no chip.
  const shown = emotes.slice(0, emoteComboMax);
  const left = emotes.length - shown.length;
  const chip: CSSProperties = {
    height: size * 0.55,
    padding: `0 ${size * 0.28}px`,
    fontSize: size * 0.3,
    background: isUnsetColor(emoteOverflowBg) ? background : emoteOverflowBg,
    color: settings.emoteOverflowColor || settings.textColor,
  };
  return (
    <div className="emote-combo" style={{ gap: Math.max(6, size * 0.18), color: settings.textColor }}>
      {shown.map((emote, index) =>
        popping(
          index,
          { width: size, height: size, background, fontSize: size * 0.6 },
          'emote-pop emote-circle',
          <EmoteImage emote={emote} height={size * 0.72} />,
        ),
      )}
      {left > 0 && popping(shown.length, chip, 'emote-pop emote-more', `+${left}`)}
    </div>
  );
}
