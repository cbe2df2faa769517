import { Field, SectionCard, SegmentedControl } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSection } from '../page/useSection.ts';
import { NumberField, ResetCarrousel } from './fields.tsx';

/** How long a tip stays, and how the next one comes. */
export default function MotionTab() {
  const { section, change } = useSection('carrouselOverlay');
  return (
    <>
      <SectionCard title={t('Timing')}>
        <NumberField
          name="switchMs"
          label={t('How long each tip stays (ms)')}
          hint={t('How long each tip stays on screen before switching.')}
          min={1000}
          max={30_000}
          step={250}
        />
        <NumberField name="enterMs" label={t('Enter ms')} min={80} max={2000} step={20} />
        <NumberField name="exitMs" label={t('Exit ms')} min={80} max={2000} step={20} />
        <NumberField
          name="widthTweenMs"
          label={t('Width tween ms')}
          hint={t('How long the pill takes to resize when text length changes.')}
          min={0}
          max={2000}
          step={20}
        />
      </SectionCard>
      <SectionCard title={t('Animation')}>
        <Field label={t('Style')}>
          <SegmentedControl
            value={section.animation}
            onChange={animation => change({ animation })}
            options={[
              { value: 'slide', label: t('Slide') },
              { value: 'fade', label: t('Fade') },
              { value: 'pop', label: t('Pop') },
              { value: 'flip', label: t('Flip') },
            ]}
          />
        </Field>
      </SectionCard>
      <ResetCarrousel />
    </>
  );
}
