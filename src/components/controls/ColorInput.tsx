import { Bookmark, BookmarkMinus } from 'lucide-react';
import { createContext, useContext, useRef, useState } from 'react';
import { HexAlphaColorPicker } from 'react-colorful';
import { t } from '../../i18n/index.ts';
import { Popover } from '../layers/Popover.tsx';
import { PICKER_ROOM } from './ColorPicker.tsx';
import { CHECKERBOARD, normalizeHexColor } from './colors.ts';
import { useControlName } from './fieldLabel.tsx';
import type { ColorInputProps, DockColorProps, Swatches } from './props.ts';

const nothing = () => {};

/** The streamer's colours; a page that provides none offers none. */
export const SwatchesContext = createContext<Swatches>({
  recent: [],
  saved: [],
  add: nothing,
  remove: nothing,
});

const over = (color: string) => `linear-gradient(${color}, ${color}), ${CHECKERBOARD}`;

/** Reports whole colours only; what is half typed stays in the box until it is left. */
function HexBox({ value, onChange, ...name }: { value: string; onChange: (color: string) => void }) {
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <input
      {...name}
      type="text"
      className="sd-hex"
      spellCheck={false}
      maxLength={9}
      value={typed ?? value}
      onChange={event => {
        setTyped(event.target.value);
        const color = normalizeHexColor(event.target.value);
        if (color) onChange(color);
      }}
      onBlur={() => setTyped(null)}
    />
  );
}

interface SwatchRowProps {
  label: string;
  colors: readonly string[];
  current: string;
  onPick: (color: string) => void;
}

function SwatchRow({ label, colors, current, onPick }: SwatchRowProps) {
  const distinct = [...new Set(colors.map(normalizeHexColor).filter(color => color !== null))];
  if (!distinct.length) return null;
  return (
    <fieldset className="sd-swatch-row">
      <legend>{label}</legend>
      {distinct.map(color => (
        <button
          key={color}
          type="button"
          style={{ background: over(color) }}
          aria-label={color}
          aria-pressed={color === current}
          title={color}
          onClick={() => onPick(color)}
        />
      ))}
    </fieldset>
  );
}

/** A colour with its alpha, and the colours that the streamer already uses. */
export function ColorInput({ value, onChange, swatches = [], ariaLabel }: ColorInputProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const { recent, saved, add, remove } = useContext(SwatchesContext);
  const name = useControlName(ariaLabel);
  const color = normalizeHexColor(value) ?? '#000000';
  const isSaved = saved.some(one => normalizeHexColor(one) === color);
  const pick = (next: string) => onChange(normalizeHexColor(next) ?? color);
  const saveLabel = isSaved ? t('Remove from saved colors') : t('Save this color');

  return (
    <span className="sd-color">
      <button
        ref={button}
        type="button"
        className="sd-swatch"
        style={{ background: over(color) }}
        title={t('Pick a color')}
        aria-label={t('Pick a color')}
        aria-haspopup="dialog"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      />
      <HexBox value={color} onChange={pick} {...name} />
      <Popover
        open={open}
        onClose={() => setOpen(false)}
        anchor={button}
        takesFocus
        gap={6}
        room={PICKER_ROOM}
        ariaLabel={t('Pick a color')}
        className="sd-color-pop"
      >
        <HexAlphaColorPicker color={color} onChange={pick} />
        <div className="sd-color-now">
          <span className="sd-color-chip" style={{ background: over(color) }} />
          <HexBox value={color} onChange={pick} aria-label={t('Color code')} />
          <button
            type="button"
            className="ui-btn-icon ui-btn-sm"
            title={saveLabel}
            aria-label={saveLabel}
            onClick={() => (isSaved ? remove : add)(color)}
          >
            {isSaved ? <BookmarkMinus size={14} /> : <Bookmark size={14} />}
          </button>
        </div>
        <div className="sd-swatches">
          <SwatchRow label={t('Saved')} colors={saved} current={color} onPick={pick} />
          <SwatchRow label={t('In this section')} colors={swatches} current={color} onPick={pick} />
          <SwatchRow label={t('In use')} colors={recent} current={color} onPick={pick} />
        </div>
      </Popover>
    </span>
  );
}

/** The same in the rows of the dock look. */
export const DockColor = (props: DockColorProps) => <ColorInput {...props} />;
