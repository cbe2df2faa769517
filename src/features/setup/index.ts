import { onDemand } from '../../services/onDemand.ts';
import type { FirstRunProps } from './FirstRunSetup.tsx';

export { SetupChecklist, useSetupChecklist } from './checklist.tsx';
export { openSetup, takeOpenSetup } from './openSetup.ts';
export { SetupLoadingSkeleton } from './SetupLoading.tsx';
export { SetupPanel } from './SetupPanel.tsx';
export { SetupSummaryLine } from './SetupSummaryLine.tsx';

/** With a picture of the chat in it, which draws every style. */
export const loadFirstRunSetup = onDemand<FirstRunProps>('first setup', () => import('./FirstRunSetup.tsx'));
