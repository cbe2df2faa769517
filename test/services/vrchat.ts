/*
 * Answers VRChat's sign-in and profile calls for a single user. A password gets the `auth` cookie
 * and the list of second factors; the code, sent with that cookie, gets the `twoFactorAuth`
 * cookie; with both, the user itself is returned. The handlers read `state` at each request, so a
 * changed session value turns away cookies given out earlier.
 */
import { own, toText } from '#shared/settings/rules.ts';
import { type Answer, type SeenRequest, startStandIn } from './standIn.ts';

const refused = (status: number, message: string): Answer => ({
  status,
  body: { error: { message, status_code: status } },
});

/** VRChat with one user, who signs in with a code. */
export async function startVrchat() {
  const server = await startStandIn();
  const state = {
    login: 'ann+vr@example.com',
    password: 'SECRET-p!ss',
    code: '123456',
    /** What somebody can sign in with; without an authenticator app "emailOtp" alone. */
    codes: ['totp', 'otp'],
    user: { id: 'usr_1', displayName: 'Ann', status: 'active', statusDescription: '' },
    /** What the session's cookies hold. */
    session: 'SECRET-session',
    secondFactor: 'SECRET-factor',
  };

  const cookie = (name: string, value: string) =>
    `${name}=${value}; Expires=Thu, 31 Dec 2099 00:00:00 GMT; Path=/`;
  // Whole pairs are compared, so a value that merely begins with the right one doesn't count.
  const has = ({ headers }: SeenRequest, name: string, value: string) =>
    toText(headers.cookie).split('; ').includes(`${name}=${value}`);

  // Login and password are percent-encoded before they are joined, so "ann%2Bvr%40example.com" is
  // decoded only after the split at the colon; a bare colon in a password would cut it short.
  function hasPassword({ headers }: SeenRequest) {
    const [kind, pair = ''] = toText(headers.authorization).split(' ');
    const [login, password] = Buffer.from(pair, 'base64').toString().split(':').map(decodeURIComponent);
    return kind === 'Basic' && login === state.login && password === state.password;
  }

  server.answer('GET /auth/user', request => {
    const isSignedIn = has(request, 'auth', state.session);
    if (!isSignedIn && !hasPassword(request)) return refused(401, 'Missing Credentials');
    // Node joins what is given as one text, so both cookies never come in one answer here.
    const headers = isSignedIn ? undefined : { 'set-cookie': cookie('auth', state.session) };
    // The second factor is checked apart from the session: whoever still has its cookie and signs
    // in anew with the password gets the user without another code.
    const body = has(request, 'twoFactorAuth', state.secondFactor)
      ? state.user
      : { requiresTwoFactorAuth: state.codes };
    return { headers, body };
  });
  server.answer('POST /auth/twofactorauth/:kind/verify', request => {
    if (!has(request, 'auth', state.session)) return refused(401, 'Missing Credentials');
    if (own(request.body, 'code') !== state.code) return { status: 400, body: { verified: false } };
    return {
      headers: { 'set-cookie': cookie('twoFactorAuth', state.secondFactor) },
      body: { verified: true },
    };
  });
  server.answer('PUT /users/:id', request => {
    if (!has(request, 'auth', state.session)) return refused(401, 'Missing Credentials');
    // Changes the one user in place, so the next `GET /auth/user` shows them too.
    Object.assign(state.user, request.body);
    return { body: state.user };
  });

  return { ...server, services: { vrchat: server.address }, state };
}
export type VrchatStandIn = Awaited<ReturnType<typeof startVrchat>>;
