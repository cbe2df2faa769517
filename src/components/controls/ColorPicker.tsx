import { useRef, useState } from 'react';
import { HexColorPicker } from 'react-colorful';
import { t } from '../../i18n/index.ts';
import { Popover } from '../layers/Popover.tsx';
import { isOpaqueHex } from './colors.ts';
import type { ColorFieldProps, ColorPickerProps } from './props.ts';

/** The least room under the button that the picker opens into. */
export const PICKER_ROOM = 248;

/** A swatch that opens a colour field. */
export function ColorPicker({
  value,
  onChange,
  fallback = '#000000',
  className = '',
  style,
  title = t('Pick a color'),
  size,
}: ColorPickerProps) {
  const button = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const shown = [value, fallback].find(isOpaqueHex) ?? '#000000';
  return (
    <>
      <button
        ref={button}
        type="button"
        className={`sd-swatch ${className}`.trim()}
        style={{ width: size, height: size, background: shown, ...style }}
        title={title}
        aria-label={title}
        aria-haspopup="dialog"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      />
      <Popover
        open={open}
        onClose={() => setOpen(false)}
        anchor={button}
        takesFocus
        gap={6}
        room={PICKER_ROOM}
        ariaLabel={title}
        className="sd-color-pop"
      >
        <HexColorPicker color={shown} onChange={onChange} />
        <div className="sd-color-now">
          <span className="sd-color-chip" style={{ background: shown }} />
          <code>{shown}</code>
        </div>
      </Popover>
    </>
  );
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
