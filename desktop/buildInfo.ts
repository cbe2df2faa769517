import type { AppFacts } from './shell/index.ts';
import type { Switches } from './switches.ts';

/** Sign-in callbacks registered with the platforms name this port: it never changes in the installed copy. */
const INSTALLED_PORT = 14563;
const SANDBOX_PORT = 14564;

/** The practice copy's folder beside the installed copy's user data folder. */
export const SANDBOX_DIR_NAME = 'Sendaro Sandbox';

/** Which copy of the app this is. */
export function createBuildInfo(app: Pick<AppFacts, 'packaged' | 'version'>, switches: Switches) {
  return {
    PORT: switches.testPort ?? (switches.sandbox ? SANDBOX_PORT : INSTALLED_PORT),
    isSandbox: () => switches.sandbox,
    isPackaged: () => app.packaged,
    version: () => app.version,
    appInfo: () => ({ version: app.version, packaged: app.packaged, sandbox: switches.sandbox }),
  };
}
export type BuildInfo = ReturnType<typeof createBuildInfo>;
