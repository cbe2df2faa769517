import type { AccountConnectionsView } from '#shared/contract/accountConnections.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { own } from '#shared/settings/rules.ts';
import type { CloudAccount } from '../../../connectors/cloudLink/index.ts';
import { oneAfterAnother } from '../../../lib/oneAfterAnother.ts';
import type { LogFail } from '../../../logs/failNotes.ts';
import type { ExtraAccountRow } from '../../../platforms/index.ts';
import type { AccountPlatform } from '../../../signIns/index.ts';
import type { Store } from '../../../store/index.ts';
import { createActions } from './actions.ts';
import { createBrowserSignIn } from './browserSignIn.ts';
import { createKeys } from './keys.ts';
import { createNewConnections } from './newConnection.ts';
import { createOtherAccounts } from './otherAccounts.ts';
import { createPass } from './reconcile.ts';
import { createAccountService } from './service.ts';
import { createSignInsHere } from './signInsHere.ts';
import { createView } from './view.ts';

export { statusOf } from './service.ts';

const TICK_MS = 60_000;

interface Deps {
  store: Store;
  cloud: CloudAccount;
  isLive: () => boolean;
  /** Whether the sign-in that was made on this PC still works. */
  ownWorks: Record<AccountPlatform, () => boolean>;
  /** The platform's own switch in the app, which covers all of its accounts. */
  platformOn: (platform: AccountPlatform) => boolean;
  /** A sign-in came or went: restarts what uses it. */
  applied: (platform: AccountPlatform) => Promise<void>;
  /** Another key for the sign-in that is in use. */
  lent: (platform: AccountPlatform) => void;
  /** Other accounts run beside the first ones than before. */
  extrasChanged: (rows: ExtraAccountRow[]) => void;
  /** The sign-ins and the other accounts are as the account wants them. */
  settled?: () => void;
  /** A sign-in in the streamer's browser started or ended. */
  changed: (view: AccountConnectionsView) => void;
  logFail: LogFail;
  t: Translate;
  now?: () => number;
  pollMs?: number;
}

/**
 * The streamer's Sendaro account keeps sign-ins to platforms that its website and every PC share. This makes them
 * the app's own: each is lent a short-lived key, which stands where the app's own sign-in keeps its token.
 */
export function createAccountConnections(deps: Deps) {
  const { store, cloud, isLive, ownWorks, platformOn, applied, extrasChanged, changed, logFail, t } = deps;
  const { now = Date.now, pollMs } = deps;
  const service = createAccountService({ cloud, now, t });
  const here = createSignInsHere(store, now);
  const keys = createKeys({ service, here, applied, lent: deps.lent, logFail, now });
  const others = createOtherAccounts({ service, here, platformOn, onChange: extrasChanged, now });
  const pass = createPass({ service, here, keys, others, isLive, ownWorks, now });
  const reconcile = oneAfterAnother(async () => {
    await pass();
    deps.settled?.();
  });
  const actions = createActions({ service, here, keys, isLive, reconcile, t });
  const connections = createNewConnections({ service, here, keys, others, actions, reconcile, t });
  const browser = createBrowserSignIn({ connections, onChange: () => changed(view()), now, pollMs, t });
  const view = createView({ service, here, keys, others, browser, isLive });

  let timer: NodeJS.Timeout | undefined;

  async function refresh() {
    await service.readList();
    await reconcile();
  }
  async function tick() {
    await service.readWhenDue();
    await reconcile();
  }

  const { use, setEnabled, remove, disconnect } = actions;
  const { connect, cancelConnect, progress, cancel, stop } = browser;

  return {
    tokenFor: keys.tokenFor,
    extraToken: others.extraToken,
    isSwitchedOff: others.isSwitchedOff,
    active: service.active,
    view,
    use,
    setEnabled,
    remove,
    disconnect,
    connect,
    cancelConnect,
    progress,
    cancel,
    reconcile,
    /** One step of the clock. */
    tick,
    /** Reads the account's list anew first: a menu opens, or the live link to the service does. */
    refresh,
    /** What the live link tells of a change that was made elsewhere. */
    async onSync(data: unknown) {
      if (own(data, 'what') === 'connections') {
        await refresh().catch(logFail('account-sign-ins.reconcile'));
      }
    },

    start() {
      if (timer) return;
      const look = () => void tick().catch(logFail('account-sign-ins.check'));
      timer = setInterval(look, TICK_MS).unref();
      look();
    },
    stop() {
      clearInterval(timer);
      timer = undefined;
      stop();
    },
  };
}
export type AccountConnections = ReturnType<typeof createAccountConnections>;
