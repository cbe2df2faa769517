import { useLive } from '../../../app/state/index.tsx';
import { useStreamAppWords } from '../../../app/useStreamAppWords.ts';
import {
  ColorInput,
  CopyableUrl,
  Field,
  SectionCard,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { Slider } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { PC_ORIGIN } from '../../../services/address.ts';
import { useSection } from '../page/useSection.ts';
import { LikeTests, ResetLikes } from './parts.tsx';

/** What the hearts for TikTok likes look like. */
export default function LikesStyleTab() {
  const { section, change } = useSection('tiktokLikesOverlay');
  const { Source } = useStreamAppWords();
  const profile = useLive('profiles', ({ likes }) => likes);
  const address = `${PC_ORIGIN}/?view=tiktoklikes`;
  return (
    <>
      <SectionCard
        title={Source}
        hintInline={t(
          'Hearts float up your screen when TikTok viewers tap to like your live. Press Test burst to see them.',
        )}
      >
        <CopyableUrl url={profile ? `${address}&likesProfile=${encodeURIComponent(profile)}` : address} />
        <LikeTests />
      </SectionCard>
      <SectionCard title={t('Color')}>
        <SwitchRow
          label={t('Random heart color')}
          hint={t("Uses TikTok's colors. Turn off to pick your own two.")}
          checked={section.randomColor}
          onChange={randomColor => change({ randomColor })}
        />
        {!section.randomColor && (
          <>
            <Field label={t('Heart color 1')}>
              <ColorInput value={section.color1} onChange={color1 => change({ color1 })} />
            </Field>
            <Field label={t('Heart color 2')}>
              <ColorInput value={section.color2} onChange={color2 => change({ color2 })} />
            </Field>
          </>
        )}
      </SectionCard>
      <SectionCard title={t('Profile picture')}>
        <SwitchRow
          label={t('Show avatars')}
          checked={section.showAvatar}
          onChange={showAvatar => change({ showAvatar })}
        />
        {section.showAvatar && (
          <Slider
            label={t('Avatar chance (%)')}
            hint={t("How many hearts carry the liker's profile picture (0 = never, 100 = always).")}
            min={0}
            max={100}
            step={5}
            value={Math.round(section.avatarChance * 100)}
            onChange={percent => change({ avatarChance: percent / 100 })}
          />
        )}
      </SectionCard>
      <SectionCard title={t('Size')}>
        <Slider
          label={t('Base heart size')}
          min={16}
          max={128}
          step={2}
          suffix="px"
          value={section.heartSize}
          onChange={heartSize => change({ heartSize })}
        />
        <SwitchRow
          label={t('Random size')}
          hint={t('Makes each heart a little bigger or smaller.')}
          checked={section.randomSize}
          onChange={randomSize => change({ randomSize })}
        />
        {section.randomSize && (
          <Slider
            label={t('Size variation (%)')}
            hint={t('How much bigger or smaller than the base size a heart can be, when Random size is on.')}
            min={0}
            max={80}
            step={5}
            value={Math.round(section.sizeJitter * 100)}
            onChange={percent => change({ sizeJitter: percent / 100 })}
          />
        )}
      </SectionCard>
      <ResetLikes />
    </>
  );
}
