export { BusyIcon, LogoMark, LogoTile } from './LogoMark.tsx';
export {
  Collapse,
  MOTION,
  Presence,
  prefersReducedMotion,
  useLastShown,
  usePresence,
} from './presence.tsx';
export { SmoothSlot, useSmoothBox, ViewSwap } from './SmoothSlot.tsx';
export { SwapLabel } from './SwapLabel.tsx';
export { useCountUp } from './useCountUp.ts';
