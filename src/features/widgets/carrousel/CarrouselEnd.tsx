import { DEFAULTS } from '#shared/settings/index.ts';
import { ResetDefaultsButton } from '../../../components/controls/index.ts';
import { SourceCard } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { useSection } from '../page/useSection.ts';

/** What each tab ends with. Only where the tips stand does its button put them back too. */
export function CarrouselEnd({ withTips = false }) {
  const { section, change } = useSection('carrouselOverlay');
  const profile = useLive('profiles', ({ carrousel }) => carrousel);
  const { tips, tipImages, tipConditions, tipConditionArgs, tipRules } = section;
  const kept = { tips, tipImages, tipConditions, tipConditionArgs, tipRules };
  return (
    <>
      <ResetDefaultsButton
        question={withTips ? t('Click again to reset and to delete your tips') : undefined}
        onReset={() => change({ ...DEFAULTS.settings.carrouselOverlay, ...(!withTips && kept) })}
      />
      <SourceCard
        address={`/?view=carrousel${profile ? `&carrouselProfile=${encodeURIComponent(profile)}` : ''}`}
      />
    </>
  );
}
