/*
 * Builds the frame that the event pills and the read-aloud pill share: one box with two coloured
 * halves, whose contents the caller passes in. The chat style decides where the colours come from,
 * either a style's own sheet through class names or the settings through inline styles.
 */
import '../../../overlay/narrow.css';
import './pills.css';
import '../chatStyles/sheets.ts';
import type { CSSProperties, ReactNode } from 'react';
import type { ChatLook } from '../../../overlay/look.ts';
import { chatStyleOf } from '../chatStyles/styles.ts';

interface PillHalvesProps {
  settings: ChatLook;
  className: string;
  lang?: string;
  /** In pixels: above and below, and at the sides. */
  padding: [vertical: number, horizontal: number];
  /** Sizes, and what the style's sheet reads. */
  style: CSSProperties;
  first: ReactNode;
  second: ReactNode;
}

/** Two halves side by side, in the chat's style. */
export function PillHalves({ settings, className, lang, padding, style, first, second }: PillHalvesProps) {
  const { id, row } = chatStyleOf(settings);
  const { usernameFontSize, eventPillBg, eventPillFg, eventPillAltBg, eventPillAltFg } = settings;
  // Inline colours would win over the sheet, so a style with a `row` gets none and is painted by
  // its `cs-ev` classes. Without one, the four pill colours of the settings apply.
  const look = (background: string, color: string) => (row ? undefined : { background, color });
  const [vertical, horizontal] = padding;
  // The caller's `style` is spread last, so it may replace the font size and the padding variables
  // set here.
  return (
    <div
      lang={lang}
      className={`pill overlay-parts ${className} ${row ? `cs-ev cs-ev-${id}` : 'pill-plain'}`}
      style={{
        '--py': `${vertical}px`,
        '--px': `${horizontal}px`,
        fontSize: usernameFontSize + 1,
        ...style,
      }}
    >
      <span className="cs-ev-a" style={look(eventPillBg, eventPillFg)}>
        {first}
      </span>
      <span className="cs-ev-b overlay-parts" style={look(eventPillAltBg, eventPillAltFg)}>
        {second}
      </span>
    </div>
  );
}
