import { membersOf, toText } from '#shared/settings/rules.ts';
import { readJson } from '../../../lib/files.ts';
import { createSavedFile } from '../../../lib/savedFile.ts';

/**
 * Long after the settings: one that is on disk without what was taken from the account would read as a change made
 * here, and undo the website's. One that is lost is only found again.
 */
const SAVE_MS = 2000;

interface Options<State> {
  path: string;
  /** Names the owner in the log. */
  area: string;
  /** Before the first meeting. */
  start: () => State;
  /** The service's id of the account; empty where it isn't known. */
  account: () => string;
}

/** What a share and the account last agreed on, across restarts. With another account it all begins anew. */
export function createAgreement<State extends object & { account?: never }>({
  path,
  area,
  start,
  account,
}: Options<State>) {
  const read = membersOf(readJson(path, area));
  let owner = toText(read.account);
  let state: State = { ...start(), ...read };
  const file = createSavedFile({
    path,
    area,
    delayMs: SAVE_MS,
    content: () => ({ ...state, account: owner }),
  });

  function now(): State {
    const current = account();
    if (current && owner && current !== owner) state = start();
    owner = current || owner;
    return state;
  }

  return {
    now,
    change(patch: Partial<State>) {
      state = { ...now(), ...patch };
      file.changed();
    },
    /** The same for what nothing else would tell after a crash. */
    changeAtOnce(patch: Partial<State>) {
      state = { ...now(), ...patch };
      file.saveAtOnce();
    },
    stop: file.flush,
  };
}
export type Agreement<State extends object> = ReturnType<typeof createAgreement<State & { account?: never }>>;
