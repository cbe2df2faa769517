import { randomUUID } from 'node:crypto';
import type { Settings } from '#shared/settings/index.ts';
import {
  isList,
  isObject,
  itemsOf,
  type Members,
  membersOf,
  own,
  toNumber,
  toText,
} from '#shared/settings/rules.ts';
import type { CloudLink } from '../../../../connectors/cloudLink/index.ts';
import type { Jobs } from '../../../../lib/inTurn.ts';
import { firstMeeting } from './copiedPoints.ts';

const EVERY_MS = 60_000;
const PATH = '/api/bot/points/sync';
/** Where the account's own bot counts points. */
const PLATFORMS = ['twitch', 'kick', 'youtube'];

interface PointRow {
  login: string;
  points: number;
  /** In seconds. */
  watch: number;
}

/** Points and watch time as this PC's bot keeps them. */
export interface PointBook {
  hasPointChanges(): boolean;
  /** Some of them are of earlier runs, which are sent by themselves. */
  hasEarlierChanges(): boolean;
  /** What changed since, under the id by which it counts once; all of it when nothing was ever sent. Both forget it. */
  takePointChanges(): { batch: string; rows: PointRow[] };
  takePointTotals(): PointRow[];
  applyRemotePoints(rows: unknown): number;
  exchange(): unknown;
  setExchange(exchange: unknown): void;
  persist(): Promise<unknown>;
}

/** On its way until the account has confirmed it, under an id by which it counts once. */
interface Batch {
  batch: string;
  deltas: unknown[];
  first: boolean;
  /** The account's totals of the first exchange; null until they were asked for. */
  theirs: unknown[] | null;
  since: number;
}
export interface Exchange {
  pointsMet: boolean;
  /** Up to where the account's changes are known here. */
  pointsSeq: number;
  pointsOut: Batch | null;
}
interface Saved extends Exchange {
  account: string;
  /** With the accounts that were signed in before. At their return, a first exchange would count all points twice. */
  others: Members;
}

function readBatch(saved: unknown): Batch | null {
  if (!isObject(saved)) return null;
  return {
    batch: toText(saved.batch),
    deltas: itemsOf(saved.deltas),
    first: saved.first === true,
    theirs: isList(saved.theirs) ? saved.theirs : null,
    since: toNumber(saved.since) || 0,
  };
}

const readExchange = (saved: unknown): Exchange => ({
  pointsMet: own(saved, 'pointsMet') === true,
  pointsSeq: toNumber(own(saved, 'pointsSeq')) || 0,
  pointsOut: readBatch(own(saved, 'pointsOut')),
});

interface Deps {
  cloud: CloudLink;
  points: PointBook;
  settings: () => Settings['sendaroBot'];
  /** Another PC of the streamer, or the account's own bot, has counted so many seconds for this viewer. */
  onWatchedElsewhere: (login: string, seconds: number) => void;
  /** Older versions keep it in a file of its own, and one may run again tomorrow. */
  older: { read(): Members; keep(exchange: Exchange & { others: Members }): void };
  jobs: Jobs;
}

/** Viewers' points and watch time: each side takes the other's changes, and none counts twice. */
export function createBotPoints({ cloud, points, settings, onWatchedElsewhere, older, jobs }: Deps) {
  const isSignedIn = () => cloud.status().signedIn;

  function now(): Saved {
    const saved = points.exchange() ?? older.read();
    const owner = toText(own(saved, 'account'));
    const account = cloud.account() || owner;
    const others = membersOf(own(saved, 'others'));
    if (!owner || owner === account) return { account, others, ...readExchange(saved) };
    return {
      account,
      others: { ...others, [owner]: readExchange(saved) },
      ...readExchange(own(others, account)),
    };
  }
  /** In one breath with the balances. Ends once both are on disk. */
  function keep(changed: Partial<Exchange>) {
    const { account, ...exchange } = { ...now(), ...changed };
    points.setExchange({ account, ...exchange });
    older.keep(exchange);
    return points.persist();
  }

  const platform = () => {
    const { platforms } = settings().points;
    return PLATFORMS.find(id => platforms[id]) ?? 'twitch';
  };

  async function next(): Promise<Batch> {
    const { pointsOut, pointsMet, pointsSeq } = now();
    if (pointsOut) return pointsOut;
    if (pointsMet && !points.hasPointChanges()) {
      return { batch: '', deltas: [], first: false, theirs: [], since: pointsSeq };
    }
    const { batch, rows } = pointsMet
      ? points.takePointChanges()
      : { batch: randomUUID(), rows: points.takePointTotals() };
    const fresh: Batch = {
      batch,
      deltas: rows,
      first: !pointsMet,
      theirs: pointsMet ? [] : null,
      since: pointsSeq,
    };
    await keep({ pointsOut: fresh });
    return fresh;
  }

  async function ask(body: object) {
    const answer = await cloud.forward({ method: 'POST', path: PATH, body });
    const deltas = own(answer.body, 'deltas');
    if (answer.status !== 200 || !isList(deltas)) return null;
    return { deltas, seq: toNumber(own(answer.body, 'seq')) };
  }

  async function exchange() {
    if (!isSignedIn()) return;
    const { account } = now();
    let out = await next();
    if (!out.theirs) {
      const totals = await ask({ first: true });
      if (!totals) return;
      out = { ...out, ...firstMeeting(out.deltas, totals.deltas), since: totals.seq || 0 };
      await keep({ pointsOut: out });
    }
    const { batch, deltas, since } = out;
    const answer = await ask({ deltas, ...(batch && { batch }), since, platform: platform() });
    // Signed in to another account meanwhile: these are not its points.
    if (!answer || now().account !== account) return;
    points.applyRemotePoints([...(out.theirs ?? []), ...answer.deltas]);
    for (const row of answer.deltas) {
      const seconds = toNumber(own(row, 'watch'));
      if (seconds > 0) onWatchedElsewhere(toText(own(row, 'login')), seconds);
    }
    await keep({ pointsOut: null, pointsMet: true, pointsSeq: answer.seq || since });
    if (points.hasEarlierChanges()) await exchange();
  }

  const sync = () => jobs.add('exchanging points', exchange);
  const clock = setInterval(() => {
    if (isSignedIn() && (now().pointsOut || points.hasPointChanges())) void sync();
  }, EVERY_MS).unref();

  return { sync, stop: () => clearInterval(clock) };
}
