import { Field, SectionCard, SegmentedControl } from '../../../components/controls/index.ts';
import { lookFields } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSection } from '../page/useSection.ts';
import { CarrouselEnd } from './CarrouselEnd.tsx';

/** How long a tip stays, and how the next one comes. */
export default function MotionTab() {
  const { section, change } = useSection('carrouselOverlay');
  const { slider } = lookFields(section, change);
  return (
    <>
      <SectionCard title={t('Timing')}>
        {slider('switchMs', t('How long each tip stays (ms)'), 1000, 30_000, {
          step: 250,
          suffix: '',
          hint: t('How long each tip stays on screen before switching.'),
        })}
        {slider('enterMs', t('Enter ms'), 80, 2000, { step: 20, suffix: '' })}
        {slider('exitMs', t('Exit ms'), 80, 2000, { step: 20, suffix: '' })}
        {slider('widthTweenMs', t('Width tween ms'), 0, 2000, {
          step: 20,
          suffix: '',
          hint: t('How long the pill takes to resize when text length changes.'),
        })}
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
      <CarrouselEnd />
    </>
  );
}
