import { msg } from '#shared/msg.ts';
import type { KickAuth } from '../../connectors/kickAuth/index.ts';
import type { AskAccount } from '../../signIns/index.ts';
import type { Store } from '../../store/index.ts';
import type { KickFollows } from './follows.ts';
import type { KickSession } from './session.ts';
import type { FollowSubscription } from './subscription.ts';

interface Deps {
  store: Pick<Store, 'kickAuth' | 'updateKickAuth'>;
  session: KickSession;
  follows: KickFollows;
  subscription: FollowSubscription;
  kick: KickAuth;
  account: AskAccount;
}

/** When it knows the app not, or not by this secret. */
export const WRONG_APP = msg(
  "Kick didn't accept the Client ID and Secret. Copy both again from your app on Kick, save them in Sendaro and connect Kick once more.",
);

const NOBODY = { tokens: null, user: null, subscriptionId: null };

/** Signs the streamer in and out, with everything that hangs on it. */
export function createKickSignIn({ store, session, follows, subscription, kick, account }: Deps) {
  return {
    /** Another Kick app: keys that were made for the old one are of no use. */
    changeApp(app: { clientId?: string; clientSecret?: string }) {
      const isBorrowed = session.borrowed();
      follows.stop();
      store.updateKickAuth({ ...(isBorrowed ? { subscriptionId: null } : NOBODY), ...app });
      if (isBorrowed) follows.start();
      session.announce();
    },

    /** Answers who signed in; null when Kick didn't say yet. */
    async complete(code: string, verifier: string) {
      const { id, secret } = session.client();
      const granted = await kick.exchangeCode(id, secret, code, verifier);
      session.keep(granted, { scope: granted.scope, user: null, subscriptionId: null });
      await session.broadcaster();
      session.announce();
      follows.start();
      return store.kickAuth.user;
    },

    async disconnect() {
      if (session.borrowed()) {
        const signIns = account();
        // Gone from the account too, and so from every PC.
        if (signIns) await signIns.disconnect('kick');
        else store.updateKickAuth({ ...NOBODY, ownBackup: null, accountOff: true });
        // Whoever has signed in anew while the account answered stays signed in.
        if (!store.kickAuth.tokens) follows.stop();
      } else {
        follows.stop();
        // It begins with the key that is still there; nobody waits for Kick to sign out.
        void subscription.end();
        store.updateKickAuth(NOBODY);
      }
      session.announce();
    },
  };
}
export type KickSignIn = ReturnType<typeof createKickSignIn>;
