import { t } from '../../i18n/index.ts';
import { useSetting } from '../../live/index.tsx';
import { readAddress } from '../../services/pageAddress.ts';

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

/** The same that the top of the window says, at once. */
export const useTestsLocked = () => useSetting('productionMode');
