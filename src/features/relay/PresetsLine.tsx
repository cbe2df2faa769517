/*
 * Fills the place of the platform list while it is empty: a busy line as long as there is no
 * error, then a warning with the reason and a retry button.
 */
import { useState } from 'react';
import { Notice, NoticeButton } from '../../components/controls/index.ts';
import { LogoMark } from '../../components/motion/index.ts';
import { t } from '../../i18n/index.ts';
import type { RelayState } from './state/useRelay.ts';

/** Why no platform can be added yet; nothing once the list is there. */
export function PresetsLine({ relay }: { relay: RelayState }) {
  const { presets, presetsError, reloadPresets } = relay;
  const [isTrying, setTrying] = useState(false);
  // Comes before the look at the error, so a list that is already there stays unannounced even
  // when presetsError is set.
  if (presets.length > 0) return null;
  async function retry() {
    // Holds the button disabled until reloadPresets has finished.
    setTrying(true);
    await reloadPresets();
    setTrying(false);
  }
  if (!presetsError) {
    return (
      <p className="sd-hint relay-busy" role="status">
        <LogoMark size={14} />
        {t('Loading the platform list…')}
      </p>
    );
  }
  return (
    <Notice
      tone="warning"
      action={
        <NoticeButton disabled={isTrying} onClick={retry}>
          {isTrying ? t('Trying…') : t('Retry')}
        </NoticeButton>
      }
    >
      {t("Couldn't load the platform list, so platforms can't be added yet: {error}", {
        error: presetsError,
      })}
    </Notice>
  );
}
