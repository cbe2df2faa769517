import { membersOf, toText } from '#shared/settings/rules.ts';
import type { Keeper } from '../../../lib/keeper.ts';

interface Options<State> {
  keeper: Keeper;
  name: string;
  /** Names the owner in the log. */
  area: string;
  /** Before the first meeting. */
  start: () => State;
  /** The service's id of the account; empty where it isn't known. */
  account: () => string;
}

/** What a share and the account last agreed on, across restarts. With another account it all begins anew. */
export function createAgreement<State extends object & { account?: never }>({
  keeper,
  name,
  area,
  start,
  account,
}: Options<State>) {
  // After the settings: one that is on disk without what was taken from the account would read as a change made here, and
  // undo the website's. One that is lost is only found again.
  const file = keeper.file({
    name,
    area,
    stage: 'agreed',
    holds: 'object',
    content: () => ({ ...state, account: owner }),
  });
  const read = membersOf(file.load());
  let owner: string = toText(read.account);
  let state: State = { ...start(), ...read };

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
  };
}
export type Agreement<State extends object> = ReturnType<typeof createAgreement<State & { account?: never }>>;
