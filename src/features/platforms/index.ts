export { channelNameFromUrl } from './channelName.ts';
export { PlatformsPanel } from './PlatformsPanel.tsx';
export { useFacebookStatus, useRumbleStatus } from './readers.ts';
