/*
 * Draws the settings for how the like hearts travel and how many may be on screen. The values live
 * in the same section that the style tab edits, and createHeart in hearts.ts reads most of them
 * when it makes a heart. LikesHead and LikesEnd frame the page the same way as the style tab.
 */
import { CollapsibleCard, howMany, SectionCard } from '../../../components/controls/index.ts';
import { lookFields } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSection } from '../page/useSection.ts';
import { LikesEnd, LikesHead } from './parts.tsx';

/** How the hearts for TikTok likes move. */
export default function LikesMotionTab() {
  // The reset button in LikesEnd works on this whole section, so it also resets what the style tab
  // shows.
  const { section, change } = useSection('tiktokLikesOverlay');
  const { slider, toggle } = lookFields(section, change);
  // spawnX and riseDistance are parts of the screen, not pixels: a start spot of 0.25 on a page
  // 1920 wide is 480 px. driftX is in pixels, and its sign is drawn per heart, so 100 means
  // anywhere from 100 to the left to 100 to the right. The start spot is hidden while randomX is
  // on, because createHeart then ignores it.
  return (
    <>
      <LikesHead />
      <SectionCard title={t('Motion')}>
        {toggle(
          'randomX',
          t('Start anywhere across'),
          t('On: hearts start anywhere across the screen. Off: they all start from one spot.'),
        )}
        {!section.randomX &&
          slider('spawnX', t('Start spot'), 0, 1, {
            step: 0.01,
            suffix: '',
            hint: t('Where hearts start: 0 is the left edge, 1 the right edge.'),
          })}
        {slider('driftX', t('Horizontal drift'), 0, 300, {
          step: 5,
          hint: t('How far hearts sway sideways as they float up.'),
        })}
        {slider('riseDistance', t('Rise distance'), 0.3, 1.5, {
          step: 0.05,
          suffix: '',
          hint: t('How far up the screen a heart floats: 1 is the full height.'),
        })}
        {slider('durationMs', t('How long a heart stays (ms)'), 1000, 10_000, {
          step: 100,
          suffix: '',
          hint: t('Each heart fades out after this. 1000 ms is 1 second.'),
        })}
        {toggle(
          'growIn',
          t('Grow as they appear'),
          t('On: hearts grow from nothing. Off: they appear full size and float.'),
        )}
      </SectionCard>
      <CollapsibleCard id="likesMost" title={t('Performance')} summary={howMany(section.maxParticles)}>
        {slider('maxParticles', t('Most hearts at once'), 10, 500, {
          step: 5,
          suffix: '',
          hint: t('When more than this are on screen, the oldest go first.'),
        })}
      </CollapsibleCard>
      <LikesEnd />
    </>
  );
}
