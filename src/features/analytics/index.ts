export { openNewestStream, openStream } from './open.ts';
