import { createRequire } from 'node:module';
import { resolve } from 'node:path';

/**
 * What the service asks of a program before it speaks. Microsoft gave these to its own browser and documents no use by
 * others, so the app comes without them: whoever builds a release with a right to the service hands them in.
 */
export interface EdgeAccess {
  clientToken: string;
  /** The origin that a request is sent from. */
  origin: string;
  /** Proves who asks. It is made anew for each request, and changes with the time. */
  requestToken(time: Date, clientToken: string): string;
}

/** From a module that exports them, named by its place beside the program. Null where the build names none. */
export function loadEdgeAccess(folder: string, module: string): EdgeAccess | null {
  if (!module) return null;
  const { clientToken, origin, requestToken } = createRequire(import.meta.url)(resolve(folder, module));
  return { clientToken, origin, requestToken };
}
