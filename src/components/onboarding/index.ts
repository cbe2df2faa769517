export { isNewUserWithoutAlerts, isNewUserWithoutOverlay } from './record.ts';
export { markTtsSetupDone } from './ttsSetup.ts';
export { type OnboardingChecklist, useOnboardingChecklist } from './useOnboardingChecklist.ts';
export { useReadAloudPrompt } from './useReadAloudPrompt.ts';
