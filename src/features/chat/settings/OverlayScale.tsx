/*
 * Draws the card that sets how large the chat overlay is: a slider in percent over a setting that
 * is stored as a factor. The setting is read twice, once as the edited look has it and once as the
 * global value, so that a profile can show whether it overrides the global scale or follows it.
 */
import { MutedText, SectionCard } from '../../../components/controls/index.ts';
import { Slider } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLookSetting, useSetting } from '../../../live/index.tsx';
import { useEditedProfile } from '../profiles/chatProfiles.ts';
import { FollowGlobal } from './FollowGlobal.tsx';

/**
 * A factor of 1.25 gives 125. Rounding drops floating-point leftovers: 1.1 * 100 is
 * 110.00000000000001 and becomes 110.
 */
const percentOf = (scale: number) => Math.round(scale * 100);

/** How large the whole chat is drawn. A profile follows the global size until it gets one of its own. */
export function OverlayScale() {
  const { updateSetting } = useAppWindow();
  const scale = useLookSetting('overlayScale');
  const percent = percentOf(useSetting('overlayScale'));
  const profile = useEditedProfile();

  const hint = profile
    ? t(
        'Scales the Chat Overlay for the "{profile}" profile only. Each profile can have its own scale, so a small mobile-portrait profile can be smaller than your desktop profile. If no override is set here, the profile inherits the Global scale.',
        { profile: profile.name || t('profile') },
      )
    : t(
        "Size of the chat overlay only. Other overlays have their own size settings. The chat never gets wider than your OBS canvas, so it won't be cut off.",
      );

  // A scale of 0 or a missing one puts the slider at 100%, and moving it to 125 stores 1.25. The
  // line below tests whether the profile has the key, not what its value is, so an override equal
  // to the global scale still counts as an override.
  return (
    <SectionCard title={t('Chat overlay scale')}>
      <Slider
        label={t('Chat overlay size')}
        hint={hint}
        min={50}
        max={300}
        step={5}
        suffix="%"
        value={percentOf(scale || 1)}
        onChange={value => updateSetting('overlayScale', value / 100)}
      />
      {profile && (
        <div className="chat-scale-source">
          <MutedText>
            {'overlayScale' in profile.overrides
              ? t('Profile override active (Global is {percent}%)', { percent })
              : t('Inheriting Global ({percent}%)', { percent })}
          </MutedText>
          <FollowGlobal name="overlayScale" label={t('Inherit from Global')} />
        </div>
      )}
    </SectionCard>
  );
}
