/*
 * Lets the streamer pick a font from `OVERLAY_FONTS`, with the closed menu written in the chosen
 * font as well.
 */
import { SelectMenu } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { fontStack, OVERLAY_FONTS } from '../../../overlay/fonts.ts';

interface PillFontSelectProps {
  /**
   * While undefined, the menu shows `Nunito` as chosen, but `onChange` isn't called, so nothing is
   * stored until somebody picks.
   */
  value: string | undefined;
  onChange: (font: string) => void;
}

/** The fonts of an overlay's look, each written in itself. */
export const PillFontSelect = ({ value = 'Nunito', onChange }: PillFontSelectProps) => (
  <SelectMenu
    size="md"
    ariaLabel={t('Font')}
    value={value}
    onChange={onChange}
    style={{ fontFamily: fontStack(value) }}
    options={OVERLAY_FONTS.map(font => ({
      value: font,
      label: (
        <span translate="no" style={{ fontFamily: fontStack(font) }}>
          {font}
        </span>
      ),
    }))}
  />
);
