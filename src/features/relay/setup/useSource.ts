import { useEffect, useState } from 'react';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import type { RelayState } from '../state/useRelay.ts';
import { rememberSource, sourceOf, wasUsed } from './knownSource.ts';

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

/**
 * Notes what the streamer streams with. Whoever chose that in the first steps, before there was an account, doesn't
 * choose once more in the cloud.
 */
export function useKnownSource(relay: RelayState) {
  const { status, isCloud } = relay;
  const { pick } = useSource(relay);
  const chosen = sourceOf(useSetting('relay'));
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is looked at with each status, and handed on once.
  useEffect(() => {
    if (!status || !rememberSource(status)) return;
    if (isCloud && chosen !== 'obs' && chosen !== sourceOf(status) && !wasUsed(status)) pick(chosen);
  }, [status, isCloud]);
}
