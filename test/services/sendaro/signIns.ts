import { createHash, randomBytes } from 'node:crypto';
import { own } from '#shared/settings/rules.ts';
import type { Answer, SeenRequest, StandIn } from '../standIn.ts';

/** One streamer's account. */
export interface Account {
  id: string;
  email: string;
  password: string;
}
/** A request of an app that is signed in. */
export interface AccountRequest extends SeenRequest {
  account: Account;
  /** Each PC has its own. */
  token: string;
}

interface BrowserSignIn {
  code: string;
  port?: number;
  verifierHash?: string;
  grant: string;
  allowedBy: Account | null;
}

const sha256 = (text: unknown) => createHash('sha256').update(String(text)).digest('hex');

/** Who may ask, by e-mail and password or by the code that is allowed on the website. */
export function createSignIns(server: StandIn) {
  const accounts: Account[] = [{ id: 'acc-1', email: 'streamer@example.com', password: 'pass word' }];
  const tokens = new Map<string, Account>();
  const browsers = new Map<string, BrowserSignIn>();
  const state = {
    /** What `relay.cloud` of the settings holds while the app is signed in. */
    signIn: {
      url: server.address,
      email: accounts[0]!.email,
      token: 'app-token-0123456789',
      account: accounts[0]!.id,
    },
    /** Sends the browser back to the PC. */
    oneClick: true,
    /** Holds back the answer that brings a token. */
    beforeToken: null as Promise<void> | null,
  };

  const accountOf = (token: string) =>
    token === state.signIn.token ? accounts[0] : (tokens.get(token) ?? undefined);
  function tokenFor(account: Account) {
    const token = `app-${randomBytes(12).toString('hex')}`;
    tokens.set(token, account);
    return token;
  }
  const signedIn = (account: Account): Answer => ({
    body: { token: tokenFor(account), email: account.email, account: account.id },
  });

  function answer(route: string, respond: (request: AccountRequest) => Answer | Promise<Answer>) {
    const [method, path] = route.split(' ');
    server.answer(`${method} /api${path}`, request => {
      const token = String(request.headers.authorization).replace('Bearer ', '');
      const account = accountOf(token);
      if (!account) return { status: 401, body: { error: 'Sign in again.' } };
      return respond({ ...request, account, token });
    });
  }

  server.answer('POST /api/auth/app-token', ({ body }) => {
    const account = accounts.find(
      ({ email, password }) => email === own(body, 'email') && password === own(body, 'password'),
    );
    return account
      ? signedIn(account)
      : { status: 401, body: { error: 'That email and password don’t match.' } };
  });
  answer('POST /auth/logout', ({ token }) => {
    tokens.delete(token);
    return {};
  });

  server.answer('POST /api/auth/app-link/start', ({ body }) => {
    const id = `link-${browsers.size + 1}`;
    const code = `OWLS-${String(browsers.size + 1).padStart(4, '0')}`;
    const grant = randomBytes(24).toString('base64url');
    browsers.set(id, { code, grant, allowedBy: null, ...(body as object) });
    return { body: { id, code, expiresIn: 600, oneClick: state.oneClick } };
  });
  server.answer('POST /api/auth/app-link/poll', async ({ body }) => {
    const id = String(own(body, 'id'));
    const one = browsers.get(id);
    if (!one) return { status: 410, body: { error: 'The code ran out.' } };
    if (one.verifierHash && one.verifierHash !== sha256(own(body, 'verifier'))) return { status: 403 };
    const grant = own(body, 'grant');
    if (grant !== undefined && grant !== one.grant) return { status: 403 };
    if (!one.allowedBy) return { body: { pending: true } };
    browsers.delete(id);
    await state.beforeToken;
    return signedIn(one.allowedBy);
  });

  return {
    state,
    accounts,
    answer,
    knows: (token: unknown) => accountOf(String(token)) !== undefined,
    /** Another PC of the same streamer, or of another one. */
    newSignIn(account = accounts[0]!) {
      return { url: server.address, email: account.email, token: tokenFor(account), account: account.id };
    },
    /** On the website, while the PC hears nothing of it. */
    signOut: (token: string) => void tokens.delete(token),
    newAccount(email: string): Account {
      const account = { id: `acc-${accounts.length + 1}`, email, password: 'pass word' };
      accounts.push(account);
      return account;
    },
    /** The streamer allows it on the website. Answers where their browser is sent then; empty where it stays. */
    allow(code: string, account = accounts[0]!) {
      const one = [...browsers.values()].find(browser => browser.code === code);
      if (!one) throw new Error(`no sign-in has the code ${code}`);
      one.allowedBy = account;
      const { port, grant } = one;
      return state.oneClick && port
        ? `http://127.0.0.1:${port}/api/relay/cloud/link/done?grant=${grant}`
        : '';
    },
  };
}
export type SignIns = ReturnType<typeof createSignIns>;
