/*
 * Signs the streamer in to VRChat, checks that the session still holds, and sets the status text
 * and availability. `login` either finishes or returns the kinds of code that are wanted, and
 * `verifyTwoFactor` then completes the sign-in. Requests go through `ask`, which reads the cookies
 * from the stored account each time, so whatever `keep` wrote after one answer is sent with the
 * next request. `status` and `setStatus` need both a stored user id and a session cookie, and a
 * 401 makes them drop that cookie.
 */
import type { VrchatUser } from '#shared/contract/integrations.ts';
import { pathPart } from '#shared/pathPart.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut, isList, isText, own, toText } from '#shared/settings/rules.ts';
import { SITE_HOST } from '#shared/site.ts';
import { askOutside, type OutsideAnswer } from '../lib/outside.ts';
import type { Store } from '../store/index.ts';
import type { ServiceAddresses } from './serviceAddresses.ts';

/** VRChat refuses a longer text. */
const TEXT_MAX = 32;
/** "offline" shows the streamer as invisible. */
const AVAILABILITIES = ['join me', 'active', 'ask me', 'busy', 'offline'];
/** From an app, from the list of recovery codes, and by e-mail. */
const CODES = ['totp', 'otp', 'emailotp'];

type Account = Store['settings']['actions']['vrchat'];

interface Deps {
  addresses: Pick<ServiceAddresses, 'vrchat'>;
  /** As it is stored; the session is kept in it. */
  account: () => Account;
  /**
   * Called after each write to the account, which is altered in place.
   */
  changed: () => void;
  t: Translate;
}

/**
 * The service's own message if the body has one, otherwise the first 200 characters of the raw
 * answer.
 */
const whyOf = ({ body, text }: OutsideAnswer) => toText(own(own(body, 'error'), 'message')) || cut(text, 200);
/**
 * An answer that succeeded can still lack a user, as when a code is wanted, so the id decides and
 * not the status alone.
 */
const userIn = ({ ok, body }: OutsideAnswer) => (ok && toText(own(body, 'id')) ? (body as VrchatUser) : null);

/** Line by line: a joined header can't be split, since dates hold commas. */
function cookieIn({ headers }: OutsideAnswer, name: string) {
  // "auth=abc; Path=/; HttpOnly" is cut down to "auth=abc".
  const pairs = headers.getSetCookie().map(line => line.split(';', 1)[0]!.trim());
  // The "=" belongs to the match, so "auth" doesn't pick up a longer name such as "authOther=1".
  // Gives undefined when the cookie wasn't sent.
  return pairs.find(pair => pair.startsWith(`${name}=`))?.slice(name.length + 1);
}

/** The streamer's status in VRChat. */
export function createVrchat({ addresses, account, changed, t }: Deps) {
  function keep(values: Partial<Account>) {
    Object.assign(account(), values);
    changed();
  }
  // A cookie that is absent from the answer leaves the stored one as it was. The "auth" cookie is
  // taken over only where `session` is set, which is at login.
  function keepCookies(answer: OutsideAnswer, { session = false } = {}) {
    const authCookie = session && cookieIn(answer, 'auth');
    const twoFactorAuthCookie = cookieIn(answer, 'twoFactorAuth');
    keep({ ...(authCookie && { authCookie }), ...(twoFactorAuthCookie && { twoFactorAuthCookie }) });
  }
  const keepUser = (user: VrchatUser) =>
    keep({ userId: user.id, displayName: toText(user.displayName) || toText(user.username) });

  function ask(
    method: string,
    path: string,
    { json, authorization }: { json?: object; authorization?: string } = {},
  ) {
    const { contactEmail, authCookie, twoFactorAuthCookie } = account();
    const cookies = [
      authCookie && `auth=${authCookie}`,
      twoFactorAuthCookie && `twoFactorAuth=${twoFactorAuthCookie}`,
    ].filter(Boolean);
    // VRChat wants to know whom to write to.
    const contact =
      toText(contactEmail)
        .trim()
        .replace(/[^ -~]/g, '') || `app@${SITE_HOST}`;
    const headers = {
      'user-agent': `Sendaro-ChatOverlay/1.0 ${contact}`,
      accept: 'application/json',
      ...(cookies.length > 0 && { cookie: cookies.join('; ') }),
      ...(authorization && { authorization }),
    };
    return askOutside(addresses.vrchat + path, { method, json, headers });
  }

  return {
    async login() {
      const name = toText(account().username).trim();
      const password = toText(account().password);
      if (!name || !password) return { ok: false as const, error: 'missing username or password' };
      // Encoding each part keeps the colon between them the only one: the name "a:b" goes out as
      // "a%3Ab". `toWellFormed` comes first because `encodeURIComponent` throws on half of a
      // surrogate pair.
      const pair = [name, password].map(part => encodeURIComponent(part.toWellFormed())).join(':');
      const authorization = `Basic ${Buffer.from(pair).toString('base64')}`;
      const answer = await ask('GET', '/auth/user', { authorization });
      // Also of a sign-in that goes on with a code.
      keepCookies(answer, { session: true });
      if (answer.status === 401) {
        const error = t("VRChat didn't take that name and password. Check both, then log in again.");
        return { ok: false as const, error };
      }
      if (!answer.ok) return { ok: false as const, error: `login ${answer.status}: ${whyOf(answer)}` };
      const twoFactor = own(answer.body, 'requiresTwoFactorAuth');
      // Has to come before the search for a user, since such an answer would otherwise end as an
      // unexpected response. The result has `twoFactor` in place of `error`, and its entries can
      // be handed to `verifyTwoFactor`.
      if (isList(twoFactor)) return { ok: false as const, twoFactor: twoFactor.map(toText) };
      const user = userIn(answer);
      if (!user) return { ok: false as const, error: `unexpected login response: ${cut(answer.text, 200)}` };
      keepUser(user);
      return { ok: true as const, user };
    },

    async verifyTwoFactor(type: string, code: string) {
      // The lower case lets "emailOtp" match "emailotp", and an empty type counts as "totp". The
      // kind becomes part of the path, so one that isn't listed is turned down before a request is
      // made.
      const kind = type.toLowerCase() || 'totp';
      if (!CODES.includes(kind)) return { ok: false as const, error: `bad 2FA type: ${kind}` };
      // A code typed as "123 456" is sent as "123456".
      const json = { code: code.replace(/\s/g, '') };
      const answer = await ask('POST', `/auth/twofactorauth/${kind}/verify`, { json });
      keepCookies(answer);
      // Looked at before the status, so a wrong code gets the readable message whatever status it
      // comes with.
      if (own(answer.body, 'verified') === false) {
        const error = t("VRChat didn't take that code. Check it, or type a newer one.");
        return { ok: false as const, error };
      }
      if (!answer.ok) {
        return { ok: false as const, error: `2FA ${answer.status}: ${whyOf(answer)}` };
      }
      // The code has been accepted by now, so a failure to load the user doesn't undo the sign-in:
      // the result is still ok, only without `user`. This request already carries the cookie kept
      // above.
      const user = await ask('GET', '/auth/user').then(userIn, () => null);
      if (user) keepUser(user);
      return { ok: true as const, ...(user && { user }) };
    },

    async status() {
      const off = (reason: string) => ({ connected: false as const, reason });
      const { authCookie, userId, displayName } = account();
      if (!authCookie || !userId) return off('not logged in');
      const answer = await ask('GET', '/auth/user');
      if (answer.status === 401) {
        // Only the session goes. The two-factor cookie stays and is sent along with the next
        // login.
        keep({ authCookie: '' });
        return off('session expired: log in again');
      }
      // Other failures, such as a 500, say nothing about the session, so the cookie is kept.
      if (!answer.ok) return off(`vrchat ${answer.status}`);
      if (own(answer.body, 'requiresTwoFactorAuth')) return off('2FA required');
      const user = userIn(answer);
      // The session counts as connected even if the answer holds no usable user; the stored name
      // and id then fill in.
      return {
        connected: true as const,
        displayName: toText(user?.displayName) || displayName,
        userId: user?.id ?? userId,
      };
    },

    /** The name and the password stay. */
    logout() {
      // Unlike after a 401, the two-factor cookie is emptied too, so the next login sends no
      // cookies from before.
      keep({ authCookie: '', twoFactorAuthCookie: '', userId: '', displayName: '' });
      return { ok: true as const };
    },

    /** An empty text takes the old one away; without one it stays. */
    async setStatus({
      statusDescription,
      availability,
    }: {
      statusDescription?: unknown;
      availability?: unknown;
    }) {
      const { userId, authCookie } = account();
      if (!userId) throw new Error('VRChat not configured (no user id)');
      if (!authCookie) throw new Error('VRChat not logged in');
      // "Join Me" is found as "join me". An unknown value gives undefined and is left out of the
      // request, so the availability stays as it is.
      const status = AVAILABILITIES.find(one => one === toText(availability).toLowerCase());
      const json = {
        ...(isText(statusDescription) && { statusDescription: cut(statusDescription, TEXT_MAX) }),
        ...(status && { status }),
      };
      // With neither a text nor a known availability there is nothing to change, and no request is
      // made.
      if (Object.keys(json).length === 0) {
        console.log('[vrchat] setStatus: no-op (no status/description supplied)');
        return { ok: true as const, noop: true as const };
      }
      const wanted = `status="${json.status ?? ''}" desc="${json.statusDescription ?? ''}"`;
      const answer = await ask('PUT', `/users/${pathPart(userId)}`, { json }).catch(error => {
        console.warn(`[vrchat] setStatus FAILED (network) ${wanted}:`, error.message);
        throw error;
      });
      if (!answer.ok) {
        console.warn(`[vrchat] setStatus FAILED (${answer.status}) ${wanted}`);
        // Errors other than a 401 leave here with the session intact; only a 401 goes on to clear
        // it.
        if (answer.status !== 401) throw new Error(`vrchat ${answer.status}: ${whyOf(answer)}`);
        keep({ authCookie: '' });
        throw new Error('VRChat session expired: log in again');
      }
      console.log(`[vrchat] setStatus OK ${wanted}`);
      // Reports what VRChat says it stored, which need not equal what was asked for.
      const now = (name: string) => toText(own(answer.body, name));
      return { ok: true as const, status: now('status'), statusDescription: now('statusDescription') };
    },
  };
}
export type Vrchat = ReturnType<typeof createVrchat>;
