import type { AccountPlatform } from '#shared/contract/accountConnections.ts';
import { pathPart } from '#shared/pathPart.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { group, itemsOf, notFalse, own, toNumber, toText, truthy } from '#shared/settings/rules.ts';
import type { CloudAccount } from '../../../connectors/cloudLink/index.ts';

const LIST_EVERY_MS = 5 * 60_000;
/** Of a key that names no end. */
const USUAL_LIFE_MS = 30 * 60_000;

const readRow = group({
  id: toText,
  platform: toText,
  label: toText,
  name: toText,
  login: toText,
  /** The platform's own id of the channel. */
  accountId: toText,
  /** The platform ended the sign-in. */
  lost: truthy,
  enabled: notFalse,
});
const readConnection = (sent: unknown) => ({
  ...readRow(sent),
  /** Of all that a connection can be used for, the streamer allowed the app. */
  appAllowed: own(own(own(sent, 'features'), 'app'), 'ok') === true,
});
/** One channel that the streamer signed in to through the account. */
export type Connection = ReturnType<typeof readConnection>;

export const isUsable = ({ lost, appAllowed }: Connection) => !lost && appAllowed;

const readKey = group({
  token: toText,
  expiresAt: toNumber,
  scopes: sent => itemsOf(sent).map(toText),
  /** The platform's app that the key was made for; empty when the service names none. */
  clientId: toText,
  name: toText,
  login: toText,
  accountId: toText,
});
/** What the service lends for a connection: a short-lived key, and whose it is. */
export type LentKey = ReturnType<typeof readKey>;

/** The service was asked and said no, or couldn't be asked. */
class ServiceRefusal extends Error {
  readonly status: number;

  constructor(message: string, status: number) {
    super(message);
    this.status = status;
  }
}
export const statusOf = (error: unknown) => (error instanceof ServiceRefusal ? error.status : 0);

interface Deps {
  cloud: CloudAccount;
  now: () => number;
  t: Translate;
}

/** The service's side of the account: its requests, and its list of connections as it was last read. */
export function createAccountService({ cloud, now, t }: Deps) {
  /** Null while it wasn't read, or nobody is signed in. */
  let rows: Connection[] | null = null;
  let readAt = 0;
  let problem = '';
  /** The service keeps no such list yet: the PC's own sign-ins work alone. */
  let older = false;
  let reading: Promise<void> | null = null;

  const signedIn = () => cloud.status().signedIn;

  async function call(method: string, path: readonly string[], body?: object): Promise<unknown> {
    const address = `/api/${path.map(pathPart).join('/')}`;
    const answer = await cloud.forward({ method, path: address, body });
    if (answer.status >= 200 && answer.status < 300) return answer.body;
    const why = toText(own(answer.body, 'error'));
    throw new ServiceRefusal(
      why || t('Sendaro Cloud answered {status}.', { status: answer.status }),
      answer.status,
    );
  }

  function forget() {
    rows = null;
    problem = '';
    older = false;
  }

  async function look() {
    try {
      const sent = await call('GET', ['connections', 'app']);
      rows = itemsOf(own(sent, 'connections')).map(readConnection);
      readAt = now();
      problem = '';
      older = false;
    } catch (error) {
      if (statusOf(error) === 404) {
        rows = [];
        problem = '';
        older = true;
      } else problem = (error as Error).message;
    }
    // The list of an account that was left meanwhile.
    if (!signedIn()) forget();
  }

  async function readList() {
    if (!signedIn()) return forget();
    reading ??= look().finally(() => {
      reading = null;
    });
    await reading;
  }

  return {
    call,
    signedIn,
    readList,
    async readWhenDue() {
      if (!signedIn()) forget();
      else if (!rows || now() - readAt > LIST_EVERY_MS) await readList();
    },

    /** The account decides over the sign-ins of this PC. */
    active: () => signedIn() && rows !== null && !older,
    all: () => rows ?? [],
    of: (platform: AccountPlatform) => (rows ?? []).filter(row => row.platform === platform),
    find: (id: string) => rows?.find(row => row.id === id) ?? null,
    state: () => ({ read: rows !== null, older, problem }),

    async lendKey(connectionId: string): Promise<LentKey> {
      const key = readKey(await call('POST', ['connections', connectionId, 'app-key'], {}));
      if (!key.token) throw new Error(t("Sendaro Cloud didn't send a key."));
      return { ...key, expiresAt: key.expiresAt || now() + USUAL_LIFE_MS };
    },
  };
}
export type AccountService = ReturnType<typeof createAccountService>;
