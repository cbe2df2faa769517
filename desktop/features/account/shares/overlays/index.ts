import { type Members, membersOf, own, toNumber } from '#shared/settings/rules.ts';
import type { CloudLink } from '../../../../connectors/cloudLink/index.ts';
import { createJobs } from '../../../../lib/inTurn.ts';
import type { Keeper } from '../../../../lib/keeper.ts';
import { settle } from '../../../../lib/settle.ts';
import { createTurns } from '../../../../lib/shortSteps.ts';
import { overlayImages } from '../../../../media/index.ts';
import { loadSettings, type Store } from '../../../../store/index.ts';
import { createAgreement } from '../agreement.ts';
import type { FirstMeeting } from '../firstMeeting.ts';
import { LIVE_KEYS, snapshot } from '../goalsTimers.ts';
import { createLedger, FRESH_MS, type LedgerState, NO_SECTIONS, SURE_MS } from '../ledger.ts';
import type { Plan } from '../plan.ts';
import { stableHash } from '../stableHash.ts';
import { adoptOlder, type OlderState } from './older.ts';
import { createPush } from './push.ts';
import { createOverlayService } from './service.ts';
import { isShared, type OverlayKey, SHARED_KEYS, shape, shapeAll } from './shape.ts';
import { withoutTips, withTips } from './tips.ts';

const PUSH_MS = 2000;
const COUNTS_MS = 60_000;

export interface Taken {
  key: OverlayKey;
  value: unknown;
}
interface PlanOfKey extends Plan {
  key: OverlayKey;
}
/** What the account holds, and whether nobody had set any of it before this PC came. */
interface Theirs {
  copy: Members;
  values: ReadonlyMap<OverlayKey, unknown>;
  isUnused: boolean;
}

interface Deps {
  cloud: CloudLink;
  store: Store;
  keeper: Keeper;
  meeting: FirstMeeting;
  /** Whether the streamer lets other places change this PC. */
  allowEdits: () => boolean;
  /** Saves the account's values here. Everything that follows them hears of it before it returns. */
  take: (taken: readonly Taken[]) => void;
  /** The account refuses these as too big; none once all fit again. */
  onTooBig: (keys: readonly OverlayKey[]) => void;
}

/** Keeps how the overlays look and behave in step with the streamer's account, setting by setting. */
export function createOverlayShare({ cloud, store, keeper, meeting, allowEdits, take, onTooBig }: Deps) {
  const pictures = store.pictures!;
  const service = createOverlayService({ cloud, pictures });
  const jobs = createJobs('overlayShare');
  const agreement = createAgreement<LedgerState & OlderState>({
    keeper,
    name: 'overlay-share.json',
    area: 'overlayShare',
    start: () => NO_SECTIONS,
    account: cloud.account,
  });
  const asFiles = <T>(value: T) => overlayImages.extract(value, pictures.save);
  const shaped = (key: OverlayKey, settings: object = store.settings) =>
    asFiles(shape(key, own(settings, key)));
  const heldHere = (key: OverlayKey) => withTips(key, shaped(key));
  /** As a new PC has them. */
  const unset = loadSettings({});
  const ledger = createLedger({
    agreement,
    defaults: key => withTips(key as OverlayKey, shaped(key as OverlayKey, unset)),
    isOverwritten: true,
  });
  const push = createPush({ service, pictures, ledger, heldHere, mayTake: allowEdits, onTooBig });
  const isSignedIn = () => cloud.status().signedIn;

  /** The account's values are being saved here. */
  let isTaking = false;
  let isStopped = false;
  /** The account's copy was read since the start. */
  let hasMet = false;
  let countsSent = '';
  /** Since they were last planned. */
  const edited = new Set<OverlayKey>();

  function noteChanges(keys: readonly string[]) {
    if (isTaking || isStopped) return;
    // Engines write their goals and timers many times a minute: only what they are counts here.
    const changed = keys.filter(isShared).filter(key => ledger.look(key, heldHere(key)));
    for (const key of changed) edited.add(key);
    if (changed.length > 0 && isSignedIn()) soon.request();
  }

  meeting.join({
    async isUnusedThere() {
      const { copy, status } = await service.read();
      if (!copy) return status === 404 || null;
      return [...shapeAll(copy.values)].every(([key, value]) =>
        ledger.isAsInstalled(key, withTips(key, asFiles(value))),
      );
    },
    isUnusedHere: () => SHARED_KEYS.every(key => ledger.isAsInstalled(key, heldHere(key))),
  });

  /** Null where nothing can be said yet. */
  async function planOf(key: OverlayKey, { copy, values, isUnused }: Theirs) {
    edited.delete(key);
    const [mine, account] = [shaped(key), asFiles(values.get(key))];
    adoptOlder(ledger, agreement.now(), key, mine, account);
    const [here, there] = [withTips(key, mine), withTips(key, account)];
    // An account that has begun anew lacks what it once had.
    if (!values.has(key) && (!ledger.hasMet(key) || copy.fromApp !== true)) {
      return { key, here, there: here, agreed: undefined, takes: false, sends: true };
    }
    const changedThere = toNumber(own(copy.at, key)) || 0;
    const next = ledger.plan(key, { here, there, changedThere, mayTake: allowEdits(), isUnused });
    if (next.takes && !(await service.fetchPictures(next.here))) return null;
    return { key, ...next };
  }

  function takeAll(plans: readonly PlanOfKey[]) {
    const taken = plans.filter(({ takes }) => takes);
    if (taken.length === 0) return;
    if (!ledger.hasMetAny()) meeting.beforeTaking();
    isTaking = true;
    try {
      take(taken.map(({ key, here }) => ({ key, value: withoutTips(key, here) })));
    } finally {
      isTaking = false;
    }
    // What the save made of it is news for the account.
    if (taken.some(({ key, here }) => stableHash(heldHere(key)) !== stableHash(here))) soon.request();
    console.log(`[overlayShare] taken from the account: ${taken.map(({ key }) => key).join(', ')}`);
  }

  async function sync({ isLast = false } = {}): Promise<void> {
    if (!isSignedIn()) return;
    const account = cloud.account();
    // One that was edited during the first exchange meets the account with the next one.
    const isUnused = SHARED_KEYS.every(ledger.hasMet) ? false : await meeting.isUnused();
    const readAt = Date.now();
    const { copy } = await service.read();
    if (!copy || isUnused === null) return;
    hasMet = true;
    const turns = createTurns();
    const theirs = { copy, values: shapeAll(copy.values), isUnused };
    const all: PlanOfKey[] = [];
    for (const key of SHARED_KEYS) {
      if (turns.isOver()) await turns.next();
      const next = await planOf(key, theirs);
      if (next) all.push(next);
    }
    // Signed in to another one meanwhile: nothing of this is known there.
    if (cloud.account() !== account) return;
    const plans = all.filter(({ key }) => !edited.has(key));
    if (plans.length < all.length) soon.request();
    takeAll(plans);
    for (const next of plans) if (next.agreed !== undefined) ledger.agree(next.key, next, heldHere(next.key));

    const sent = plans.filter(({ sends }) => sends);
    push.agreed(plans.filter(({ sends }) => !sends).map(({ key }) => key));
    // The website waits for a first sign that this app has sent its set-up.
    if (sent.length === 0 && copy.fromApp === true) return push.tell();
    const until = isLast ? Number.POSITIVE_INFINITY : readAt + FRESH_MS;
    const isTaken = await push.send(new Map(sent.map(({ key, there }) => [key, there])), until);
    if (isTaken === null) return sync({ isLast: true });
    if (isTaken) sure.request();
  }
  const pull = () => jobs.add('reading the account', () => sync());
  const soon = settle(() => void pull(), PUSH_MS);
  const sure = settle(() => void pull(), SURE_MS);

  const sendCounts = () =>
    jobs.add('sending the counts', async () => {
      if (isStopped || !hasMet || !isSignedIn()) return;
      const counts = snapshot(store.settings, Date.now());
      const hash = stableHash({ ...counts, at: 0 });
      if (hash !== countsSent && (await service.sendCounts(counts))) countsSent = hash;
    });

  const stopListening = store.onSettingsChange(noteChanges);
  store.onPersist(() => noteChanges(LIVE_KEYS));
  const clock = setInterval(sendCounts, COUNTS_MS).unref();

  return {
    /** The link to the account is open. */
    onOpen() {
      countsSent = '';
      void pull();
      return sendCounts();
    },
    async onSync(change: unknown) {
      if (own(membersOf(change), 'what') === 'overlay') await pull();
    },
    idle: jobs.idle,
    stop() {
      isStopped = true;
      soon.cancel();
      sure.cancel();
      clearInterval(clock);
      stopListening();
    },
  };
}
