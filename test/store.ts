import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createKeeper, type Keeper } from '../desktop/lib/keeper.ts';
import { createSecrets } from '../desktop/shell/chromium/secrets.ts';
import type { Secrets } from '../desktop/shell/index.ts';
import { createStore } from '../desktop/store/index.ts';

interface Options {
  /** The one that others use too. */
  keeper?: Keeper;
  /** The protected storage; by default a real one with its key beside the user data folder. */
  secrets?: Secrets;
  version?: string;
  recordSync?: (channel: string, payload: object) => void;
}

/** A settings store over a user data folder, not loaded yet. */
export function storeIn(userData: string, { keeper, secrets, version = '1.2.3', recordSync }: Options = {}) {
  return createStore({
    keeper: keeper ?? createKeeper({ folder: () => userData }),
    shell: {
      paths: {
        userData: () => userData,
        setUserData: () => {},
        appData: () => join(userData, '..'),
        resources: () => userData,
        downloads: () => userData,
      },
      secrets: secrets ?? createSecrets(join(userData, '..', 'test-key')),
      on: () => () => {},
    },
    build: { isSandbox: () => false, version: () => version },
    recordSync: recordSync ?? (() => {}),
  });
}

/** A new, empty user data folder, and its removal with everything beside it. */
export function newUserData() {
  const around = mkdtempSync(join(tmpdir(), 'sendaro-data-'));
  return {
    userData: join(around, 'Sendaro'),
    remove: () => rmSync(around, { recursive: true, force: true, maxRetries: 5 }),
  };
}
