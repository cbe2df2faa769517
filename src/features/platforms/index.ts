export { PlatformsPanel } from './PlatformsPanel.tsx';
export { type Facts as PlatformFacts, standingOf } from './standing.ts';
export { usePlatformFacts } from './usePlatformFacts.ts';
export { useWhyReconnect } from './whyReconnect.ts';
