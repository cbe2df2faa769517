export { BusyIcon, LogoMark, LogoTile } from './LogoMark.tsx';
export {
  Collapse,
  MOTION,
  Presence,
  prefersReducedMotion,
  useLastShown,
  usePresence,
} from './presence.tsx';
export { SwapLabel } from './SwapLabel.tsx';
