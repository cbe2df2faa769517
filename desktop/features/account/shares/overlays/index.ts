import { type Members, membersOf, own, toNumber } from '#shared/settings/rules.ts';
import type { CloudLink } from '../../../../connectors/cloudLink/index.ts';
import { settle } from '../../../../lib/settle.ts';
import { createTurns } from '../../../../lib/turns.ts';
import { overlayImages } from '../../../../media/index.ts';
import type { Store } from '../../../../store/index.ts';
import { createAgreement } from '../agreement.ts';
import { LIVE_KEYS, snapshot } from '../goalsTimers.ts';
import { createJobs } from '../jobs.ts';
import { stableHash } from '../stableHash.ts';
import { type Agreed, decide, haveBothChanged, type Verdict } from './decide.ts';
import { agreedEntries, holdsList, withBoth } from './lists.ts';
import { createOverlayService } from './service.ts';
import { isShared, type OverlayKey, SHARED_KEYS, shape, shapeAll } from './shape.ts';

const PUSH_MS = 2000;
const COUNTS_MS = 60_000;
/** One setting that comes back different again and again would travel for good. */
const BACK_MOST = 3;
const BACK_WITHIN_MS = 60_000;

interface State {
  base: Partial<Record<OverlayKey, Agreed>>;
  /** When it last changed here, until both sides agree again. */
  changed: Partial<Record<OverlayKey, number>>;
}

export interface Taken {
  key: OverlayKey;
  value: unknown;
  /** Both sides never agreed on it before. */
  isFirst: boolean;
}

interface Deps {
  cloud: CloudLink;
  store: Store;
  path: string;
  /** Whether the streamer lets other places change this PC. */
  allowEdits: () => boolean;
  /** Saves the account's values here. Everything that follows them hears of it before it returns. */
  take: (taken: readonly Taken[]) => void;
  /** The account refuses these as too big; none once all fit again. */
  onTooBig: (keys: readonly OverlayKey[]) => void;
}

/** Keeps how the overlays look and behave in step with the streamer's account, setting by setting. */
export function createOverlayShare({ cloud, store, path, allowEdits, take, onTooBig }: Deps) {
  const pictures = store.pictures!;
  const service = createOverlayService({ cloud, pictures });
  const jobs = createJobs('overlayShare');
  const agreement = createAgreement<State>({
    path,
    area: 'overlayShare',
    start: () => ({ base: {}, changed: {} }),
    account: cloud.account,
  });
  const isSignedIn = () => cloud.status().signedIn;

  /** The account's values are being saved here. */
  let isTaking = false;
  let isStopped = false;
  /** The account's copy was read since the start. */
  let hasMet = false;
  let countsSent = '';
  const tooBig = new Set<OverlayKey>();
  let told = '';
  const sentBack = new Map<OverlayKey, number[]>();
  /** Lists that went up a moment ago, and what stood before: whoever sends theirs now may not have heard of them. */
  const justSent = new Map<OverlayKey, { value: unknown; before: Agreed | undefined; until: number }>();

  /** Some settings are megabytes: each is looked through once after a change. */
  const hashes = new Map<OverlayKey, string>();
  const shapeOf = (key: OverlayKey) => shape(key, own(store.settings, key));
  const asFiles = <T>(value: T) => overlayImages.extract(value, pictures.save);
  function hashOf(key: OverlayKey) {
    const hash = hashes.get(key) ?? stableHash(asFiles(shapeOf(key)));
    hashes.set(key, hash);
    return hash;
  }
  const isPending = (key: OverlayKey) => hashOf(key) !== agreement.now().base[key]?.local;

  function noteSent(key: OverlayKey, value: unknown) {
    const now = Date.now();
    const last = justSent.get(key);
    const before = last && now < last.until ? last.before : agreement.now().base[key];
    if (holdsList(key)) justSent.set(key, { value, before, until: now + PUSH_MS });
  }
  /** The account's list, with what was sent from here and overwritten unread. */
  function withSent(key: OverlayKey, theirs: unknown, hash: string | null) {
    const sent = justSent.get(key);
    const isOurs = hash === null || hash === agreement.now().base[key]?.remote;
    if (!sent || isOurs || Date.now() >= sent.until) return theirs;
    const both = withBoth(key, theirs, sent.value, sent.before);
    return stableHash(both) === hash ? theirs : both;
  }

  /** `there`: what the account holds. */
  function agree(key: OverlayKey, agreed: Pick<Agreed, 'local' | 'remote'>, there: unknown) {
    const { base, changed } = agreement.now();
    const { [key]: _, ...rest } = changed;
    // It may have changed once more while it travelled.
    const isSettled = hashOf(key) === agreed.local;
    agreement.change({
      base: { ...base, [key]: { ...agreed, ...agreedEntries(key, there) } },
      ...(isSettled && { changed: rest }),
    });
  }

  async function send(keys: readonly OverlayKey[]) {
    const sent = keys.map(key => ({ key, value: asFiles(shapeOf(key)) }));
    const { status, saved } = await service.send(
      Object.fromEntries(sent.map(({ key, value }) => [key, value])),
    );
    if (status !== 200) {
      if (status === 413 && keys.length === 1) tooBig.add(keys[0]!);
      if (status !== 413 || keys.length === 1) {
        console.warn(
          `[overlayShare] the account didn't take ${keys.join(', ') || 'the settings'} (${status})`,
        );
      }
      return status;
    }
    const kept = shapeAll(saved);
    for (const { key, value } of sent) {
      tooBig.delete(key);
      if (!kept.has(key)) continue;
      const there = asFiles(kept.get(key));
      noteSent(key, value);
      agree(key, { local: stableHash(value), remote: stableHash(there) }, there);
    }
    return status;
  }

  async function push(keys: readonly OverlayKey[], { anyway = false } = {}) {
    if ((keys.length === 0 && !anyway) || !isSignedIn()) return;
    // One setting that is too big holds up none of the others.
    if ((await send(keys)) === 413 && keys.length > 1) for (const key of keys) await send([key]);
    const names = [...tooBig].sort();
    if (names.join() === told) return;
    told = names.join();
    onTooBig(names);
  }
  async function sendChanges() {
    const keys = SHARED_KEYS.filter(isPending);
    // A list goes up whole: it would take away what another place has added to it, unheard of here.
    await (keys.some(holdsList) ? read() : push(keys));
  }
  const soon = settle(() => void jobs.add('sending changes', sendChanges), PUSH_MS);

  function noteChanges(keys: readonly string[]) {
    const touched = keys.filter(isShared);
    const before = new Map(touched.map(key => [key, hashes.get(key)]));
    for (const key of touched) hashes.delete(key);
    if (isTaking || isStopped) return;
    // Engines write their goals and timers many times a minute: only what they are counts here.
    const changed = touched.filter(key => hashOf(key) !== before.get(key) && isPending(key));
    if (changed.length === 0) return;
    const now = Date.now();
    agreement.change({
      changed: { ...agreement.now().changed, ...Object.fromEntries(changed.map(key => [key, now])) },
    });
    if (isSignedIn()) soon.request();
  }

  function mayGoBack(key: OverlayKey) {
    const now = Date.now();
    const recent = (sentBack.get(key) ?? []).filter(at => now - at < BACK_WITHIN_MS);
    sentBack.set(key, [...recent, now]);
    if (recent.length === BACK_MOST) {
      console.warn(`[overlayShare] ${key} keeps coming back different: it rests for a minute`);
    }
    return recent.length < BACK_MOST;
  }

  /** Both sides changed it, and neither may lose what it did. Null where the verdict says it all. */
  function mergeLists(key: OverlayKey, theirs: unknown, verdict: Verdict) {
    if (!holdsList(key)) return null;
    const mine = asFiles(shapeOf(key));
    const [kept, other] = verdict === 'take' ? [theirs, mine] : [mine, theirs];
    const merged = withBoth(key, kept, other, agreement.now().base[key]);
    return stableHash(merged) === stableHash(kept) ? null : merged;
  }

  async function reconcile(copy: Members) {
    hasMet = true;
    const account = cloud.account();
    const turns = createTurns();
    const values = shapeAll(copy.values);
    const toTake: (Taken & { there: unknown; hash: string; here: string; isMerged: boolean })[] = [];
    const toSend: OverlayKey[] = [];
    for (const key of SHARED_KEYS) {
      if (turns.isOver()) await turns.next();
      const theirs = asFiles(values.get(key));
      const there = values.has(key) ? stableHash(theirs) : null;
      const value = withSent(key, theirs, there);
      const here = hashOf(key);
      const { base, changed } = agreement.now();
      const sides = {
        here,
        there,
        // An account that has begun anew lacks what it once had.
        agreed: there === null && copy.fromApp !== true ? undefined : base[key],
        changedHere: changed[key] ?? 0,
        changedThere: toNumber(own(copy.at, key)) || 0,
        allowEdits: allowEdits(),
      };
      const verdict = decide(sides);
      // At the first meeting the save itself keeps what only this PC has.
      const merged = allowEdits() && haveBothChanged(sides) ? mergeLists(key, value, verdict) : null;
      if (verdict === 'agree') {
        if (base[key]?.local !== here || base[key].remote !== here)
          agree(key, { local: here, remote: here }, value);
      } else if (merged || verdict === 'take') {
        if (!(await service.fetchPictures(value))) continue;
        const isMerged = merged !== null || value !== theirs;
        const isFirst = !base[key];
        toTake.push({ key, value: merged ?? value, there: theirs, hash: there!, here, isMerged, isFirst });
      } else if (verdict === 'send') toSend.push(key);
    }

    // Signed in to another one meanwhile: nothing of this is known there.
    if (cloud.account() !== account) return;
    const taken = toTake.filter(({ key, here }) => hashOf(key) === here);
    // Edited meanwhile: both sides are looked at once more.
    if (taken.length < toTake.length) void pull();
    if (taken.length > 0) {
      isTaking = true;
      try {
        take(taken);
      } finally {
        isTaking = false;
      }
      for (const { key, there, hash, isMerged } of taken) {
        const local = hashOf(key);
        // Of what was put together here, the account has yet to hear.
        agree(key, { local: isMerged ? hash : local, remote: hash }, there);
        if (local !== hash && (isMerged || mayGoBack(key))) toSend.push(key);
      }
      console.log(`[overlayShare] taken from the account: ${taken.map(({ key }) => key).join(', ')}`);
    }
    // The website waits for a first sign that this app has sent its set-up.
    await push(toSend, { anyway: copy.fromApp !== true });
  }

  async function read() {
    const copy = isSignedIn() ? await service.read() : null;
    if (copy) await reconcile(copy);
  }
  const pull = () => jobs.add('reading the account', read);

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
      clearInterval(clock);
      stopListening();
      return agreement.stop();
    },
  };
}
