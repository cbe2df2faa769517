import { t } from '../../i18n/index.ts';
import { fontStack, OVERLAY_FONTS } from '../../overlay/fonts.ts';
import { SelectMenu } from '../controls/index.ts';

interface FontSelectProps {
  value: string | undefined;
  onChange: (font: string) => void;
}

/** The fonts of an overlay's look, each written in itself. */
export const FontSelect = ({ value = 'Nunito', onChange }: FontSelectProps) => (
  <SelectMenu
    size="md"
    ariaLabel={t('Font')}
    value={value}
    onChange={onChange}
    style={{ fontFamily: fontStack(value) }}
    // One that came with a shared look keeps its name.
    options={[...new Set([...OVERLAY_FONTS, value])].map(font => ({
      value: font,
      label: (
        <span translate="no" style={{ fontFamily: fontStack(font) }}>
          {font}
        </span>
      ),
    }))}
  />
);
