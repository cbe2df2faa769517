export * from './checkWording.ts';
export type { GoTo, ObsRoad } from './NothingShowingHelp.tsx';
export { PrivateTestStep } from './PrivateTestStep.tsx';
export { SettingsCheckRunner } from './SettingsCheckRunner.tsx';
export { useNoWaitingTest } from './useNoWaitingTest.ts';
