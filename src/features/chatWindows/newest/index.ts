export { JumpToNewest } from './JumpToNewest.tsx';
export { useHeldRows } from './useHeldRows.ts';
export { useNewestEdge } from './useNewestEdge.ts';
