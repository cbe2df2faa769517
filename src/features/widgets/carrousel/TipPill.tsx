import './carrousel.css';
import type { CSSProperties, Ref } from 'react';
import type { CarrouselOverlay } from '#shared/settings/carrousel.ts';
import { edgeFor, hexToRgba, normalizeHexColor } from '../../../components/controls/colors.ts';
import { Picture } from '../../../components/controls/images.tsx';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import type { Tip } from './tips.ts';

const WIDEST = 900;

const pillStyle = (look: CarrouselOverlay, lineHeight: number): CSSProperties => ({
  '--room': `min(${look.maxWidth || WIDEST}px, 100vw - ${2 * look.edgeX}px)`,
  '--sides': `${2 * look.paddingX}px`,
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

interface TipPillProps {
  tip: Tip;
  look: CarrouselOverlay;
  ref?: Ref<HTMLDivElement>;
  className?: string;
}

/** One tip. */
export function TipPill({ tip: { text, image }, look, ref, className = '' }: TipPillProps) {
  const gap = text.trim() ? Math.max(0, look.imageGap) : 0;
  const size = look.imageSize || Math.round((look.fontSize || 0) * 1.2) || 28;
  return (
    <div
      ref={ref}
      className={`tip-pill ${look.bgOpacity < 0.5 ? 'over-game' : ''} ${className}`}
      dir="auto"
      lang={useCjkLanguage(text)}
      style={{
        ...pillStyle(look, Math.max(1.1 * look.fontSize, image ? size : 0)),
        '--picture': `${image ? size + gap : 0}px`,
      }}
    >
      {image && <Picture src={image} style={{ width: size, height: size, marginInlineEnd: gap }} />}
      <span>{text}</span>
    </div>
  );
}
