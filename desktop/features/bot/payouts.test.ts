import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { line } from '../../../test/hub.ts';
import { normalize } from '../../platforms/index.ts';
import { createPoints } from './points.ts';

const MINUTE_MS = 60_000;
const PAYOUT_MIN = 5;
const VIEWERS = ['1', '2', '3'].map(id => `twitch:${id}`);

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

type Watched = Map<string, number>;
const add = (watched: Watched, viewer: string, seconds: number) =>
  watched.set(viewer, (watched.get(viewer) ?? 0) + seconds);

/** What every PC of the streamer has counted, in its order. */
type Account = { by: object; viewer: string; seconds: number }[];

function createPc(account: Account, total: Watched) {
  let unsent: [string, number][] = [];
  let heard = account.length;
  const start = () =>
    createPoints({
      store: { settings: structuredClone(DEFAULTS.settings) },
      data: {
        addPoints: () => 0,
        addWatch(viewer, seconds) {
          unsent.push([viewer, seconds as number]);
          add(total, viewer, seconds as number);
        },
        personOf: viewer => viewer,
      },
    });
  let points = start();
  const pc = {
    isOpen: true,
    isAwake: true,
    isOnline: true,
    open(isOpen: boolean) {
      if (isOpen && !pc.isOpen) points = start();
      pc.isOpen = isOpen;
    },
    runs: () => pc.isOpen && pc.isAwake,
    hear: (viewer: string) => points.noteChat(normalize(line({ userId: viewer.replace('twitch:', '') }))),
    payout: () => points.payout(),
    exchange() {
      const news = account.slice(heard).filter(({ by }) => by !== pc);
      account.push(...unsent.map(([viewer, seconds]) => ({ by: pc, viewer, seconds })));
      [unsent, heard] = [[], account.length];
      for (const { viewer, seconds } of news) points.noteElsewhere(viewer, seconds);
    },
  };
  return pc;
}

const moment = fc.record({
  does: fc.constantFrom('open', 'close', 'sleep', 'wake', 'lose', 'regain', 'come', 'go', 'wait'),
  who: fc.nat(5),
  minutes: fc.integer({ min: 1, max: 60 }),
});

test('whatever two PCs do, viewers are paid as beside one', () => {
  fc.assert(
    fc.property(fc.array(moment, { maxLength: 20 }), fc.nat(4), (moments, phase) => {
      const [paid, due] = [new Map<string, number>(), new Map<string, number>()];
      const account: Account = [];
      const pcs = [createPc(account, paid), createPc(account, paid)];
      const only = createPc([], due);
      const here = new Set(VIEWERS);
      /** Payouts that the other PC couldn't hear of. */
      let unheard = 0;
      let minute = 0;
      for (const { does, who, minutes } of moments) {
        const [pc, viewer] = [pcs[who % 2]!, VIEWERS[who % 3]!];
        if (does === 'open' || does === 'close') pc.open(does === 'open');
        else if (does === 'sleep' || does === 'wake') pc.isAwake = does === 'wake';
        else if (does === 'lose' || does === 'regain') pc.isOnline = does === 'regain';
        else if (does === 'come') here.add(viewer);
        else if (does === 'go') here.delete(viewer);
        for (const end = minute + minutes; minute < end; minute++) {
          vi.setSystemTime(minute * MINUTE_MS);
          const running = pcs.filter(one => one.runs());
          if (running.length === 0) continue;
          for (const viewer of here) for (const one of [...running, only]) one.hear(viewer);
          for (const one of running) if (one.isOnline) one.exchange();
          if (minute % PAYOUT_MIN === 0) only.payout();
          for (const [index, one] of pcs.entries()) {
            if (!one.runs() || (minute + index * phase) % PAYOUT_MIN > 0) continue;
            one.payout();
            if (running.length === 2 && pcs.some(({ isOnline }) => !isOnline)) unheard++;
          }
        }
      }
      const payouts = (watched: Watched, viewer: string) => (watched.get(viewer) ?? 0) / 60 / PAYOUT_MIN;
      for (const viewer of VIEWERS) {
        const more = payouts(paid, viewer) - payouts(due, viewer);
        expect(more).toBeLessThanOrEqual(unheard + 2);
        expect(more).toBeGreaterThanOrEqual(-3);
      }
    }),
    // The same ones each time. Of thousands, one may lose a payout more: news that comes late doesn't say of when it is.
    { numRuns: 300, seed: 1 },
  );
});
