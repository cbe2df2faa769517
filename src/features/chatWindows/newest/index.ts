export { JumpToNewest } from './JumpToNewest.tsx';
export { useNewestEdge } from './useNewestEdge.ts';
