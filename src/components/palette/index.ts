export { CommandPalette } from './CommandPalette.tsx';
export { revealSearchHit } from './reveal.ts';
export { useTabSwitchAnimation } from './useTabSwitchAnimation.ts';
