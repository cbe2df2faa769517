import { useEffect, useState } from 'react';
import { PHONE_APPS } from '#shared/streamApps/index.ts';
import { useAppWindow } from '../../../../live/index.tsx';
import { keep, recall } from '../../../../services/stored.ts';
import type { RelayState } from '../../state/useRelay.ts';

const CHOSEN = 'sendaro.guide.phoneApp';

/** The relay in the cloud knows the app by its id; for this PC it is one of the streaming apps. */
export function usePhoneApp({ status, setRelay }: RelayState, isUsed: boolean) {
  const { updateSetting } = useAppWindow();
  const [id, setId] = useState(() => status?.phoneApp || recall(CHOSEN) || '');
  function save(phoneApp: string) {
    void setRelay({ phoneApp });
    updateSetting('relay', old => ({ ...old, phoneApp: 'app' }));
  }
  const isUnsaved = isUsed && status !== null && !status.phoneApp && id !== '';
  // biome-ignore lint/correctness/useExhaustiveDependencies: a refused save isn't tried again with every status.
  useEffect(() => {
    if (isUnsaved) save(id);
  }, [isUsed]);
  return {
    app: PHONE_APPS.find(one => one.id === id),
    choose(next: string) {
      setId(next);
      keep(CHOSEN, next);
      save(next);
    },
  };
}
