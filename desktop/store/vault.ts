import { withoutServerSecrets } from '#shared/relay/serverSecrets.ts';
import { isText, own, toText } from '#shared/settings/rules.ts';
import type { Secrets } from '../shell/index.ts';
import { openText } from './requestKeys.ts';
import { isSecretRecord, isSecretText } from './secretNames.ts';
import { replaceMembers } from './secrets.ts';

const ENC_VERSION = 'v1';
const RETRY_MS = 60_000;

/** How a secret lies in the file: the sealed JSON text of its value. */
interface TokenEnvelope {
  _enc: typeof ENC_VERSION;
  data: string;
  /** Of an address or a web request: what it is without its keys. Who moved to a new PC misses only these. */
  open?: string;
}
export const isEnvelope = (value: unknown): value is TokenEnvelope =>
  own(value, '_enc') === ENC_VERSION && isText(own(value, 'data'));

export interface VaultDeps {
  secrets: Secrets;
  /** One line of the crash log, on disk when it returns. */
  recordSync: (channel: string, payload: Record<string, unknown>) => void;
}

/** What may stand readable of a text that holds keys; undefined for a member that is no such text. */
const openPart = (value: unknown, name: string, parent: string) =>
  name === 'server' && parent === 'destinations'
    ? withoutServerSecrets(toText(value))
    : openText(value, name, parent);

const isEmpty = (value: unknown) => value === null || value === undefined || value === '';
const isSecret = (value: unknown, name: string, parent: string) =>
  isText(value)
    ? isSecretText(name, parent) || (openPart(value, name, parent) ?? value) !== value
    : isSecretRecord(name, parent);

/**
 * Keeps the secrets of `config.json` sealed by the system's protected storage. In memory they are plain, so that
 * no other module deals with it.
 */
export function createVault({ secrets, recordSync }: VaultDeps) {
  /** What the file holds at each place. `plain` is null when it couldn't be opened. */
  const stored = new Map<string, { inFile: unknown; plain: string | null }>();
  /** The places that couldn't be opened, by the reason. */
  const closed = new Map<string, string[]>();
  let withheldAt = 0;

  function available(): boolean {
    try {
      return secrets.available();
    } catch {
      return false;
    }
  }

  function sealMember(value: unknown, name: string, parent: string, path: string): unknown {
    const before = stored.get(path);
    // It never opened, so it wasn't the streamer who emptied it: a locked keychain must not cost the sign-in.
    if (before?.plain === null && (value ?? '') === toText(own(before.inFile, 'open'))) return before.inFile;
    if (isEmpty(value) || !isSecret(value, name, parent)) {
      stored.delete(path);
      return undefined;
    }
    const open = isText(value) ? openPart(value, name, parent) : undefined;
    const plain = JSON.stringify(value);
    // Fresh ciphertext for an unchanged secret would make every start a new state of the file.
    if (before?.plain === plain && isEnvelope(before.inFile)) return before.inFile;
    try {
      if (!available()) throw new Error('protected storage is not available');
      const inFile: TokenEnvelope = { _enc: ENC_VERSION, data: secrets.seal(plain), ...(open && { open }) };
      stored.set(path, { inFile, plain });
      return inFile;
    } catch (error) {
      if (!withheldAt) {
        const { message } = error as Error;
        console.warn(`[store] new sign-ins and keys are kept only until the app closes: ${message}`);
      }
      withheldAt = Date.now();
      // What lay there before may still sign in.
      if (before) return before.inFile;
      return open ?? (isText(value) ? '' : null);
    }
  }

  function openMember(value: unknown, name: string, parent: string, path: string): unknown {
    if (!isEnvelope(value)) {
      if (!isEmpty(value) && isSecret(value, name, parent)) {
        stored.set(path, { inFile: value, plain: JSON.stringify(value) });
      }
      return undefined;
    }
    const record = isSecretRecord(name, parent);
    // An envelope that a page saved into some other member stays closed.
    if (!record && !isSecretText(name, parent) && openPart('', name, parent) === undefined) return undefined;
    try {
      if (!available()) throw new Error('protected storage is not available');
      const plain = secrets.open(value.data);
      const opened: unknown = JSON.parse(plain);
      stored.set(path, { inFile: value, plain });
      return opened;
    } catch (error) {
      const { message } = error as Error;
      stored.set(path, { inFile: value, plain: null });
      closed.set(message, [...(closed.get(message) ?? []), path.slice(1)]);
      return record ? null : toText(value.open);
    }
  }

  return {
    available,
    /** The change that turns the tree's members into what the file holds. */
    sealMember,
    /** A tree as read from the file, with its secrets in the clear. */
    open<T>(tree: T): T {
      stored.clear();
      closed.clear();
      const opened = replaceMembers(tree, '', '', openMember);
      for (const [message, places] of closed) {
        console.warn(`[store] stays sealed until it is set anew: ${places.join(', ')}: ${message}`);
        if (available()) recordSync('crash', { kind: 'tokenDecryptFailed', message });
      }
      return opened;
    },
    /** What didn't open, such as "twitchAuth.tokens". */
    closedPlaces: () => [...closed.values()].flat(),
    /** Whether something still lies readable in the file, as older versions wrote it. */
    hasPlain: () => [...stored.values()].some(({ inFile }) => !isEnvelope(inFile)),
    /** Gives up what couldn't be opened at or below a path: the streamer signed out or in anew. */
    forget(path: string): boolean {
      const lost = [...stored].filter(
        ([place, { plain }]) => plain === null && (place === path || place.startsWith(`${path}.`)),
      );
      for (const [place] of lost) stored.delete(place);
      return lost.length > 0;
    },
    /** True when secrets were held back and may be sealed by now. `anyway` asks also right after a refusal. */
    mayRetry({ anyway = false } = {}): boolean {
      if (!withheldAt || (!anyway && Date.now() - withheldAt < RETRY_MS) || !available()) return false;
      withheldAt = 0;
      return true;
    },
  };
}
export type Vault = ReturnType<typeof createVault>;
