import { DEFAULTS } from '#shared/settings/index.ts';
import { ResetDefaultsButton } from '../../../components/controls/index.ts';
import { useSection } from '../page/useSection.ts';

/** Puts all of the carousel back. Only where the tips stand do they go too. */
export function ResetCarrousel({ withTips = false }) {
  const { section, change } = useSection('carrouselOverlay');
  const { tips, tipImages, tipConditions, tipConditionArgs, tipRules } = section;
  const kept = { tips, tipImages, tipConditions, tipConditionArgs, tipRules };
  return (
    <ResetDefaultsButton
      onReset={() => change({ ...DEFAULTS.settings.carrouselOverlay, ...(!withTips && kept) })}
    />
  );
}
