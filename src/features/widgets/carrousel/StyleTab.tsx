import { ColorInput, Field, SectionCard, SwitchRow } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSection } from '../page/useSection.ts';
import { NumberField, ResetCarrousel } from './fields.tsx';

/** How the pill around a tip looks. */
export default function StyleTab() {
  const { section, change } = useSection('carrouselOverlay');
  return (
    <>
      <SectionCard title={t('Pill style')}>
        <Field label={t('Background')}>
          <ColorInput value={section.bgColor} onChange={bgColor => change({ bgColor })} />
        </Field>
        <NumberField name="bgOpacity" label={t('Background α')} min={0} max={1} step={0.05} />
        <Field label={t('Text color')}>
          <ColorInput value={section.textColor} onChange={textColor => change({ textColor })} />
        </Field>
        <Field label={t('Font family')}>
          <input
            className="ui-input"
            value={section.fontFamily}
            onChange={({ target }) => change({ fontFamily: target.value })}
          />
        </Field>
        <NumberField name="fontWeight" label={t('Font weight')} min={100} max={900} step={100} />
        <NumberField name="fontSize" label={t('Font size')} min={10} max={96} suffix="px" />
        <NumberField name="paddingX" label={t('Padding X')} min={0} max={80} suffix="px" />
        <NumberField name="paddingY" label={t('Padding Y')} min={0} max={60} suffix="px" />
        <NumberField
          name="borderRadius"
          label={t('Corner radius')}
          hint={t('Set to 999 for a fully rounded capsule.')}
          min={0}
          max={999}
          suffix="px"
        />
        <SwitchRow label={t('Shadow')} checked={section.shadow} onChange={shadow => change({ shadow })} />
        {section.shadow && (
          <NumberField name="shadowStrength" label={t('Shadow strength')} min={0} max={40} />
        )}
      </SectionCard>
      <ResetCarrousel />
    </>
  );
}
