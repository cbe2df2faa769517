export { openStream } from './open.ts';
