/*
 * Drives points, greetings, the credit line and the ad notice on a fake clock, with stubs in place
 * of the chat, the store's data and the templates. The stubs push what would be posted or paid
 * into an array, and the tests compare that array with what viewers should get. Helpers that let
 * time pass empty the array as they return it, so an expectation sees just what is new since the
 * one before. Settings are a fresh copy per test, and changing them halfway stands for the
 * streamer saving.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Call } from '#shared/chatCommands/calls.ts';
import { fill } from '#shared/fill.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import type { ChatLine } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { line } from '../../../test/hub.ts';
import { viewerWords } from '../../../test/viewerWords.ts';
import { normalize } from '../../platforms/index.ts';
import { describeAdSchedule } from './commands/builtIns/adSchedule.ts';
import { createCreditLine } from './creditLine.ts';
import { createGreeting } from './greeting.ts';
import { createPoints } from './points.ts';

const MINUTE_MS = 60_000;
const settings = () => structuredClone(DEFAULTS.settings);
/** A line that calls no command. */
const PLAIN = { calls: () => [] };

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

it('pays whoever chatted lately, and counts their time also while points are off', () => {
  const store = { settings: settings() };
  const paid: string[] = [];
  const points = createPoints({
    store,
    data: {
      addPoints: (viewer, amount) => paid.push(`${viewer} +${amount}`),
      addWatch: (viewer, seconds) => void paid.push(`${viewer} ${seconds}s`),
      // Two accounts of one person: what Kick's number 7 writes is booked on the entry of
      // `twitch:5`.
      personOf: viewer => (viewer === 'kick:7' ? 'twitch:5' : viewer),
    },
  });
  const after = (minutes: number) => {
    vi.advanceTimersByTime(minutes * MINUTE_MS);
    return paid.splice(0);
  };
  const write = (fields: Partial<ChatLine>) => points.noteChat(normalize(line(fields)));
  const ann = { userName: 'ann', userId: '5' };
  points.apply();
  write(ann);
  // Kick isn't among the platforms that earn points yet, so Kim is never noted and missing from
  // the payout below.
  write({ platform: 'kick', user: 'Kim' });
  write({ kind: 'event' as 'chat', userName: 'eve' });
  write({ userName: 'nightbot', automatedEcho: true });
  // With an unchanged interval, the second `apply` must leave the ticker alone. The payout then
  // still comes at minute 5; a restarted ticker would pay at minute 9.
  after(4);
  // The streamer saves something else.
  points.apply();
  expect(after(1)).toEqual(['twitch:5 300s']);
  store.settings.sendaroBot.points.enabled = true;
  write({ user: 'Vic', role: 'vip' });
  store.settings.sendaroBot.points.platforms.kick = true;
  // One person, who is paid once.
  write({ platform: 'kick', userId: '7' });
  // Both get 300 seconds, a full interval. Ann's amount is 10, and the VIP's is 10 x 2 = 20, as
  // VIPs share the multiplier of subs.
  expect(after(5)).toEqual(['twitch:5 300s', 'twitch:5 +10', 'twitch:@vic 300s', 'twitch:@vic +20']);
  // They last wrote at minute 5. The payouts at minutes 15 and 20 still find them active, the
  // latter after exactly 15 quiet minutes: 2 payouts x 2 people x 2 entries = 8. At minute 25 they
  // have been quiet for 20 and are dropped.
  expect(after(10)).toHaveLength(8);
  expect(after(5)).toEqual([]);
  write(ann);
  // Puts the clock back a day without touching the ticker. Ann's last line then lies in the
  // future, and a negative quiet time counts as inactive.
  vi.setSystemTime(Date.now() - 24 * 60 * MINUTE_MS);
  expect(after(5)).toEqual([]);
  points.stop();
});

it('greets nobody whose name advertises, nor whom the thanks for a raid have greeted', async () => {
  const store = { settings: settings() };
  store.settings.sendaroBot.greetings.enabled = true;
  const greeted: unknown[] = [];
  // Keeps the `isPast` of the latest post, to be asked again once the settings have changed.
  let isPast = () => false;
  const greet = createGreeting({
    store,
    render: async (_, { user }) => String(user),
    postChat: async (_, text, meta) => {
      isPast = meta.isPast!;
      return { ok: greeted.push(text) > 0 };
    },
    hasGreeted: platform => platform === 'twitch',
    viewerWords,
  });
  // A dot alone is no advertisement: `Mr.Smith` is greeted, while the names that hold a web
  // address are not.
  for (const user of ['Ann', 'Mr.Smith', 'Cheap viewers on best.xyz', 'www.best.example']) {
    await greet(line({ platform: 'youtube', user, firstTimeChatter: true }), PLAIN);
  }
  // This line is from Twitch, the one platform for which `hasGreeted` says yes here.
  await greet(line({ user: 'Raider', firstTimeChatter: true }), PLAIN);
  expect(greeted).toEqual(['Ann', 'Mr.Smith']);
  // Off means off, also for the one that waits for its turn.
  expect(isPast()).toBe(false);
  store.settings.sendaroBot.greetings.enabled = false;
  expect(isPast()).toBe(true);
});

it('greets whoever begins with a command once that had its turn', async () => {
  const store = { settings: settings() };
  store.settings.sendaroBot.greetings.enabled = true;
  const said: string[] = [];
  const greet = createGreeting({
    store,
    render: async () => 'Welcome!',
    postChat: async (_, text) => ({ ok: said.push(text) > 0 }),
    hasGreeted: () => false,
    viewerWords,
  });
  const asks = { calls: () => [{ command: { id: 'uptime' }, argument: '' }] as unknown as Call[] };
  // Not awaited yet: the greeting waits on the fake clock, which moves only below, so awaiting it
  // here would never end.
  const greeted = greet(line({ platform: 'youtube', firstTimeChatter: true }), asks);
  await vi.advanceTimersByTimeAsync(500);
  // Stands for the command's answer, half a second later. Had the greeting gone out at once, it
  // would come first in the list.
  said.push('Live for 2h');
  await vi.advanceTimersByTimeAsync(5000);
  await greeted;
  expect(said).toEqual(['Live for 2h', 'Welcome!']);
});

it('greets the first of a crowd alone, until fewer come', async () => {
  const store = { settings: settings() };
  store.settings.sendaroBot.greetings.enabled = true;
  const greeted: unknown[] = [];
  const greet = createGreeting({
    store,
    render: async (_, { user }) => String(user),
    postChat: async (_, text) => ({ ok: greeted.push(text) > 0 }),
    hasGreeted: () => false,
    viewerWords,
  });
  // Lets `count` newcomers arrive one by one, `seconds` apart, and returns how many of them were
  // greeted.
  const come = async (platform: PlatformId, count: number, seconds: number) => {
    for (let index = 0; index < count; index++) {
      vi.advanceTimersByTime(seconds * 1000);
      await greet(line({ platform, user: `Viewer${index}`, firstTimeChatter: true }), PLAIN);
    }
    return greeted.splice(0).length;
  };
  // Of 200 who come to Kick a second apart, five are greeted and the next three not at all.
  // YouTube's three all are, since each platform has a crowd of its own.
  expect([await come('kick', 200, 1), await come('kick', 3, 1), await come('youtube', 3, 1)]).toEqual([
    5, 0, 3,
  ]);
  // After a quiet minute, newcomers 15 seconds apart are no crowd any more, and all six are
  // greeted.
  vi.advanceTimersByTime(MINUTE_MS);
  expect(await come('kick', 6, 15)).toBe(6);
});

it('names the app once a stream, ten minutes into it, where the streamer agreed', async () => {
  const store = { settings: settings() };
  const posted: string[] = [];
  const credit = createCreditLine({
    store,
    async postChat(platform, text, meta) {
      posted.push(`${platform} ${meta?.kind}: ${text}`);
      return { ok: false };
    },
    viewerWords,
  });
  const after = async (minutes: number) => {
    await vi.advanceTimersByTimeAsync(minutes * MINUTE_MS);
    return posted.splice(0);
  };
  credit.onSessionStart();
  expect(await after(20)).toEqual([]);
  store.settings.sendaroBot.creditLine.enabled = true;
  store.settings.sendaroBot.platforms.youtube = false;
  credit.onSessionStart();
  await after(5);
  // The stream ends five minutes in, which must cancel the line that was due; the next start
  // counts its ten minutes from zero.
  credit.onSessionEnd();
  expect(await after(20)).toEqual([]);
  credit.onSessionStart();
  // 9.9 and then 0.2 minutes lie on either side of the ten-minute mark. YouTube is switched off
  // above and gets no line.
  expect(await after(9.9)).toEqual([]);
  expect(await after(0.2)).toEqual(['kick credit: Made with sendaro.app']);
  expect(await credit.post()).toEqual([]);
});

it('says when the next ad comes', () => {
  const now = 1_800_000_000_000;
  const say = (next: number | string | null, last: number | string, duration: number, live?: boolean) => {
    const schedule = { next_ad_at: next ?? '', last_ad_at: last, duration };
    const said = describeAdSchedule(schedule, now, fill, live);
    // The answer is either a whole sentence or an object with the time left in `value`; the "in"
    // is added here to tell them apart.
    return typeof said === 'string' ? said : `in ${said.value}`;
  };
  const at = (seconds: number) => now / 1000 + seconds;
  const runs = (left: string) => `An ad break is running now (about ${left} left). Subs never see ads.`;
  const none = 'No ad scheduled right now.';
  expect(say(at(100), 0, 90, false)).toBe('Stream is offline.');
  expect(say(0, 0, 90, true)).toBe(none);
  // Began 20 seconds ago and lasts 90, so 70 are left.
  expect(say(at(900), at(-20), 90)).toBe(runs('1m 10s'));
  // Without a last ad or a duration, the break counts from the planned time and as three minutes
  // long: 180 - 10 = 170 seconds. 200 seconds after the planned time, as in the next case, it is
  // over.
  expect(say(at(-10), '0', 0)).toBe(runs('2m 50s'));
  expect(say(at(-200), '', 0)).toBe(none);
  // A date as text works too. It is 10 ms short of 1h 30m, and the time left is rounded up.
  expect(say(new Date(now + 5_399_990).toISOString(), '', 0)).toBe('in 1h 30m');
  // The first time is in milliseconds and the others in seconds; both are understood. 59.2 seconds
  // round up to 60.
  expect([say(now + 59_200, '', 0), say(at(3600), '', 0), say(at(86_400), '', 0)]).toEqual([
    'in 60s',
    'in 1h',
    'in 1d',
  ]);
});
