export { platformName } from './formats.ts';
export { openNewestStream, openStream } from './open.ts';
export { PlatformMark } from './parts/PlatformMark.tsx';
