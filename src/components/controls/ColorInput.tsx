import { Bookmark, BookmarkMinus } from 'lucide-react';
import { createContext, useContext, useState } from 'react';
import { HexAlphaColorPicker } from 'react-colorful';
import { t } from '../../i18n/index.ts';
import { nameSliders, Swatch } from './ColorPicker.tsx';
import { CHECKERBOARD, normalizeHexColor } from './colors.ts';
import { useControlName } from './fieldLabel.tsx';

const nothing = () => {};

export interface Swatches {
  recent: readonly string[];
  saved: readonly string[];
  add: (color: string) => void;
  remove: (color: string) => void;
}

/** The streamer's colours; a page that provides none offers none. */
export const SwatchesContext = createContext<Swatches>({
  recent: [],
  saved: [],
  add: nothing,
  remove: nothing,
});

const over = (color: string) => `linear-gradient(${color}, ${color}), ${CHECKERBOARD}`;

/** "#abc" and "#abcd" are colours too, but on the way to "#abcdef" viewers would see both. */
const LONGEST_SHORT = '#abcd'.length;

/** Reports whole colours only, and short ones once the typing is over. */
function HexBox({ value, onChange, ...name }: { value: string; onChange: (color: string) => void }) {
  const [typed, setTyped] = useState<string | null>(null);

  function report(text: string | null) {
    const color = normalizeHexColor(text);
    if (color && color !== value) onChange(color);
  }

  return (
    <input
      {...name}
      type="text"
      className="sd-hex"
      spellCheck={false}
      maxLength={9}
      value={typed ?? value}
      onChange={event => {
        const text = event.target.value;
        setTyped(text);
        if (text.length > LONGEST_SHORT) report(text);
      }}
      onKeyDown={event => {
        if (event.key === 'Enter') report(typed);
      }}
      onBlur={() => {
        report(typed);
        setTyped(null);
      }}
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

interface PickerProps {
  color: string;
  onPick: (color: string) => void;
  swatches: readonly string[];
}

/** A component of its own: only an open picker asks for the streamer's colours. */
function AlphaPicker({ color, onPick, swatches }: PickerProps) {
  const { recent, saved, add, remove } = useContext(SwatchesContext);
  const isSaved = saved.some(one => normalizeHexColor(one) === color);
  const saveLabel = isSaved ? t('Remove from saved colors') : t('Save this color');
  const row = { current: color, onPick };
  return (
    <>
      <div ref={nameSliders}>
        <HexAlphaColorPicker color={color} onChange={onPick} />
      </div>
      <div className="sd-color-now">
        <span className="sd-color-chip" style={{ background: over(color) }} />
        <HexBox value={color} onChange={onPick} aria-label={t('Color code')} />
        {add !== nothing && (
          <button
            type="button"
            className="ui-btn-icon ui-btn-sm"
            title={saveLabel}
            aria-label={saveLabel}
            onClick={() => (isSaved ? remove : add)(color)}
          >
            {isSaved ? <BookmarkMinus size={14} /> : <Bookmark size={14} />}
          </button>
        )}
      </div>
      <div className="sd-swatches">
        <SwatchRow label={t('Saved')} colors={saved} {...row} />
        <SwatchRow label={t('In this section')} colors={swatches} {...row} />
        <SwatchRow label={t('In use')} colors={recent} {...row} />
      </div>
    </>
  );
}

export interface ColorInputProps {
  value: string | null | undefined;
  onChange: (color: string) => void;
  swatches?: readonly string[];
  ariaLabel?: string;
}

/** A colour with its alpha, and the colours that the streamer already uses. */
export function ColorInput({ value, onChange, swatches = [], ariaLabel }: ColorInputProps) {
  const name = useControlName(ariaLabel);
  const color = normalizeHexColor(value) ?? '#000000';
  const pick = (next: string) => onChange(normalizeHexColor(next) ?? color);
  return (
    <span className="sd-color">
      <Swatch background={over(color)} ariaLabel={ariaLabel}>
        <AlphaPicker color={color} onPick={pick} swatches={swatches} />
      </Swatch>
      <HexBox value={color} onChange={pick} {...name} />
    </span>
  );
}

type DockColorProps = Omit<ColorInputProps, 'swatches'>;

/** The same in the rows of the dock look. */
export const DockColor = (props: DockColorProps) => <ColorInput {...props} />;
