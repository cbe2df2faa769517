import { Field, SectionCard, SegmentedControl } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSection } from '../page/useSection.ts';
import { NumberField, ResetCarrousel } from './fields.tsx';

/** Where on the screen the carousel stands. */
export default function LayoutTab() {
  const { section, change } = useSection('carrouselOverlay');
  return (
    <>
      <SectionCard title={t('Position')}>
        <Field label={t('Align')}>
          <SegmentedControl
            value={section.alignment}
            onChange={alignment => change({ alignment })}
            options={[
              { value: 'left', label: t('Left') },
              { value: 'center', label: t('Center') },
              { value: 'right', label: t('Right') },
            ]}
          />
        </Field>
        <Field label={t('Vertical')}>
          <SegmentedControl
            value={section.vertical}
            onChange={vertical => change({ vertical })}
            options={[
              { value: 'top', label: t('Top') },
              { value: 'bottom', label: t('Bottom') },
            ]}
          />
        </Field>
        <NumberField name="edgeX" label={t('Edge X')} min={0} max={400} suffix="px" />
        <NumberField name="edgeY" label={t('Edge Y')} min={0} max={400} suffix="px" />
        <NumberField name="maxWidth" label={t('Max width')} min={200} max={1800} step={10} suffix="px" />
      </SectionCard>
      <ResetCarrousel />
    </>
  );
}
