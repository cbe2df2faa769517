import type { Settings, SettingsPatch } from '#shared/settings/index.ts';
import { type Members, membersOf, own, toNumber } from '#shared/settings/rules.ts';
import type { CloudAccount } from '../../../../connectors/cloudLink/index.ts';
import { settle } from '../../../../lib/settle.ts';
import type { Store } from '../../../../store/index.ts';
import type { Jobs } from '../jobs.ts';
import { stableHash } from '../stableHash.ts';
import { entriesOf, mergeEntries } from '../threeWay.ts';
import type { BotAgreement } from './state.ts';

const PUSH_MS = 2000;
const PATH = '/api/bot/shared';
/** Each time somebody else was faster. What is still to go up then waits for the next change or meeting. */
const TRIES = 5;
/** No hash looks like it: what is here has yet to go up. */
const UNSETTLED = 'first';

/** What the account's own bot works by too. Where this PC's bot answers, and as whom, stays here. */
const SHARED = [
  ...['commandsListMode', 'strictFollowerCheck', 'timerSpacingSec', 'commands', 'greetings', 'creditLine'],
  ...['loyaltyStore', 'customCommands', 'timers', 'points', 'autoMod', 'raid', 'ads'],
];

export function pickShared(section: unknown): Members {
  const shared = SHARED.filter(name => own(section, name) !== undefined).map(name => {
    const value = own(section, name);
    // The language model and its key.
    const { ai: _, ...rules } = membersOf(value);
    return [name, name === 'autoMod' ? rules : value];
  });
  return structuredClone(Object.fromEntries(shared));
}

/** The streamer changes single entries of them, on whichever PC is at hand. */
const LISTS = { customCommands: 'name', timers: 'id' } as const;
const mapLists = <T>(change: (list: string, key: string) => T): Record<string, T> =>
  Object.fromEntries(Object.entries(LISTS).map(([list, key]) => [list, change(list, key)]));
const listed = (shared: Members) => mapLists((list, key) => entriesOf(shared[list], key));

interface Deps {
  cloud: CloudAccount;
  store: Pick<Store, 'settings' | 'onSettingsChange'>;
  agreement: BotAgreement;
  jobs: Jobs;
  allowEdits: () => boolean;
  /** As the app's own pages save. */
  saveSettings: (patch: SettingsPatch) => void;
}

/** Keeps the bot's commands, timers and rules in step with the account. */
export function createBotSettings({ cloud, store, agreement, jobs, allowEdits, saveSettings }: Deps) {
  let isTaking = false;
  const here = () => pickShared(store.settings.sendaroBot);
  const isChanged = () => stableHash(here()) !== agreement.now().hash;

  function take(shared: Members) {
    isTaking = true;
    try {
      saveSettings({ sendaroBot: shared as Partial<Settings['sendaroBot']> });
    } finally {
      isTaking = false;
    }
  }

  async function push(tries = TRIES): Promise<void> {
    const shared = here();
    const sent = stableHash(shared);
    const { rev: baseRev } = agreement.now();
    const { status, body } = await cloud.forward({ method: 'PUT', path: PATH, body: { shared, baseRev } });
    if (status === 409 && tries > 1) return reconcile(body, tries - 1);
    const rev = toNumber(own(body, 'rev'));
    if (status < 200 || status > 299 || !rev) return;
    // It may have changed once more meanwhile.
    const isSettled = stableHash(here()) === sent;
    agreement.change({ rev, hash: sent, agreed: listed(shared), ...(isSettled && { changedAt: 0 }) });
  }

  async function reconcile(account: unknown, tries = TRIES): Promise<void> {
    const { rev, hash, changedAt, agreed } = agreement.now();
    const theirRev = toNumber(own(account, 'rev')) || 0;
    const theirs = pickShared(own(account, 'shared'));
    const mine = here();
    const isFirst = rev === 0 && hash === '';
    if (theirRev === 0) {
      // The account may have begun anew.
      agreement.change({ rev: 0 });
      return push(tries);
    }
    if (theirRev === rev) return isChanged() ? push(tries) : undefined;
    if (!allowEdits()) {
      // At a first meeting neither side may lose a command: both wait for the switch.
      if (isFirst || !isChanged()) return;
      agreement.change({ rev: theirRev });
      return push(tries);
    }
    if (!isFirst && !isChanged()) {
      take(theirs);
      agreement.change({ rev: theirRev, hash: stableHash(here()), agreed: listed(theirs), changedAt: 0 });
      return;
    }
    const isNewer = isFirst || changedAt > (toNumber(own(account, 'at')) || 0);
    const [kept, other] = isNewer ? [{ ...theirs, ...mine }, theirs] : [theirs, mine];
    take({ ...kept, ...mapLists((list, key) => mergeEntries(kept[list], other[list], agreed[list], key)) });
    // Until the account has what was changed here, the two haven't agreed.
    agreement.change({ rev: theirRev, hash: UNSETTLED, agreed: listed(theirs) });
    return push(tries);
  }

  const soon = settle(() => void jobs.add('sending the settings', () => push()), PUSH_MS);
  const stopListening = store.onSettingsChange(keys => {
    if (isTaking || !keys.includes('sendaroBot') || !isChanged()) return;
    agreement.change({ changedAt: Date.now() });
    if (cloud.status().signedIn) soon.request();
  });

  return {
    pull: () =>
      jobs.add('reading the settings', async () => {
        if (!cloud.status().signedIn) return;
        const { status, body } = await cloud.forward({ method: 'GET', path: PATH });
        if (status === 200 && own(body, 'ok') === true) await reconcile(body);
      }),
    stop() {
      soon.cancel();
      stopListening();
    },
  };
}
