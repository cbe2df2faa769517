/*
 * Keeps the shared members of one settings section equal between this PC and the account. A change
 * here or a call to `pull` queues a job that reads the account and has the ledger plan what each
 * side should hold. What is taken is saved first, then what remains to go up is sent with the
 * revision it was based on. The ledger is told after a take and after an accepted send, since its
 * memory of the last agreement decides whose value counts next time.
 */
import type { Settings, SettingsPatch } from '#shared/settings/index.ts';
import { type Members, membersOf, own, toNumber } from '#shared/settings/rules.ts';
import type { CloudAccount } from '../../../../connectors/cloudLink/index.ts';
import type { Jobs } from '../../../../lib/inTurn.ts';
import { settle } from '../../../../lib/settle.ts';
import { loadSettings, type Store } from '../../../../store/index.ts';
import type { FirstMeeting } from '../firstMeeting.ts';
import { createLedger } from '../ledger.ts';
import { stableHash } from '../stableHash.ts';
import type { BotAgreement } from './state.ts';

const PUSH_MS = 2000;
const PATH = '/api/bot/shared';
/** Each time somebody else was faster. What is still to go up then waits for the next change or meeting. */
const TRIES = 5;
const SECTION = 'sendaroBot';

/** What the account's own bot works by too. Where this PC's bot answers, and as whom, stays here. */
const SHARED = [
  ...['commandsListMode', 'strictFollowerCheck', 'timerSpacingSec', 'commands', 'greetings', 'creditLine'],
  ...['loyaltyStore', 'customCommands', 'timers', 'points', 'autoMod', 'raid', 'ads'],
];

export function pickShared(section: unknown): Members {
  // A member that isn't set is left out rather than sent as undefined.
  const shared = SHARED.filter(name => own(section, name) !== undefined).map(name => {
    const value = own(section, name);
    // The language model and its key.
    const { ai: _, ...rules } = membersOf(value);
    return [name, name === 'autoMod' ? rules : value];
  });
  // The copy shares no objects with the store, so changing one can't reach the other.
  return structuredClone(Object.fromEntries(shared));
}

interface Deps {
  cloud: CloudAccount;
  store: Pick<Store, 'settings' | 'onSettingsChange'>;
  agreement: BotAgreement;
  meeting: FirstMeeting;
  jobs: Jobs;
  allowEdits: () => boolean;
  /** As the app's own pages save. */
  saveSettings: (patch: SettingsPatch) => void;
}

/** Keeps the bot's commands, timers and rules in step with the account. */
export function createBotSettings({
  cloud,
  store,
  agreement,
  meeting,
  jobs,
  allowEdits,
  saveSettings,
}: Deps) {
  let isTaking = false;
  const here = () => pickShared(store.settings.sendaroBot);
  const ledger = createLedger({
    agreement,
    defaults: () => pickShared(loadSettings({}).sendaroBot),
    isOverwritten: false,
  });

  const ask = () => cloud.forward({ method: 'GET', path: PATH });

  meeting.join({
    async isUnusedThere() {
      const { status, body } = await ask();
      // A 404 means that the account holds nothing, so it is unused. Other failures give null: it
      // can't be told yet.
      if (status !== 200) return status === 404 || null;
      return ledger.isAsInstalled(SECTION, pickShared(own(body, 'shared')));
    },
    isUnusedHere: () => ledger.isAsInstalled(SECTION, here()),
  });

  function take(shared: Members) {
    // Has to come before the save, because it copies the settings as they still are.
    if (!ledger.hasMet(SECTION)) meeting.beforeTaking();
    // The save sets off the settings listener below, which would take the account's own values for
    // a change made here.
    isTaking = true;
    try {
      saveSettings({ sendaroBot: shared as Partial<Settings['sendaroBot']> });
    } finally {
      isTaking = false;
    }
  }

  function adoptOlder(rev: number, theirs: Members) {
    const older = agreement.now();
    if (!older.hash || ledger.hasMet(SECTION)) return;
    const isAsBefore = stableHash(here()) === older.hash;
    // If this PC still matches the old hash, its value is the agreed one. Otherwise the account's
    // is, if its revision hasn't moved: with 7 remembered and 7 there, only this PC has changed.
    // If both moved, nobody can tell.
    const agreed = isAsBefore ? here() : older.rev === rev ? theirs : undefined;
    ledger.adopt(SECTION, agreed, older.changedAt);
  }

  async function reconcile(account: unknown, isUnused: boolean, tries = TRIES): Promise<void> {
    // Revision 0 stands for an account without these settings: nothing is planned and all of this
    // PC's go up.
    const baseRev = toNumber(own(account, 'rev')) || 0;
    const theirs = pickShared(own(account, 'shared'));
    const sides = { changedThere: toNumber(own(account, 'at')) || 0, mayTake: allowEdits(), isUnused };
    adoptOlder(baseRev, theirs);
    let shared = here();
    // The account may have begun anew.
    if (baseRev > 0) {
      const next = ledger.plan(SECTION, { here: shared, there: theirs, ...sides });
      if (next.takes) take(next.here as Members);
      ledger.agree(SECTION, next, here());
      if (!next.sends) return;
      shared = next.there as Members;
    }
    const mine = here();
    if (baseRev === 0) ledger.sending(SECTION, mine);
    const { status, body } = await cloud.forward({ method: 'PUT', path: PATH, body: { shared, baseRev } });
    // The refusal's body is read as the account's newer state, and everything is planned again
    // from it.
    if (status === 409 && tries > 1) return reconcile(body, isUnused, tries - 1);
    if (status < 200 || status > 299 || !toNumber(own(body, 'rev'))) return;
    // `mine` is what was here when sending; `here()` is read again, so that a change made during
    // the request still counts as new.
    ledger.sent(SECTION, shared, { here: mine, there: shared, ...sides }, here());
  }

  const pull = () =>
    jobs.add('reading the settings', async () => {
      if (!cloud.status().signedIn) return;
      const isUnused = ledger.hasMet(SECTION) ? false : await meeting.isUnused();
      const { status, body } = await ask();
      if (status === 200 && own(body, 'ok') === true && isUnused !== null) await reconcile(body, isUnused);
    });
  const soon = settle(() => void pull(), PUSH_MS);
  const stopListening = store.onSettingsChange(keys => {
    // `look` also notes when something changed, so it runs before the sign-in check: changes made
    // while signed out are remembered too.
    if (isTaking || !keys.includes(SECTION) || !ledger.look(SECTION, here())) return;
    if (cloud.status().signedIn) soon.request();
  });

  return {
    pull,
    stop() {
      soon.cancel();
      stopListening();
    },
  };
}
