import { useState } from 'react';
import { t } from '../../../i18n/index.ts';
import { useAppWindow } from '../../../live/index.tsx';
import type { RelayState } from '../state/useRelay.ts';

/**
 * Saves what the streamer streams with, "phone" or a program's id. The relay in the cloud has a copy of its own; the
 * app's is what overlays and checks go by.
 */
export function useSource(relay: RelayState) {
  const { updateSetting } = useAppWindow();
  const [isSaving, setSaving] = useState(false);

  async function pick(id: string) {
    if (isSaving) return;
    setSaving(true);
    const source = id === 'phone' ? { ingestSource: 'phone' } : { ingestSource: 'obs', ingestApp: id };
    const isSaved = relay.isCloud
      ? (await relay.act('POST /api/relay/settings', {
          body: source,
          failMessage: t("That wasn't saved"),
        })) !== null
      : await relay.setRelay(source);
    if (isSaved && relay.isCloud) updateSetting('relay', old => ({ ...old, ...source }));
    setSaving(false);
  }
  return { isSaving, pick: (id: string) => void pick(id) };
}
