export { endCloudStream } from './endCloudStream.ts';
export { isInCloud } from './session.ts';
