/**
 * Where a page's requests go. The service's website can show the same pages through the account link; it then
 * sets this global before they load.
 */
declare global {
  var __SD_REMOTE__: { base?: unknown; pcOrigin?: unknown } | undefined;
}

const origin = globalThis.location?.origin ?? '';
const remote = globalThis.__SD_REMOTE__;
const remoteBase = typeof remote?.base === 'string' ? remote.base : null;

export const isRemoteMode = remoteBase !== null;
/** The path under which the website forwards requests to the PC; empty on the PC. */
export const REMOTE_BASE = remoteBase ?? '';
export const APP_BASE = origin + REMOTE_BASE;

const remoteOrigin = typeof remote?.pcOrigin === 'string' && remote.pcOrigin;
/** The app's own server, which overlay links name. */
export const PC_ORIGIN = isRemoteMode ? remoteOrigin || 'http://127.0.0.1:14563' : origin;
