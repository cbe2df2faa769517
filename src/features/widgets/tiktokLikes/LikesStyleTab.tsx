/*
 * Draws the settings for how the like hearts look: colors, viewers' pictures and size. A switch
 * decides whether the controls that depend on it are drawn, and hiding them leaves their stored
 * values alone. The section is shared with the motion tab.
 */
import { SectionCard } from '../../../components/controls/index.ts';
import { lookFields } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSection } from '../page/useSection.ts';
import { LikesEnd, LikesHead } from './parts.tsx';

/** What the hearts for TikTok likes look like. */
export default function LikesStyleTab() {
  // section drives both the controls' values and which of them show, so flipping a switch redraws
  // the tab with or without its details.
  const { section, change } = useSection('tiktokLikesOverlay');
  const { slider, toggle, color } = lookFields(section, change);
  // avatarChance and sizeJitter are used as parts of 1 although their sliders show percent. With a
  // base size of 48 and a variation of 0.25, hearts come out between 36 and 60 px.
  return (
    <>
      <LikesHead />
      <SectionCard title={t('Color')}>
        {toggle(
          'randomColor',
          t('Random heart color'),
          t("Uses TikTok's colors. Turn off to pick your own two."),
        )}
        {!section.randomColor && (
          <>
            {color('color1', t('Heart color 1'))}
            {color('color2', t('Heart color 2'))}
          </>
        )}
      </SectionCard>
      <SectionCard title={t('Profile picture')}>
        {toggle('showAvatar', t('Show avatars'))}
        {section.showAvatar &&
          slider('avatarChance', t('Avatar chance (%)'), 0, 100, {
            isPart: true,
            step: 5,
            suffix: '',
            hint: t("How many hearts carry the liker's profile picture (0 = never, 100 = always)."),
          })}
      </SectionCard>
      <SectionCard title={t('Size')}>
        {slider('heartSize', t('Base heart size'), 16, 128, { step: 2 })}
        {toggle('randomSize', t('Random size'), t('Makes each heart a little bigger or smaller.'))}
        {section.randomSize &&
          slider('sizeJitter', t('Size variation (%)'), 0, 80, {
            isPart: true,
            step: 5,
            suffix: '',
            hint: t('How much bigger or smaller than the base size a heart can be, when Random size is on.'),
          })}
      </SectionCard>
      <LikesEnd />
    </>
  );
}
