export { GoesTo } from './GoesTo.tsx';
export { GoLiveButton } from './GoLiveButton.tsx';
export { ObsControlsPicture } from './ObsControlsPicture.tsx';
export { PlatformAppRow } from './PlatformApps.tsx';
export * from './places.ts';
export { QualityRows } from './QualityRows.tsx';
export { RelayNotices } from './RelayNotices.tsx';
export { SetupDialog } from './SetupDialog.tsx';
export { StreamKeyField } from './StreamKeyField.tsx';
