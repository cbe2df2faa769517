export { AccountButton } from './AccountButton.tsx';
export { CloudAccountCard } from './CloudAccountCard.tsx';
export { ObsScriptRestartNotice } from './ObsScriptRestartNotice.tsx';
export { PreviewCaption } from './PreviewCaption.tsx';
export { type Problem, ProblemsPopover } from './ProblemsPopover.tsx';
export { SafeArea } from './SafeArea.tsx';
export { SetupChecklistPopover } from './SetupChecklistPopover.tsx';
export { UpdateReadyBanner } from './UpdateReadyBanner.tsx';
