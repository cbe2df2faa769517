import type { LegacyWebhook } from '#shared/settings/legacyWebhooks.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { apiPostWithToast } from '../../../services/api.ts';

/** The older webhooks, and a way to change them. */
export function useTriggers() {
  const { updateSetting, saved } = useAppWindow();
  const triggers = useSetting('triggers');
  return {
    triggers,
    change: (fields: Partial<typeof triggers>) => updateSetting('triggers', old => ({ ...old, ...fields })),
    /** Calls a webhook for a made-up gift. */
    async test(action: LegacyWebhook) {
      // A key that was just typed is known to the app alone from then on.
      if (!(await saved())) return null;
      return apiPostWithToast('POST /api/triggers/test', {
        body: { action },
        failMessage: t('Could not run the test'),
      });
    },
  };
}
