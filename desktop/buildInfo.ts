import type { AppFacts } from './shell/index.ts';
import type { Switches } from './switches.ts';

/** Sign-in callbacks registered with the platforms name this port: it never changes in the installed copy. */
const INSTALLED_PORT = 14563;
const SANDBOX_PORT = 14564;
/** OBS is told the first one, so they never change either. */
const RELAY_PORTS = { rtmp: 14570, api: 14572 };
const SANDBOX_APART = 100;

/** The practice copy's folder beside the installed copy's user data folder. */
export const SANDBOX_DIR_NAME = 'Sendaro Sandbox';

/** Which copy of the app this is. */
export function createBuildInfo(app: Pick<AppFacts, 'packaged' | 'version'>, switches: Switches) {
  const { rtmp, api } = RELAY_PORTS;
  const apart = switches.sandbox ? SANDBOX_APART : 0;
  return {
    PORT: switches.testPort ?? (switches.sandbox ? SANDBOX_PORT : INSTALLED_PORT),
    /** Where the simulcast relay takes the stream in, and where it is told what to do. */
    relayPorts: { rtmp: rtmp + apart, api: api + apart },
    /** Where OBS may have been told to send by any copy on this PC. */
    knownRtmpPorts: [RELAY_PORTS.rtmp, RELAY_PORTS.rtmp + SANDBOX_APART],
    isSandbox: () => switches.sandbox,
    isPackaged: () => app.packaged,
    version: () => app.version,
    appInfo: () => ({ version: app.version, packaged: app.packaged, sandbox: switches.sandbox }),
  };
}
export type BuildInfo = ReturnType<typeof createBuildInfo>;
