import { type CSSProperties, type ReactNode, useRef, useState } from 'react';
import { HexColorPicker } from 'react-colorful';
import { t } from '../../i18n/index.ts';
import { Popover } from '../layers/Popover.tsx';
import { isOpaqueHex } from './colors.ts';
import { useControlName } from './fieldLabel.tsx';
import type { Styled } from './props.ts';

/** The least room under the button that a picker without swatches opens into. */
const PICKER_ROOM = 248;

interface SwatchProps {
  background: string;
  title?: string;
  ariaLabel?: string;
  className?: string;
  style?: CSSProperties;
  /** The least room under the button that the picker opens into; by default what it needs. */
  room?: number;
  /** What it opens. */
  children: ReactNode;
}

/** A button in the colour that it lets the streamer pick. */
export function Swatch({
  background,
  title = t('Pick a color'),
  ariaLabel,
  className = '',
  style,
  room,
  children,
}: SwatchProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const name = useControlName(ariaLabel, title);
  return (
    <>
      <button
        ref={button}
        type="button"
        className={`sd-swatch ${className}`.trim()}
        style={{ background, ...style }}
        title={title}
        aria-haspopup="dialog"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        {...name}
      />
      <Popover
        open={open}
        onClose={() => setOpen(false)}
        anchor={button}
        takesFocus
        gap={6}
        room={room}
        ariaLabel={title}
        className="sd-color-pop"
      >
        {children}
      </Popover>
    </>
  );
}

/** For the element around a colour field: the field names its sliders in English only. */
export function nameSliders(around: HTMLElement | null) {
  const names: Record<string, string> = { Color: t('Color'), Hue: t('Hue'), Alpha: t('Opacity') };
  for (const slider of around?.querySelectorAll('[role=slider]') ?? [])
    slider.ariaLabel = names[slider.ariaLabel ?? ''] ?? slider.ariaLabel;
}

interface ColorPickerProps extends Styled {
  value: string | null | undefined;
  onChange: (color: string) => void;
  fallback?: string;
  title?: string;
  /** 28 pixels, unless a class says otherwise. */
  size?: number;
}

/** A swatch that opens a colour field. */
export function ColorPicker({
  value,
  onChange,
  fallback = '#000000',
  className,
  style,
  title,
  size,
}: ColorPickerProps) {
  const shown = [value, fallback].find(isOpaqueHex) ?? '#000000';
  return (
    <Swatch
      background={shown}
      title={title}
      ariaLabel={title}
      className={className}
      style={{ width: size, height: size, ...style }}
      room={PICKER_ROOM}
    >
      <div ref={nameSliders}>
        <HexColorPicker color={shown} onChange={onChange} />
      </div>
      <div className="sd-color-now">
        <span className="sd-color-chip" style={{ background: shown }} />
        <code>{shown}</code>
      </div>
    </Swatch>
  );
}

interface ColorFieldProps {
  value: string | null | undefined;
  /** Every typed text, half a colour included. */
  onChange: (text: string) => void;
  placeholder?: string;
  swatchClassName?: string;
}

export function ColorField({ value, onChange, placeholder, swatchClassName }: ColorFieldProps) {
  return (
    <span className="sd-color-field">
      <ColorPicker
        value={value}
        onChange={onChange}
        fallback={placeholder}
        className={swatchClassName}
        title={t('Pick background color')}
      />
      <input
        type="text"
        className="ui-input sd-hex"
        aria-label={t('Background color')}
        value={value ?? ''}
        placeholder={placeholder}
        spellCheck={false}
        onChange={event => onChange(event.target.value)}
      />
    </span>
  );
}
