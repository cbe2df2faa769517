import type { SignInProgress } from '#shared/contract/accountConnections.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { group, notFalse, toText } from '#shared/settings/rules.ts';
import { type AccountPlatform, isAccountPlatform } from '../../../signIns/index.ts';
import type { Actions } from './actions.ts';
import { firstAccount, pickFor } from './choice.ts';
import type { Keys } from './keys.ts';
import type { OtherAccounts } from './otherAccounts.ts';
import { type AccountService, type Connection, isUsable } from './service.ts';
import type { SignInsHere } from './signInsHere.ts';

/** What a new connection may be used for. */
const FEATURES = ['info', 'chat', 'bot', 'app'];

const readStart = group({ id: toText, url: toText, code: toText });
const readProgress = group({
  state: sent => toText(sent) || 'waiting',
  name: toText,
  connected: notFalse,
  error: toText,
});

interface Deps {
  service: AccountService;
  here: SignInsHere;
  keys: Keys;
  others: OtherAccounts;
  actions: Pick<Actions, 'switchOn'>;
  reconcile: () => Promise<void>;
  t: Translate;
}

/** The service signs in to a platform in a browser, and this PC uses the connection that comes of it. */
export function createNewConnections({ service, here, keys, others, actions, reconcile, t }: Deps) {
  /** By sign-in, the connections that were there when it began: it makes the one that is new. */
  const before = new Map<string, Set<string>>();
  /** The sign-in that ended well last: whoever asks about it again changes nothing. */
  let taken = '';

  function findMade(platform: AccountPlatform, signInId: string, name: string): Connection | null {
    const rows = service.of(platform);
    const there = before.get(signInId);
    return (
      rows.find(({ id }) => there && !there.has(id)) ??
      rows.find(row => name && (row.name === name || row.login === name.toLowerCase())) ??
      pickFor(rows, here.read(platform)) ??
      rows.find(isUsable) ??
      null
    );
  }

  async function takeIntoUse(platform: AccountPlatform, signInId: string, name: string) {
    await service.readList();
    const made = findMade(platform, signInId, name);
    before.delete(signInId);
    if (!made) return reconcile();

    const hasFirst = firstAccount(service.of(platform), here.read(platform)) !== '';
    here.update(platform, { accountOff: false, ...(!hasFirst && { accountPick: made.id }) });
    await actions.switchOn(platform, made);
    const { token } = here.read(platform);
    await reconcile();

    const now = here.read(platform);
    if (now.inUse !== made.id) return others.signedInAgain(made.id);
    // It was signed in to anew, so the key in use may be dead before its time.
    if (now.token === token && (await keys.borrow(platform, made))) await keys.restart(platform);
  }

  return {
    /** Answers the page on which the streamer signs in, and the code that it shows. */
    async begin(platform: string) {
      if (!isAccountPlatform(platform)) {
        throw new Error(t("That platform can't be kept in your Sendaro account."));
      }
      if (!service.signedIn()) throw new Error(t('Sign in to your Sendaro account first.'));
      const there = new Set(service.of(platform).map(({ id }) => id));
      const path = ['connections', platform, 'start'];
      const started = readStart(await service.call('POST', path, { features: FEATURES }));
      if (!started.id || !started.url) {
        const label = platformLabel(platform);
        throw new Error(t("Sendaro Cloud didn't start the {label} sign-in.", { label }));
      }
      before.set(started.id, there);
      return { platform, ...started };
    },

    async progress(platform: string, id: string): Promise<SignInProgress> {
      const found = readProgress(await service.call('GET', ['platforms', platform, id]));
      if (found.state === 'done' && id !== taken && isAccountPlatform(platform)) {
        taken = id;
        await takeIntoUse(platform, id, found.name);
      }
      return found;
    },

    async cancel(platform: string, id: string) {
      before.delete(id);
      // It ends by itself where the service doesn't hear of it.
      await service.call('POST', ['platforms', platform, id, 'cancel'], {}).catch(() => {});
    },
  };
}
export type NewConnections = ReturnType<typeof createNewConnections>;
