export { isIncoming, shownFeed } from './feedFormat.ts';
export { focusGuide } from './focusGuide.ts';
export * from './SetupFrame.tsx';
export { SetupStepper, type StepEntry, type StepMarks, type StepNumber } from './SetupStepper.tsx';
export { VideoTile } from './VideoTile.tsx';
