/*
 * Lets the streamer pick which platforms feed one chat profile. The choice is stored as an
 * override inside that profile, and removing the override makes it follow Global again.
 */
import { changeById } from '#shared/byId.ts';
import { isList, isText } from '#shared/settings/rules.ts';
import { SectionCard } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { useAppWindow } from '../../../../live/index.tsx';
import { type ChatProfile, withOverride } from '../../profiles/chatProfiles.ts';
import { allPlatforms, PlatformChips } from '../../profiles/PlatformChips.tsx';
import { FollowGlobal } from '../FollowGlobal.tsx';

/** The platforms that a profile shows. Without a choice of its own that is every one. */
export function ProfilePlatforms({ profile: { id, overrides } }: { profile: ChatProfile }) {
  const { updateSetting } = useAppWindow();
  // The stored override is checked before use: anything that is not a list counts as no choice,
  // and entries that are not text are dropped.
  const shown = isList(overrides.platforms) ? overrides.platforms.filter(isText) : allPlatforms();
  // Hands over a function instead of a finished array, so the change is applied to the list of
  // profiles that it is given, and only to the one with this `id`.
  const save = (platforms: string[]) =>
    updateSetting('chatProfiles', profiles =>
      changeById(profiles, id, { overrides: withOverride(overrides, 'platforms', platforms) }),
    );
  return (
    <SectionCard
      title={t('Platforms')}
      hint={t(
        "Only messages from these platforms feed this profile's URL. Every platform is on by default: click a chip to remove it from this profile's feed.",
      )}
    >
      <PlatformChips value={shown} onChange={save} />
      <FollowGlobal name="platforms" label={t('Reset to Global (all platforms)')} />
    </SectionCard>
  );
}
