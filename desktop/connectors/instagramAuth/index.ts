import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { toText } from '#shared/settings/rules.ts';
import type { InstagramSession, InstagramUser } from '#shared/settings/signIns.ts';
import { inTime } from '../../lib/inTime.ts';
import { createTimers } from '../../lib/timers.ts';
import type { FetchInit, Shell, ShellWindow } from '../../shell/index.ts';
import { type InstagramAccount, probeBrowserSession } from './probe.ts';

interface Deps {
  shell: Pick<Shell, 'createWindow' | 'partition'>;
  t: Translate;
  language: () => string;
  /** The website. */
  address: string;
}

interface SignedIn {
  session: InstagramSession;
  user: InstagramUser;
}

/** Keeps the sign-in: what is asked of Instagram later goes out from there. */
const PARTITION = 'persist:instagram-auth';
const STEP_MS = 15_000;
const LATE = msg('Instagram session check timed out. Please try signing in again.');
const CHANGED = msg("Instagram's account changed while sign-in was completing.");
const RETRY_MS = 1500;
const MAX_PROBE_ATTEMPTS = 3;

function snapshotUser(account: InstagramAccount): InstagramUser {
  const text = (value: unknown) => toText(value).trim();
  return {
    id: toText(account.pk ?? account.id),
    username: text(account.username),
    fullName: text(account.full_name),
    avatarUrl: text(account.profile_pic_url),
  };
}

/**
 * Signs in on Instagram's own page: the app sees neither the name nor the password, only the cookies that a finished
 * sign-in leaves, and who the page then greets.
 */
export function createInstagramAuth({ shell, t, language, address }: Deps) {
  const site = new URL(address).origin;
  let active: ShellWindow | null = null;

  /** Null until both cookies of a sign-in are there. */
  async function readSession(): Promise<InstagramSession | null> {
    const cookies = await inTime(STEP_MS, shell.partition(PARTITION).cookies({ address: `${site}/` }), LATE);
    const values = new Map(cookies.map(({ name, value }) => [name, value.trim()]));
    const sessionid = values.get('sessionid');
    const dsUserId = values.get('ds_user_id');
    if (!sessionid || !dsUserId) return null;
    return {
      sessionid,
      dsUserId,
      csrfToken: values.get('csrftoken') ?? '',
      obtainedAt: Date.now(),
    };
  }

  /** Null while the streamer still has something to do. */
  async function confirm(window: ShellWindow, attempt: number): Promise<SignedIn | null> {
    const session = await readSession();
    if (!session) return null;
    console.log(`[instagram/auth] required cookies present; validating session (attempt ${attempt})`);
    const account = await inTime(STEP_MS, probeBrowserSession(window, session.dsUserId, site), LATE);
    if (!account) return null;
    const user = snapshotUser(account);
    const fresh = await readSession();
    if (fresh?.dsUserId !== user.id) throw new Error(CHANGED);
    return { session: { ...fresh, obtainedAt: session.obtainedAt }, user };
  }

  function follow(window: ShellWindow) {
    return new Promise<SignedIn>((resolve, reject) => {
      const timers = createTimers();
      let settled = false;
      let checking = false;
      let wished = false;
      let retrying = false;
      let attempts = 0;
      let failure = '';

      const settle = (end: () => void) => {
        if (settled) return;
        settled = true;
        timers.stop();
        for (const stop of listening) stop();
        end();
        if (!window.isDestroyed()) window.close();
      };
      const invalid = () =>
        new Error(t('Instagram login validation failed: {detail}', { detail: t(failure) }));

      async function check() {
        if (settled || retrying) return;
        if (checking) {
          wished = true;
          return;
        }
        checking = true;
        wished = false;
        try {
          const address = window.address();
          const done = await confirm(window, attempts + 1).catch(error => {
            // The page went on to the next one, which is looked at by itself.
            if (window.address() !== address) return null;
            throw error;
          });
          if (done) {
            console.log(`[instagram/auth] probe ok: signed in as ${done.user.username} (${done.user.id})`);
            settle(() => resolve(done));
          }
        } catch (error) {
          if (settled) return;
          attempts++;
          failure = (error as Error).message;
          console.warn('[instagram/auth] session check failed:', failure);
          if (attempts >= MAX_PROBE_ATTEMPTS) return settle(() => reject(invalid()));
          retrying = true;
          timers.after(RETRY_MS * attempts, () => {
            retrying = false;
            void check();
          });
        } finally {
          checking = false;
          if (wished) void check();
        }
      }

      const listening = [
        shell.partition(PARTITION).onCookieChange(check),
        window.on('loaded', check),
        window.on('navigated', check),
        window.on('closed', () =>
          settle(() => reject(failure ? invalid() : new Error('login window closed before login completed'))),
        ),
      ];
      const address = `${site}/accounts/login/?hl=${encodeURIComponent(language().toLowerCase())}`;
      window.load(address).catch(error => {
        // Who is still signed in is led on at once.
        if (!error.message.includes('ERR_ABORTED')) settle(() => reject(error));
      });
    });
  }

  return {
    async startInteractiveLogin(): Promise<SignedIn> {
      if (active) {
        active.focus();
        throw new Error('login window already open');
      }
      shell.partition(PARTITION).setIdentity({ languages: language() });
      const window = shell.createWindow({
        width: 480,
        height: 720,
        title: t('Sign in with Instagram'),
        partition: PARTITION,
      });
      active = window;
      window.on('closed', () => {
        active = null;
      });
      console.log(`[instagram/auth] opening login window (partition=${PARTITION})`);
      return follow(window);
    },

    /** As the signed-in window asks: Instagram ends the sign-in of a browser that other programs use. */
    fetch(address: string, init: RequestInit) {
      const partition = shell.partition(PARTITION);
      partition.setIdentity({ languages: language() });
      return partition.fetch(address, init as FetchInit);
    },

    /** So that the next sign-in doesn't find the account of before. */
    async clearLoginSession() {
      try {
        await shell.partition(PARTITION).clearCookies();
      } catch (error) {
        console.warn("[instagram/auth] couldn't clear the cookies:", (error as Error).message);
      }
    },
  };
}
export type InstagramAuth = ReturnType<typeof createInstagramAuth>;
