import { createHash, randomBytes } from 'node:crypto';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { clamp, toNumber, toText } from '#shared/settings/rules.ts';
import type { Service } from './service.ts';

const LIFE_MS = 10 * 60_000;
const CODE = /^[A-Z0-9]{4}-[A-Z0-9]{4}$/;
const GRANT = /^[A-Za-z0-9_-]{20,200}$/;

type Answer = Awaited<ReturnType<Service['post']>>;

interface Pending {
  origin: string;
  id: string;
  code: string;
  expiresAt: number;
  /** Only its hash left this process. Empty where the service wasn't told of any. */
  verifier: string;
  /** The service sends the browser back to this PC. */
  oneClick: boolean;
  /** The browser came back, and the service is being asked. */
  finishing: Promise<void> | null;
  /** What the service says to the page that asks. */
  asked: Promise<Answer | null> | null;
  /** Until the page asks next. */
  isDone: boolean;
}

interface Deps {
  service: Service;
  /** Keeps what the service answered with a token. */
  signedIn: (origin: string, answer: Answer['body']) => void;
  t: Translate;
}

type Progress = { done: true } | { pending: true; code: string; retrying?: true };

/**
 * The sign-in with a short code, which the streamer allows on the service's own page. Two roads lead to its end, the
 * browser that comes back and the page that asks: whichever is first saves the sign-in, and both answer it.
 */
export function createBrowserSignIn({ service, signedIn, t }: Deps) {
  let pending: Pending | null = null;

  const failures = {
    tooLate: () =>
      new Error(t('This sign-in ran out of time. Choose Sign in with your browser to start again.')),
    notOurs: () =>
      new Error(
        t(
          "This sign-in link isn't for this app. In Sendaro, choose Sign in with your browser to start again.",
        ),
      ),
    trouble: () => new Error(t('Sendaro Cloud had a problem. Try again in a minute.')),
  };
  /** The service ended the sign-in. */
  const ended = ({ body }: Answer) =>
    /account/i.test(toText(body.error)) ? new Error(t("That account can't sign in.")) : failures.tooLate();

  /** A newer sign-in may have taken its place. */
  function forget(one: Pending) {
    if (pending === one) pending = null;
  }
  const unexpected = (what: string, { status }: Answer) =>
    console.warn(`[cloud] ${what}: the service answered ${status}`);

  async function finish(one: Pending, grant: string) {
    const { origin, id, verifier } = one;
    let answer = await service.post(origin, '/api/auth/app-link/poll', { id, verifier, grant });
    // There is one token: where the page was given it, the browser is refused.
    const asked = answer.status === 410 ? await one.asked : null;
    if (asked?.body.token) answer = asked;
    // Given up, or begun anew, while the service was asked.
    if (pending !== one) throw failures.notOurs();
    const { ok, status, body } = answer;
    if (ok && body.token) {
      signedIn(origin, body);
      one.isDone = true;
    } else if (status === 403 || (ok && body.pending)) throw failures.notOurs();
    else if (status === 410) {
      forget(one);
      throw ended(answer);
    } else {
      unexpected('the browser came back', answer);
      throw failures.trouble();
    }
  }

  /** The browser may have come back meanwhile. */
  async function cameBack(one: Pending) {
    await one.finishing?.catch(() => {});
    if (one.isDone) forget(one);
    return one.isDone;
  }

  /** A busy service ends no sign-in that may be allowed already: only its own time does. */
  function wait(one: Pending): Progress {
    if (Date.now() <= one.expiresAt) return { pending: true, code: one.code, retrying: true };
    forget(one);
    throw failures.tooLate();
  }

  return {
    async start(address: unknown, port: unknown) {
      const origin = service.originOf(address);
      const verifier = Number.isInteger(port) ? randomBytes(32).toString('base64url') : '';
      const verifierHash = createHash('sha256').update(verifier).digest('hex');
      const answer = await service.post(
        origin,
        '/api/auth/app-link/start',
        verifier ? { port, verifierHash } : {},
      );
      const { ok, status, body } = answer;
      const [id, code] = [toText(body.id), toText(body.code)];
      if (!ok || !id || !CODE.test(code)) {
        if (status === 404) {
          throw new Error(t("This cloud doesn't offer browser sign-in yet. Use your email and password."));
        }
        if (status === 429) throw new Error(t('Too many sign-in tries. Wait 15 minutes, then try again.'));
        unexpected('starting a sign-in', answer);
        throw failures.trouble();
      }
      const lifeMs = toNumber(body.expiresIn) * 1000;
      pending = {
        origin,
        id,
        code,
        expiresAt: Date.now() + (lifeMs > 0 ? clamp(lifeMs, 0, LIFE_MS) : LIFE_MS),
        verifier,
        oneClick: verifier !== '' && body.oneClick === true,
        finishing: null,
        asked: null,
        isDone: false,
      };
      // Never an address from the answer: the browser opens the service's own page only.
      return { code, url: `${origin}/link-app?code=${code}`, oneClick: pending.oneClick };
    },

    /** The browser was sent back to this PC. */
    async done(grant: unknown) {
      const one = pending;
      if (!one?.oneClick || !GRANT.test(toText(grant))) throw failures.notOurs();
      if (one.isDone) return;
      if (Date.now() > one.expiresAt) {
        forget(one);
        throw failures.tooLate();
      }
      one.finishing ??= finish(one, toText(grant)).finally(() => {
        one.finishing = null;
      });
      await one.finishing;
    },

    async poll(): Promise<Progress> {
      const one = pending;
      if (!one) throw new Error(t('Start again: choose Sign in with your browser.'));
      if (await cameBack(one)) return { done: true };
      const { origin, id, verifier, code } = one;
      const question = { id, ...(verifier && { verifier }) };
      one.asked = service.post(origin, '/api/auth/app-link/poll', question).catch(() => null);
      const answer = await one.asked;
      if (await cameBack(one)) return { done: true };
      if (pending !== one) throw new Error(t('Start again: choose Sign in with your browser.'));
      if (!answer) return wait(one);

      const { ok, status, body } = answer;
      if (ok && body.token) {
        forget(one);
        signedIn(origin, body);
        return { done: true };
      }
      if (ok && body.pending) return { pending: true, code };
      if (status === 410) {
        forget(one);
        throw ended(answer);
      }
      unexpected('waiting for the browser', answer);
      if (ok || status === 429 || status >= 500) return wait(one);
      forget(one);
      throw failures.trouble();
    },

    cancel() {
      pending = null;
    },
  };
}
