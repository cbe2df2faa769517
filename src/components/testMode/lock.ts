import { useEffect, useState } from 'react';
import { isSwitch } from '#shared/settings/rules.ts';
import { t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { readAddress } from '../../services/pageAddress.ts';

const ASK_EVERY_MS = 4000;

export type TestLockState = 'ready' | 'preview' | 'blocked';

/** What a test button may do. A lock that isn't known yet counts as open: the server refuses in any case. */
export function testLockState(locked: boolean | null, previewAllowed: boolean): TestLockState {
  if (!locked) return 'ready';
  return previewAllowed ? 'preview' : 'blocked';
}

export const testsLockedText = () =>
  t('Tests are locked. Click "Tests locked" at the top of the main window to unlock them.');

/** The docks have the same pages, without the preview beside them. */
export const hasPreview = () => readAddress().view !== 'docks';

export const previewOnlyText = () =>
  hasPreview()
    ? t('Tests are locked, so tests are drawn in this preview only. Nothing is sent to your stream.')
    : testsLockedText();

/** The lock as the server has it, for pages that don't hold the settings; null until it has answered. */
export function useTestsLocked() {
  const [locked, setLocked] = useState<boolean | null>(null);
  useEffect(() => {
    const ask = () =>
      apiRequest('GET /api/simulate/status').then(
        ({ productionMode }) => isSwitch(productionMode) && setLocked(productionMode),
        () => {},
      );
    ask();
    const timer = setInterval(ask, ASK_EVERY_MS);
    return () => clearInterval(timer);
  }, []);
  return locked;
}
