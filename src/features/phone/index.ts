export { endCloudStream } from './endStream.ts';
export { isInCloud } from './session.ts';
