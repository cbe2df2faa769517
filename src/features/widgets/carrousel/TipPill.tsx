/*
 * Draws one tip as a rounded pill, with a picture if it has one. The look settings become inline
 * styles, and CSS variables carry the room the pill may fill and the width that padding and
 * picture use up. The text goes through useFitted first, then useSnug narrows its box to the lines
 * as they were laid out; both work on the same span through words.ref.
 */
import './carrousel.css';
import { type CSSProperties, type Ref, type RefObject, useLayoutEffect } from 'react';
import type { CarrouselOverlay } from '#shared/settings/carrousel.ts';
import { edgeFor, hexToRgba, normalizeHexColor } from '../../../components/controls/colors.ts';
import { Picture } from '../../../components/controls/images.tsx';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { keepMeasured } from '../../../overlay/keepMeasured.ts';
import { useFitted } from '../../../overlay/useFitted.ts';
import { usePageSize } from '../../../overlay/usePageSize.ts';
import type { Tip } from './tips.ts';

/**
 * Stands in for a maxWidth of 0. With an edgeX of 20 on a page 1000px wide, the room is the
 * smaller of 900px and 960px.
 */
const WIDEST = 900;

const pillStyle = (look: CarrouselOverlay, lineHeight: number): CSSProperties => ({
  '--room': `min(${look.maxWidth || WIDEST}px, 100vw - ${2 * look.edgeX}px)`,
  padding: `${look.paddingY}px ${look.paddingX}px`,
  // Round ends are those of one line: the corners of several would stick out of larger ones.
  borderRadius: Math.min(look.borderRadius, lineHeight / 2 + look.paddingY),
  background: hexToRgba(normalizeHexColor(look.bgColor) ?? '#ffffff', look.bgOpacity),
  boxShadow: look.shadow
    ? `0 ${Math.round(look.shadowStrength * 0.4)}px ${look.shadowStrength * 2}px rgba(0, 0, 0, 0.35)`
    : undefined,
  color: look.textColor,
  '--edge': edgeFor(look.textColor),
  fontFamily: fontStack(look.fontFamily),
  fontSize: look.fontSize,
  fontWeight: look.fontWeight,
});

/** A text that goes on below keeps the width of its room, and would leave a hole beside its picture. */
function useSnug(words: RefObject<HTMLElement | null>, text: string, look: CarrouselOverlay) {
  const page = usePageSize();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them changes how wide the text is.
  useLayoutEffect(() => {
    // What this returns serves as the effect's cleanup, so a change of page size, text or look
    // ends the old measuring before a new one starts.
    return keepMeasured(() => {
      const box = words.current!;
      // The width of the last run has to go first, or the text would be measured inside its own
      // narrowed box and could not widen again.
      box.style.width = '';
      const lines = document.createRange();
      lines.selectNodeContents(box);
      // A pill that still grows is measured as it will be.
      const scale = box.offsetWidth / box.getBoundingClientRect().width || 1;
      // offsetWidth leaves transforms out, the rectangles include them. A 200px box drawn at half
      // size measures 100, so the scale is 2, and lines that measure 80 give 161px with the spare
      // pixel. An empty box divides 0 by 0 and falls back to 1.
      box.style.width = `${Math.ceil(lines.getBoundingClientRect().width * scale) + 1}px`;
    });
  }, [page, text, look]);
}

interface TipPillProps {
  tip: Tip;
  look: CarrouselOverlay;
  ref?: Ref<HTMLDivElement>;
  className?: string;
}

/** One tip. */
export function TipPill({ tip: { text, image }, look, ref, className = '' }: TipPillProps) {
  // A picture without text needs no gap, and a negative gap counts as 0.
  const gap = text.trim() ? Math.max(0, look.imageGap) : 0;
  const words = useFitted<HTMLSpanElement>(text, {
    size: look.fontSize,
    family: look.fontFamily,
    weight: look.fontWeight,
  });
  useSnug(words.ref, text, look);
  // An imageSize of 0 follows the text: a font of 20 gives a picture of 24. The 28 is left for a
  // font size of 0.
  const size = look.imageSize || Math.round((look.fontSize || 0) * 1.2) || 28;
  return (
    <div
      ref={ref}
      className={`tip-pill ${look.bgOpacity < 0.5 ? 'over-game' : ''} ${className}`}
      dir="auto"
      lang={useCjkLanguage(text)}
      style={{
        ...pillStyle(look, Math.max(1.1 * look.fontSize, image ? size : 0)),
        '--sides': `${2 * look.paddingX + (image ? size + gap : 0)}px`,
      }}
    >
      {image && <Picture src={image} style={{ width: size, height: size, marginInlineEnd: gap }} />}
      <span ref={words.ref} className="fitted" style={words.size}>
        {text}
      </span>
    </div>
  );
}
