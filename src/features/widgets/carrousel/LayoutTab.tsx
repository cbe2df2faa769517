import { SectionCard } from '../../../components/controls/index.ts';
import { lookFields } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSection } from '../page/useSection.ts';
import { CarrouselEnd } from './CarrouselEnd.tsx';

/** Where on the screen the carousel stands. */
export default function LayoutTab() {
  const { section, change } = useSection('carrouselOverlay');
  const { slider, align, choice } = lookFields(section, change);
  return (
    <>
      <SectionCard title={t('Position')}>
        {align('alignment', t('Align'))}
        {choice('vertical', t('Vertical [position]'), [
          { value: 'top', label: t('Top') },
          { value: 'bottom', label: t('Bottom') },
        ])}
        {slider('edgeX', t('Edge X'), 0, 400)}
        {slider('edgeY', t('Edge Y'), 0, 400)}
        {slider('maxWidth', t('Max width'), 200, 1800, { step: 10 })}
      </SectionCard>
      <CarrouselEnd />
    </>
  );
}
