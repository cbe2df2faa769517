import type { TwitchAuth } from '../../connectors/twitchAuth.ts';
import type { Store } from '../../store/index.ts';
import type { AskAccount } from '../account.ts';

/** What is wrong with the stored sign-in. It starts anew with the app. */
export interface ScopeGap {
  /** Asked for by this version, but not granted to the stored key. */
  missingScopes: readonly string[];
  /** The same for features that simply stay off. */
  optionalMissingScopes: readonly string[];
  /** Twitch refuses the stored key: there is nothing to renew it with. */
  tokenInvalid: boolean;
  /** The key that Twitch refused, so that nobody asks with it again. */
  deadToken: string | null;
}
const NO_GAP: ScopeGap = {
  missingScopes: [],
  optionalMissingScopes: [],
  tokenInvalid: false,
  deadToken: null,
};

export interface Scopes {
  required: readonly string[];
  optional: readonly string[];
}

interface Deps {
  store: Pick<Store, 'twitchAuth'>;
  auth: Pick<TwitchAuth, 'validateStatus'>;
  scopes: Scopes;
  account: AskAccount;
  /** Channels can be renamed. */
  onLogin(login: string): void;
  /** `renewed`: Twitch had refused a borrowed key, and the account lent another one. */
  onVerdict(before: ScopeGap, now: ScopeGap, renewed: boolean): void;
}

/** Asks Twitch whether it still accepts the stored key, and for what. */
export function createScopeCheck({ store, auth, scopes, account, onLogin, onVerdict }: Deps) {
  let gap = NO_GAP;
  /** Twitch refuses the borrowed key, and the account couldn't be asked for another one. */
  let isOwed = false;
  const stored = () => store.twitchAuth.tokens?.access_token;

  /** Null when Twitch gave no verdict on the key that is stored now. */
  async function look(): Promise<ScopeGap | null> {
    let token = stored();
    if (!token) return NO_GAP;
    let { status, body } = await auth.validateStatus(token);
    if (status === 401 && store.twitchAuth.tokens?.fromAccount) {
      const signIns = account();
      const fresh = await signIns?.tokenFor('twitch', true);
      // That says nothing of the sign-in: the next key may work.
      isOwed = signIns !== null && !fresh;
      if (isOwed) return null;
      if (fresh && fresh !== token) {
        token = fresh;
        ({ status, body } = await auth.validateStatus(fresh));
      }
    }
    // A sign-in that was made meanwhile is neither blamed nor cleared for another key.
    if (token !== stored()) return null;
    if (status === 401) return { ...gap, missingScopes: [], tokenInvalid: true, deadToken: token };
    if (!body?.user_id) return null;
    onLogin(body.login);
    const lacking = (wanted: readonly string[]) => wanted.filter(scope => !body.scopes.includes(scope));
    return {
      ...NO_GAP,
      missingScopes: lacking(scopes.required),
      optionalMissingScopes: lacking(scopes.optional),
    };
  }

  async function refreshTwitchScopeGap() {
    const asked = stored();
    const wasOwed = isOwed;
    // Without a network the last verdict stands.
    const found = await look().catch(() => null);
    if (!found) return;
    const before = gap;
    gap = found;
    isOwed = false;
    onVerdict(before, found, wasOwed || asked !== stored());
  }

  return {
    gap: () => gap,
    refreshTwitchScopeGap,
    /** The account has lent another key: whatever gave up with the last one goes on. */
    async keyLent() {
      if (isOwed || gap.tokenInvalid) await refreshTwitchScopeGap();
    },
  };
}
export type ScopeCheck = ReturnType<typeof createScopeCheck>;
