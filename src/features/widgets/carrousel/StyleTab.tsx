import { ComboInput, Field, SectionCard } from '../../../components/controls/index.ts';
import { lookFields } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { OVERLAY_FONTS } from '../../../overlay/fonts.ts';
import { useSection } from '../page/useSection.ts';
import { CarrouselEnd } from './CarrouselEnd.tsx';

/** How the pill around a tip looks. */
export default function StyleTab() {
  const { section, change } = useSection('carrouselOverlay');
  const { slider, toggle, color } = lookFields(section, change);
  return (
    <>
      <SectionCard title={t('Pill style')}>
        {color('bgColor', t('Background'))}
        {slider('bgOpacity', t('Background α'), 0, 100, { isPart: true, step: 5 })}
        {color('textColor', t('Text color'))}
        <Field label={t('Font family')}>
          <ComboInput
            maxLength={80}
            options={OVERLAY_FONTS}
            value={section.fontFamily}
            onChange={fontFamily => change({ fontFamily })}
          />
        </Field>
        {slider('fontWeight', t('Font weight'), 100, 900, { step: 100, suffix: '' })}
        {slider('fontSize', t('Font size'), 10, 96)}
        {slider('paddingX', t('Padding X'), 0, 80)}
        {slider('paddingY', t('Padding Y'), 0, 60)}
        {slider('borderRadius', t('Corner radius'), 0, 999, {
          hint: t('Set to 999 for a fully rounded capsule.'),
        })}
        {toggle('shadow', t('Shadow'))}
        {section.shadow && slider('shadowStrength', t('Shadow strength'), 0, 40, { suffix: '' })}
      </SectionCard>
      <CarrouselEnd />
    </>
  );
}
