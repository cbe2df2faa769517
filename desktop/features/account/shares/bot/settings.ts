import type { Settings, SettingsPatch } from '#shared/settings/index.ts';
import { itemsOf, type Members, membersOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { CloudAccount } from '../../../../connectors/cloudLink/index.ts';
import { settle } from '../../../../lib/settle.ts';
import type { Store } from '../../../../store/index.ts';
import type { Jobs } from '../jobs.ts';
import { stableHash } from '../stableHash.ts';
import type { BotAgreement } from './state.ts';

const PUSH_MS = 2000;
const PATH = '/api/bot/shared';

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

/** Those of `theirs` that `mine` lacks, whatever the case. */
function missingIn(mine: unknown, theirs: unknown, name: string) {
  const keyOf = (item: unknown) => toText(own(item, name)).toLowerCase();
  const known = new Set(itemsOf(mine).map(keyOf));
  return itemsOf(theirs).filter(item => keyOf(item) !== '' && !known.has(keyOf(item)));
}

/** The first meeting: this PC's settings, with the commands and timers that only the account has behind its own. */
const merge = (mine: Members, theirs: Members): Members => ({
  ...theirs,
  ...mine,
  customCommands: [
    ...itemsOf(mine.customCommands),
    ...missingIn(mine.customCommands, theirs.customCommands, 'name'),
  ],
  timers: [...itemsOf(mine.timers), ...missingIn(mine.timers, theirs.timers, 'id')],
});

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

  async function push(): Promise<void> {
    const shared = here();
    const sent = stableHash(shared);
    const { rev: baseRev } = agreement.now();
    const { status, body } = await cloud.forward({ method: 'PUT', path: PATH, body: { shared, baseRev } });
    if (status === 409) return reconcile(body);
    const rev = toNumber(own(body, 'rev'));
    if (status < 200 || status > 299 || !rev) return;
    // It may have changed once more meanwhile.
    const isSettled = stableHash(here()) === sent;
    agreement.change({ rev, hash: sent, ...(isSettled && { changedAt: 0 }) });
  }

  async function reconcile(account: unknown): Promise<void> {
    const { rev, hash, changedAt } = agreement.now();
    const theirRev = toNumber(own(account, 'rev')) || 0;
    const theirs = pickShared(own(account, 'shared'));
    if (theirRev === 0) return push();
    if (rev === 0 && hash === '') {
      // Neither side may lose a command: both wait for the switch.
      if (!allowEdits()) return;
      take(merge(here(), theirs));
      agreement.change({ rev: theirRev, hash: 'first' });
      return push();
    }
    if (theirRev === rev) return isChanged() ? push() : undefined;

    const isNewer = changedAt > (toNumber(own(account, 'at')) || 0);
    if (isChanged() && (isNewer || !allowEdits())) {
      agreement.change({ rev: theirRev });
      return push();
    }
    if (!allowEdits()) return;
    take(theirs);
    agreement.change({ rev: theirRev, hash: stableHash(here()), changedAt: 0 });
  }

  const soon = settle(() => void jobs.add('sending the settings', push), PUSH_MS);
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
