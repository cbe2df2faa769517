export { Private } from './Private.tsx';
export { StreamerModeBar } from './StreamerModeBar.tsx';
export { useMask, useStreamerMode } from './useStreamerMode.ts';
