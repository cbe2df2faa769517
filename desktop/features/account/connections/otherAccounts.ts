import { platformLabel } from '#shared/platforms/list.ts';
import { guard } from '../../../lib/guard.ts';
import type { ExtraAccountRow } from '../../../platforms/index.ts';
import { ACCOUNT_PLATFORMS, type AccountPlatform } from '../../../signIns/index.ts';
import { firstAccount, isOn } from './choice.ts';
import { LAST_MOMENT_MS, RENEW_BEFORE_MS } from './keys.ts';
import { type AccountService, type Connection, isUsable } from './service.ts';
import type { SignInsHere } from './signInsHere.ts';

interface Deps {
  service: AccountService;
  here: SignInsHere;
  /** The platform's own switch in the app, which covers all of its accounts. */
  platformOn: (platform: AccountPlatform) => boolean;
  /** Other accounts run than before. */
  onChange: (rows: ExtraAccountRow[]) => void;
  now: () => number;
}

interface Held {
  row: ExtraAccountRow;
  token: string;
  expiresAt: number;
}

/** The accounts beside the first one of each platform. Their keys are kept in memory alone. */
export function createOtherAccounts({ service, here, platformOn, onChange, now }: Deps) {
  const held = new Map<string, Held>();
  const errors = new Map<string, string>();
  const running = () => [...held.values()].map(({ row }) => row);

  /** Null when the service gave no key. */
  async function lend({ id, platform, name, login, accountId }: Omit<ExtraAccountRow, 'clientId'>) {
    try {
      const key = await service.lendKey(id);
      errors.delete(id);
      const row = {
        id,
        platform,
        name: key.name || name,
        login: key.login || login,
        accountId: key.accountId || accountId,
        clientId: key.clientId,
      };
      return { row, token: key.token, expiresAt: key.expiresAt };
    } catch (error) {
      const { message } = error as Error;
      errors.set(id, message);
      console.warn(`[account] ${platformLabel(platform)}: couldn't get a key for ${name || id}:`, message);
      return null;
    }
  }

  const wanted = () =>
    ACCOUNT_PLATFORMS.filter(platform => service.active() && platformOn(platform)).flatMap(platform => {
      const mine = service.of(platform);
      const signIn = here.read(platform);
      const first = firstAccount(mine, signIn);
      return mine.filter(row => row.id !== first && isUsable(row) && isOn(row, signIn));
    });

  /** Answers whether it is a new one. */
  async function holdAccount(connection: Connection) {
    const { id, name, platform } = connection;
    const isNew = !held.has(id);
    const fresh = await lend(connection);
    if (!fresh) return false;
    held.set(id, fresh);
    if (isNew) {
      console.log(
        `[account] ${platformLabel(platform)}: also reading ${name || id} from your Sendaro account`,
      );
    }
    return isNew;
  }

  /** A key that works now; null where the account doesn't run or has none. */
  async function extraToken(id: string, force = false): Promise<string | null> {
    const known = held.get(id);
    if (!known) return null;
    if (!force && known.expiresAt - now() > LAST_MOMENT_MS) return known.token;
    const fresh = await lend(service.find(id) ?? known.row);
    // It may have been switched off meanwhile.
    if (fresh && held.has(id)) held.set(id, fresh);
    const left = held.get(id);
    return left && left.expiresAt > now() ? left.token : null;
  }

  const tell = () => guard('account', 'starting the other accounts', () => onChange(running()));

  return {
    running,
    has: (id: string) => held.has(id),
    /** False while nobody knows: the account's list may not be read yet. */
    isSwitchedOff(id: string) {
      if (!service.active()) return false;
      const row = service.find(id);
      const platform = ACCOUNT_PLATFORMS.find(one => one === row?.platform);
      return !row || !platform || !platformOn(platform) || !isOn(row, here.read(platform));
    },
    errorOf: (id: string) => errors.get(id) ?? '',

    async reconcile() {
      const rows = wanted();
      const gone = [...held.keys()].filter(id => !rows.some(row => row.id === id));
      for (const id of gone) {
        held.delete(id);
        console.log(`[account] stopped reading ${id} (switched off or gone)`);
      }
      const due = rows.filter(({ id }) => (held.get(id)?.expiresAt ?? 0) - now() <= RENEW_BEFORE_MS);
      const added = await Promise.all(due.map(holdAccount));
      if (gone.length > 0 || added.includes(true)) tell();
    },

    extraToken,

    /** The key in use may be dead before its time, and with it what reads the account. */
    async signedInAgain(id: string) {
      if (!held.has(id)) return;
      await extraToken(id, true);
      tell();
    },
  };
}
export type OtherAccounts = ReturnType<typeof createOtherAccounts>;
