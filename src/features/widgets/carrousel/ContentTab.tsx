import '../page/items.css';
import './carrouselPage.css';
import { SectionCard, SwitchRow } from '../../../components/controls/index.ts';
import { lookFields } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLive } from '../../../live/index.tsx';
import { useSection } from '../page/useSection.ts';
import { CarrouselEnd } from './CarrouselEnd.tsx';
import { TipList } from './TipList.tsx';

/** What the carousel says, and when. */
export default function ContentTab() {
  const { live } = useAppWindow();
  const { section, change } = useSection('carrouselOverlay');
  const { slider } = lookFields(section, change);
  return (
    <>
      <SectionCard
        title={t('Tips [carousel]')}
        hint={t(
          'Type { in any tip to add words that are filled in for you: TTS group, channel, stream title/game/uptime, viewer count, now-playing, date/time. While one of them is empty, such as the song while none plays, its tip waits.',
        )}
      >
        <SwitchRow
          label={t('Show all tips in preview')}
          hint={t('Preview only: the actual overlay still cycles normally.')}
          checked={useLive('showsAllTips')}
          onChange={on => live.showsAllTips.set(on)}
        />
        <TipList config={section} onChange={change} />
      </SectionCard>
      <SectionCard title={t('Image')}>
        {slider('imageSize', t('Size'), 0, 200, {
          hint: t('0 = auto-fit the pill height. Otherwise pixels.'),
        })}
        {slider('imageGap', t('Gap'), 0, 40, { hint: t('Space between the image and the tip text.') })}
      </SectionCard>
      <CarrouselEnd withTips />
    </>
  );
}
