import { createHash, randomBytes } from 'node:crypto';

/** Proves to a sign-in service that who redeems the code is who asked for it. */
export function makePkce() {
  const verifier = randomBytes(32).toString('base64url');
  return { verifier, challenge: createHash('sha256').update(verifier).digest('base64url') };
}
