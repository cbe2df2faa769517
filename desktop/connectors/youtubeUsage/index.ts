import { randomBytes } from 'node:crypto';
import { isText, own } from '#shared/settings/rules.ts';
import type { Keeper } from '../../lib/keeper.ts';
import type { SendaroService } from '../sendaroService.ts';
import { emptyDay, isWorthTelling, savedDay, type YoutubeUsageDay } from './day.ts';
import { BACKGROUND, callOf, unitsFor, whatFor } from './prices.ts';
import { quotaResetAt } from './quotaDay.ts';

export type { YoutubeUsageDay } from './day.ts';
export { quotaResetAt } from './quotaDay.ts';

const SEND_MS = 600_000;
const HOUR_MS = 3_600_000;
/** A stream of four hours needs about 250 units for its viewer count. */
const BACKGROUND_BUDGET = 400;

interface Deps {
  keeper: Keeper;
  version: string;
  /** The streamer's own Google project has an allowance of its own. */
  ownProject: () => boolean;
  service: Pick<SendaroService, 'send'>;
  mayReport: boolean;
}

const add = (counts: Record<string, number>, name: string, units: number) => {
  counts[name] = (counts[name] ?? 0) + units;
};

/** YouTube says so in the reason of its refusal. */
export const isUsedUp = (reason: string) => /quotaExceeded|dailyLimitExceeded/.test(reason);

/**
 * Counts what the app spends of YouTube's daily units, which all who sign in with the built-in Google client share:
 * one PC with a fault could use them up for everyone. Checks that run by themselves slow down in time; what the
 * streamer does is never held back.
 */
export function createYoutubeUsage({ keeper, version, ownProject, service, mayReport }: Deps) {
  const file = keeper.file({
    name: 'youtube-usage.json',
    area: 'youtube-usage',
    holds: 'object',
    content: () => ({ id, day, unsent }),
  });
  const saved = file.load();
  const savedId = own(saved, 'id');
  const known = isText(savedId) && /^[\da-f]{16}$/.test(savedId);
  const id = known ? savedId : randomBytes(8).toString('hex');
  let day: YoutubeUsageDay = savedDay(own(saved, 'day')) ?? emptyDay(0);
  /** A finished day that the service hasn't heard of yet. */
  let unsent: YoutubeUsageDay | null = savedDay(own(saved, 'unsent'));
  /** Something that the service hasn't heard of yet. */
  let news = true;

  if (!known) file.changed();
  const timer = mayReport ? setInterval(send, SEND_MS).unref() : undefined;

  function today() {
    const ends = quotaResetAt(Date.now());
    if (ends === day.day) return day;
    if (isWorthTelling(day)) {
      unsent = day;
      news = true;
    }
    day = emptyDay(ends);
    return day;
  }

  function changed() {
    news = true;
    file.changed();
  }

  /** Why the checks that run by themselves slow down today; empty when they don't. */
  function easeOff(): '' | 'budget' | 'shared' {
    if (ownProject()) return '';
    const { background, ease } = today();
    if (background >= BACKGROUND_BUDGET) return 'budget';
    return ease ? 'shared' : '';
  }

  function noteEasing() {
    const why = easeOff();
    if (!why || day.easedAt) return;
    day.easedAt = Date.now();
    changed();
    const reason = {
      budget: `this PC used its ${BACKGROUND_BUDGET} units for them`,
      shared: "Sendaro's shared YouTube allowance is past 75%",
    }[why];
    console.log(`[youtube] slowing down background checks until midnight Pacific: ${reason}`);
  }

  /** Answers whether the service took it. */
  async function report(told: YoutubeUsageDay) {
    const { ease: _, ...spent } = told;
    const body = { id, version, project: ownProject() ? 'own' : 'shared', ...spent };
    const answer = await service.send('POST /api/app/youtube-usage', { body }, { asAccount: true });
    if (answer.ok && told === today() && !told.ease && own(answer.json, 'ease') === true) {
      told.ease = true;
      changed();
      noteEasing();
    }
    return answer.ok;
  }

  async function send() {
    if (!news) return;
    today();
    news = false;
    try {
      const finished = unsent;
      // Midnight may pass while the report is on its way, and another day may wait by now.
      if (finished && (await report(finished)) && unsent === finished) unsent = null;
      const running = today();
      if (isWorthTelling(running) && !(await report(running))) news = true;
    } catch {
      // Out of reach: the next time tells it all.
      news = true;
    }
    news ||= unsent !== null;
    file.changed();
  }

  return {
    /** Before a call goes out, so that one that gets lost on the way counts too. */
    spend(method: string | undefined, path: string, purpose = whatFor(method, path)) {
      const units = unitsFor(method, path);
      const { day: ends, what, calls, hours } = today();
      day.units += units;
      if (BACKGROUND.has(purpose)) day.background += units;
      add(what, purpose, units);
      add(calls, callOf(method, path), units);
      add(hours, String(Math.max(0, Math.floor((Date.now() - ends) / HOUR_MS) + 24)), units);
      changed();
      noteEasing();
    },
    /** YouTube said that the allowance is used up. */
    hit() {
      if (today().hitAt) return;
      day.hitAt = Date.now();
      changed();
    },
    /** Reading the website paused. */
    freeHiccup(why = '') {
      add(today().free, why.slice(0, 60) || 'hiccup', 1);
      changed();
    },
    easeOff,
    /** This PC's random id, and the day so far. */
    view: () => ({ id, ...today() }),
    /** Tells the service what it hasn't heard of; also runs by itself. */
    send,
    stop: () => clearInterval(timer),
  };
}
export type YoutubeUsage = ReturnType<typeof createYoutubeUsage>;
