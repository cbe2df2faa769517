export { newAction, SILENT_STEP, suggestedActions } from './starters.ts';
export { useLibrary } from './useLibrary.ts';
