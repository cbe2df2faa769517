export { CommandPalette } from './CommandPalette.tsx';
export type { PaletteEntry } from './entries.ts';
export { revealSearchHit } from './reveal.ts';
export { useTabSwitchAnimation } from './useTabSwitchAnimation.ts';
