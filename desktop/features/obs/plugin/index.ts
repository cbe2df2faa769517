/*
 * Keeps a snapshot of the plugin's state and renews it in the background. `status` answers at once
 * from the snapshot and starts a look when the last one is old enough; `refresh` gives the promise
 * of a running look to whoever wants to wait. A look combines the traces on this PC, the newest
 * version and the account from the website, and whether OBS answers for the plugin. The version
 * and the account have longer ages of their own, so most looks needn't ask the website.
 */
import { createHash } from 'node:crypto';
import { homedir } from 'node:os';
import type { ObsPluginStatus } from '#shared/contract/obsCheck.ts';
import { isNewerVersion } from '#shared/isNewerVersion.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import { orElse } from '../../../lib/guard.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { askOutside } from '../../../lib/outside.ts';
import { runTool } from '../../../lib/runTool.ts';
import { accountFile, findPlugin, type PluginPc, thisPc } from './find.ts';

const LOOK_EVERY_MS = 10_000;
const VERSION_AGE_MS = 60 * 60_000;
const ACCOUNT_AGE_MS = 5 * 60_000;
const TIMEOUT_MS = 8000;

type Snapshot = Omit<ObsPluginStatus, 'outdated' | 'sameAccount'>;
type SignIn = Pick<Snapshot, 'signedIn' | 'account'>;

const NOBODY: SignIn = { signedIn: null, account: '' };
const SIGNED_OUT: SignIn = { signedIn: false, account: '' };

interface Deps {
  obs: Pick<ObsWs, 'isConnected' | 'elsewhere' | 'vendorRequest'>;
  /** The service's website. */
  website: () => string;
  /** Looks at no PC, and finds everything in order. */
  pretends: boolean;
  pc?: PluginPc;
}

/** Our plugin in OBS, as far as it can be seen from outside: on this PC, on our website and through the link to OBS. */
export function createObsPlugin({ obs, website, pretends, pc = thisPc(runTool, homedir()) }: Deps) {
  let snapshot: Snapshot = { installed: null, version: '', latest: '', loaded: null, ...NOBODY };
  // Makes the first look due at once, however young the process is: `performance.now()` starts
  // near 0, so a 0 here would hold it back for ten seconds.
  let lookedAt = Number.NEGATIVE_INFINITY;
  let versionAt = Number.NEGATIVE_INFINITY;
  /** Whose sign-in it is. The token itself is kept nowhere. */
  let known: { digest: string; at: number; signIn: SignIn } | null = null;
  // The look under way, shared by callers so that two never write the snapshot at the same time.
  let looking: Promise<void> | null = null;

  async function newestVersion() {
    if (performance.now() - versionAt < VERSION_AGE_MS) return snapshot.latest;
    const file = pc.platform === 'darwin' ? 'obs-plugin-mac.json' : 'obs-plugin.json';
    const answer = await askOutside(`${website()}/download/${file}`, { timeoutMs: TIMEOUT_MS }).catch(
      () => null,
    );
    const version = answer?.ok ? toText(own(answer.body, 'version')) : '';
    // Only a version that was really read starts the hour. After a failure the old one stays, and
    // the next look asks again.
    if (version) versionAt = performance.now();
    return version || snapshot.latest;
  }

  // Reads the plugin's token from its file and asks the website whose it is. No file, broken JSON
  // or no token counts as signed out.
  async function signedInAs(): Promise<SignIn> {
    const text = await pc.read(accountFile(pc)).catch(() => '');
    const token = toText(
      own(
        orElse(null, () => JSON.parse(text)),
        'token',
      ),
    );
    if (!token) return SIGNED_OUT;
    const digest = createHash('sha256').update(token).digest('hex');
    // A new token has another digest, so signing in as somebody else shows at the next look
    // instead of after five minutes.
    if (known?.digest === digest && performance.now() - known.at < ACCOUNT_AGE_MS) return known.signIn;

    const headers = { authorization: `Bearer ${token}` };
    const answer = await askOutside(`${website()}/api/auth/me`, { timeoutMs: TIMEOUT_MS, headers }).catch(
      () => null,
    );
    // A token is there, but nobody could say whose. It counts as signed in without an account, and
    // isn't remembered, so the next look asks again.
    if (!answer?.ok) return { signedIn: true, account: '' };
    const isSignedIn = own(answer.body, 'signedIn') === true;
    const signIn = isSignedIn ? { signedIn: true, account: toText(own(answer.body, 'email')) } : SIGNED_OUT;
    if (signIn.account || !signIn.signedIn) known = { digest, at: performance.now(), signIn };
    return signIn;
  }

  // The plugin has to be running inside OBS to answer this request. False needs an error that
  // speaks of a missing vendor; a timeout or a lost link gives null.
  async function isLoaded() {
    if (!obs.isConnected()) return null;
    try {
      await obs.vendorRequest('sendaro-vertical', 'state');
      return true;
    } catch (error) {
      return /vendor|not found|unknown/i.test(messageOf(error)) ? false : null;
    }
  }

  async function look() {
    if (obs.elsewhere()) {
      // What lies on this PC says nothing of it.
      const loaded = await isLoaded();
      // An answer through the link is the one sign there is, so `loaded` stands for `installed`
      // too. The sign-in is unknown, as its file lies on the other PC.
      snapshot = { installed: loaded, version: '', latest: snapshot.latest, loaded, ...NOBODY };
      lookedAt = performance.now();
      return;
    }
    const found = await findPlugin(pc);
    // The website and OBS may take their time.
    snapshot = { ...snapshot, ...found };
    // Side by side, so the slowest answer sets the time, not their sum. Without a plugin here, OBS
    // and the account aren't asked at all.
    const [latest, loaded, signIn] = await Promise.all([
      newestVersion(),
      found.installed ? isLoaded() : null,
      found.installed ? signedInAs() : NOBODY,
    ]);
    snapshot = { ...found, latest, loaded, ...signIn };
    // Set at the end: the ten seconds count from a finished look, and one that failed may be
    // repeated at once.
    lookedAt = performance.now();
  }

  /** At most every ten seconds. What can't be found out leaves things as they were. */
  function refresh() {
    if (pretends) snapshot = { ...snapshot, installed: true, version: '1.0.0', latest: '1.0.0' };
    else if (performance.now() - lookedAt >= LOOK_EVERY_MS) {
      // The error ends here in a warning, so callers can drop the promise without an unhandled
      // rejection.
      looking ??= look()
        .catch(error => console.warn('[obs] looking for the plugin failed:', messageOf(error)))
        .finally(() => {
          looking = null;
        });
    }
    // Null when no look is running, which can be awaited just as well.
    return looking;
  }

  return {
    refresh,
    /** What is known, at once. `email`: the app's own account. */
    status(email = ''): ObsPluginStatus {
      // Not awaited: this call still gives the old snapshot, and a later one the new.
      void refresh();
      const { installed, version, latest, account } = snapshot;
      return {
        ...snapshot,
        outdated: installed === true && isNewerVersion(latest, version),
        sameAccount: email && account ? email.toLowerCase() === account.toLowerCase() : null,
      };
    },
  };
}
export type ObsPlugin = ReturnType<typeof createObsPlugin>;
