import type { Translate } from '#shared/platforms/capabilities.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { ACCOUNT_PLATFORMS, type AccountPlatform, isAccountPlatform } from '../../../signIns/index.ts';
import { isOn } from './choice.ts';
import type { Keys } from './keys.ts';
import { type AccountService, type Connection, isUsable, statusOf } from './service.ts';
import type { SignInsHere } from './signInsHere.ts';

interface Deps {
  service: AccountService;
  here: SignInsHere;
  keys: Keys;
  isLive: () => boolean;
  reconcile: () => Promise<void>;
  t: Translate;
}

/** What the streamer does to a connection. A failure's message is for the streamer. */
export function createActions({ service, here, keys, isLive, reconcile, t }: Deps) {
  async function findFresh(id: string): Promise<Connection> {
    await service.readList();
    const row = service.find(id);
    if (!row) throw new Error(t('That connection is gone from your Sendaro account.'));
    return row;
  }

  /** False where the service has no such switch: the connection can then only be off on this PC. */
  async function switchInAccount(id: string, on: boolean) {
    try {
      await service.call('POST', ['connections', id], { enabled: on });
    } catch (error) {
      if (statusOf(error) === 404) return false;
      throw error;
    }
    const row = service.find(id);
    if (row) row.enabled = on;
    return true;
  }

  /** Whoever signs in to a connection, or picks it, wants it on. */
  async function switchOn(platform: AccountPlatform, row: Connection) {
    if (isOn(row, here.read(platform))) return;
    await switchInAccount(row.id, true).catch((error: Error) => {
      const what = `couldn't switch ${row.name || row.id} back on in your Sendaro account`;
      console.warn(`[account] ${platformLabel(platform)}: ${what}:`, error.message);
    });
    here.setOffHere(platform, row.id, false);
  }

  async function remove(id: string) {
    await service.call('POST', ['connections', id, 'disconnect'], {}).catch((error: Error) => {
      if (statusOf(error) === 404) return;
      const { message } = error;
      throw new Error(t("Couldn't disconnect it from your Sendaro account: {message}", { message }));
    });
    for (const platform of ACCOUNT_PLATFORMS) {
      const { inUse, pick } = here.read(platform);
      if (inUse === id) {
        // Before anything else runs, which would take another connection instead.
        here.update(platform, { ownBackup: null, accountOff: true, accountPick: null });
        await keys.release(platform, 'Disconnect');
      } else if (pick === id) here.update(platform, { accountPick: null });
    }
    await service.readList();
    await reconcile();
  }

  return {
    switchOn,
    remove,

    /** Makes it the platform's first account on this PC. */
    async use(id: string) {
      const row = await findFresh(id);
      const { platform } = row;
      if (!isAccountPlatform(platform)) {
        throw new Error(t("That platform can't be kept in your Sendaro account."));
      }
      const label = platformLabel(platform);
      if (row.lost) throw new Error(t('Reconnect {label} first.', { label }));
      if (!isUsable(row)) throw new Error(t('Click Allow the app first.'));
      if (here.read(platform).inUse === id) return;
      if (isLive()) {
        throw new Error(
          t(
            "You're live. Switch {label} accounts after the stream, so chat and alerts don't change channel mid-stream.",
            { label },
          ),
        );
      }
      here.update(platform, { accountPick: id, accountOff: false });
      await switchOn(platform, row);
      await reconcile();
    },

    /** At once, live or not. */
    async setEnabled(id: string, on: boolean) {
      const { platform } = await findFresh(id);
      const isSaved = await switchInAccount(id, on).catch((error: Error) => {
        throw new Error(t("Couldn't save that in your Sendaro account: {error}", { error: error.message }));
      });
      if (isAccountPlatform(platform)) here.setOffHere(platform, id, !on && !isSaved);
      await reconcile();
    },

    /** The platform's own Disconnect. False where its sign-in was made on this PC. */
    async disconnect(platform: AccountPlatform) {
      const { inUse } = here.read(platform);
      if (inUse) await remove(inUse);
      return inUse !== '';
    },
  };
}
export type Actions = ReturnType<typeof createActions>;
