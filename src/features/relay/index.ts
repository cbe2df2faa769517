export { ReportCard } from './report/ReportCard.tsx';
export { type RelayState, useRelay } from './state/useRelay.ts';
export { destinationStatusText } from './wording/destination.ts';
export { relayHeadline } from './wording/headline.ts';
export { cloudRefusalText } from './wording/refusal.ts';
