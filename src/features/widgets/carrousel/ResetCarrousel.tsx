import { DEFAULTS } from '#shared/settings/index.ts';
import { ResetDefaultsButton } from '../../../components/controls/index.ts';
import { useSection } from '../page/useSection.ts';

/** Ends every tab of the carousel: puts all of it back, the tips included. */
export function ResetCarrousel() {
  const { change } = useSection('carrouselOverlay');
  return <ResetDefaultsButton onReset={() => change(DEFAULTS.settings.carrouselOverlay)} />;
}
