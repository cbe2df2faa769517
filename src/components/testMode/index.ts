export { previewOnlyText, testsLockedText, useTestsLocked } from './lock.ts';
export { sendTest } from './sendTest.ts';
export { TestMode } from './TestMode.tsx';
export { LockTip, type PageTest, TestBar, TryBar, TryMenu } from './TryBar.tsx';
export { TEST_EVENTS } from './tests.ts';
export { UnlockTests } from './UnlockTests.tsx';
