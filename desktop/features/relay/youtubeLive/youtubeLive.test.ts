/*
 * Runs createYoutubeLive against a make-believe YouTube on a fake clock, and checks the
 * broadcasts, the bell and the API calls that come of it. open builds the world, the bell and the
 * switches in `now`, and starts the ticks; a test then flips switches, lets time pass and looks.
 * Handing an earlier open to the next one keeps its folder and world, which plays a restart of the
 * app. The waits are fitted to the constants of index.ts and ending.ts, so a change of TICK_MS,
 * OVER_MS or PACE can break them.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { t } from '../../../../src/i18n/node.ts';
import { keeperIn } from '../../../../test/keeper.ts';
import { askWorld, createYoutubeWorld, type YoutubeWorld } from '../../../../test/services/youtube.ts';
import { createYoutubeAuth } from '../../../connectors/youtubeAuth/index.ts';
import { createYoutubeLive, type Sending, type YoutubeLive } from './index.ts';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
let live: YoutubeLive;

beforeEach(() => {
  // Far from midnight in California, when YouTube counts anew.
  vi.useFakeTimers({ now: Date.UTC(2026, 2, 4, 15) });
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(async () => {
  // `live` holds the newest instance alone, so a test that opens several stops the earlier ones
  // itself. Stopping twice does no harm: after the first end there is no stream left to end.
  await live.stop();
  vi.useRealTimers();
});

/** A stream on its way to YouTube. `before`: of an earlier run of the app. */
function open(wishes = {}, before?: { folder: string; world: YoutubeWorld }) {
  const folder = before?.folder ?? mkdtempSync(join(tmpdir(), 'youtube-live-'));
  const world = before?.world ?? createYoutubeWorld();
  // Read through a function, as `now` is, so a test changes it in place and the next tick sees it.
  const wish = { auto: true, privacy: 'public', title: '', ...wishes };
  const { ask, now: line } = askWorld(world);
  // Method and path without the query, in the order of the calls. They are compared whole, so
  // "POST /liveBroadcasts" doesn't count a transition.
  const asked: string[] = [];
  const now = { sending: 'on' as Sending, protection: false, onCloud: false, lastEndAt: 0, isVideo: false };
  // Of an earlier run that broke off.
  const bell = new Map([['relay:youtube-not-live', "YouTube isn't live yet"]]);
  const { api } = createYoutubeAuth({
    t,
    addresses: { youtubeApi: 'https://api.example/youtube/v3', googleConsent: '', googleToken: '' },
    usage: { spend: (method, path) => void asked.push(`${method} ${path.split('?')[0]}`), hit() {} },
    ask,
  });
  live = createYoutubeLive({
    keeper: keeperIn(folder),
    api,
    getToken: async () => 'access-0',
    sending: () => now.sending,
    onCloud: () => now.onCloud,
    protection: () => now.protection,
    wishes: () => wish,
    lastEndAt: () => now.lastEndAt,
    isVideo: () => now.isVideo,
    // No page says that a broadcast is live, so what the tests see comes from the API.
    pageOf: async () => null,
    notifications: {
      add({ dedupKey = '', title = '' }) {
        bell.set(dedupKey, title);
        return null;
      },
      resolveByKey(key) {
        bell.delete(key);
        return null;
      },
    },
    viewerWords: { t: (text, values) => t(text, values, 'fr') },
    t,
  });
  world.state.receiving = ['key'];
  live.start();
  const [first] = world.state.broadcasts;
  return {
    folder,
    wish,
    world,
    state: world.state,
    asked,
    now,
    line,
    bell,
    first,
    pass: (ms: number) => vi.advanceTimersByTimeAsync(ms),
    // Bound to "key", the stream key that YouTube receives from the start.
    plan: (more = {}) => world.goLive({ live: false, planned: true, streamId: 'key', ...more }),
    made: () => world.state.broadcasts.at(-1)!,
    /** How many of these calls there were. */
    calls: (call: string) => asked.filter(one => one === call).length,
  };
}

test('a stream that nothing waits for gets a broadcast, which ends with it and no earlier', async () => {
  const { state, now, pass, made, calls, bell, world } = open({ privacy: 'unlisted' });
  world.goLive({ live: false, title: 'Last week' });
  await pass(7 * SECOND);
  // Only the tick at 5 s has run, and it just starts the count. The first check comes at 15 s,
  // when the stream is 10 s old and past the 8 s of AUTO_GRACE_MS.
  expect(calls('GET /liveStreams')).toBe(0);
  await pass(30 * SECOND);
  expect(made()).toMatchObject({ title: 'Last week', privacy: 'unlisted', live: true, streamId: 'key' });
  expect(live.state()).toMatchObject({ auto: { phase: 'live', broadcasts: [{ created: true }] } });
  expect([state.broadcasts.length, bell.size]).toEqual([2, 0]);

  // A bad line is no end, however long it lasts.
  now.sending = 'unknown';
  await pass(10 * MINUTE);
  now.sending = 'off';
  // Short of the 90 s of OVER_MS, and the return to "on" sets the count back to 0. The 2 minutes
  // further down are long enough.
  await pass(MINUTE);
  now.sending = 'on';
  await pass(MINUTE);
  expect(made().live).toBe(true);
  now.sending = 'off';
  await pass(2 * MINUTE);
  expect([made().live, live.state()]).toEqual([false, null]);
});

test('the app that closes ends what nobody else would, unless the cloud goes on sending', async () => {
  const { now, pass, made } = open();
  await pass(MINUTE);
  now.onCloud = true;
  await live.stop();
  expect(made().live).toBe(true);
  now.onCloud = false;
  now.sending = 'off';
  // The first stop cleared the timer but skipped the end, so the stream is still remembered and
  // this second stop is what ends it.
  await live.stop();
  expect(made().live).toBe(false);
});

test('the app may be closed and opened in mid-stream where YouTube ends the broadcast by itself', async () => {
  const first = open();
  const { now, pass, made } = first;
  now.protection = true;
  await pass(MINUTE);
  await live.stop();
  expect(made()).toMatchObject({ live: true, autoStop: true });
  // Closed again before YouTube was asked for anything.
  await open({}, first).pass(6 * SECOND);
  // The 6 seconds held one tick, too early for a check. That the broadcast has Auto-stop is known
  // from the file of the run before.
  await live.stop();
  expect(made().live).toBe(true);
  // The next day begins without internet: that is no news of yesterday's stream.
  const { now: later, line, pass: goOn, bell } = open({}, first);
  later.sending = 'off';
  line.offline = true;
  await goOn(10 * MINUTE);
  // The tries to end it fail, but the bell is told only of a broadcast without Auto-stop.
  expect(bell.size).toBe(0);
});

test('a broadcast that couldn’t be ended is ended later, also after a restart, and no earlier stream ends a new one', async () => {
  const first = open();
  await first.pass(MINUTE);
  first.line.offline = true;
  first.now.sending = 'off';
  await first.pass(3 * MINUTE);
  // The end comes 95 s after the switch and the second try a minute later, so the 3 minutes hold
  // two tries, one short of TOLD_AFTER.
  expect(first.bell.size).toBe(0);
  await first.pass(3 * MINUTE);
  expect([...first.bell.values()]).toEqual(['Your YouTube stream is still live']);
  await live.stop();

  const second = open({}, first);
  const made = second.made();
  // The first tick of a running stream empties the list of what is due, so the broadcast left over
  // from the first run isn't ended under it.
  await second.pass(2 * MINUTE);
  second.now.sending = 'off';
  second.line.offline = true;
  await second.pass(2 * MINUTE);
  expect(made.live).toBe(true);
  await live.stop();

  const third = open({}, first);
  third.now.sending = 'off';
  // Somebody else streams there.
  await third.pass(4 * MINUTE);
  expect(made.live).toBe(true);
  // The look at 95 s found a key in use and put the next one off by the 5 minutes of USED_MS, to
  // 395 s. The 4 minutes before and the 6 after reach 600 s.
  third.state.receiving = [];
  await third.pass(6 * MINUTE);
  expect([made.live, third.state.broadcasts.length]).toEqual([false, first.state.broadcasts.length]);
});

test('a line that is down says nothing of a stream that viewers watch', async () => {
  const { pass, bell, line } = open();
  await pass(MINUTE);
  line.offline = true;
  // Longer than the 5 minutes of PACE.live, so at least one check fails. The last result was live
  // and is therefore kept.
  await pass(10 * MINUTE);
  expect([bell.size, live.state()?.auto]).toEqual([0, expect.objectContaining({ phase: 'live', error: '' })]);
});

test('a broadcast of the streamer’s own is taken live when YouTube is ready, and left alone afterwards', async () => {
  const { state, now, pass, plan, made, calls } = open();
  plan({ autoStart: false });
  state.notReady = 1;
  await pass(20 * SECOND);
  expect(calls('POST /liveBroadcasts/transition')).toBe(0);
  await pass(MINUTE);
  // Two calls: the one that came too early, as notReady asks for, and the one that worked.
  expect([made().live, calls('POST /liveBroadcasts/transition')]).toEqual([true, 2]);
  now.sending = 'off';
  await pass(5 * MINUTE);
  // Only what is in the list of made broadcasts gets ended, and this one is the streamer's.
  expect(made().live).toBe(true);
});

test('YouTube’s Auto-start is never hurried; once it has slept too long, the streamer is told', async () => {
  const { state, pass, plan, bell, calls, made } = open();
  plan();
  state.sleeps = true;
  await pass(20 * MINUTE);
  expect(calls('POST /liveBroadcasts/transition')).toBe(0);
  expect(live.state()).toMatchObject({
    waiting: [{ autoStart: true }],
    auto: { phase: 'error', error: expect.stringMatching(/^YouTube still isn't ready to go live\./) },
  });
  expect(bell.get('relay:youtube-not-live')).toBe("YouTube isn't live yet");
  made().autoStart = false;
  await live.goLive(made().id);
  // No check is needed for this: goLive itself takes the broadcast out of `waiting`, clears the
  // error and lets the notices follow.
  expect([made().live, bell.size]).toEqual([true, 0]);
});

test('who may watch is never more open than asked, and what YouTube keeps private is told', async () => {
  const shown = open({ privacy: 'private' });
  const own = shown.plan({ privacy: 'public' });
  await shown.pass(MINUTE);
  expect(own.privacy).toBe('private');
  await live.stop();

  const late = open();
  const seen = late.plan();
  await late.pass(5 * MINUTE);
  expect([seen.live, seen.privacy]).toEqual([true, 'public']);
  late.wish.privacy = 'private';
  // Another privacy makes a check due at once; otherwise a live stream would wait up to 5 minutes
  // for the next one.
  await live.settingsSaved();
  expect(seen.privacy).toBe('private');
  await live.stop();

  const held = open();
  const hidden = held.plan({ privacy: 'private' });
  held.state.holdsApps = true;
  await held.pass(MINUTE);
  expect(hidden.privacy).toBe('private');
  held.state.broadcasts.length = 0;
  // With no broadcast left and another key coming in, the app has to make one itself, and only for
  // such a one is there a notice that YouTube holds it private.
  held.state.receiving = ['other'];
  // Longer than the slowest pace, the 5 minutes of PACE.live, so a check sees the new key.
  await held.pass(6 * MINUTE);
  expect(live.state()!.auto!.notice).toMatch(/^YouTube made "Stream en direct" private, not public\./);
});

test('a used-up day asks nothing more, and says what to press instead', async () => {
  const { state, pass, asked, bell } = open();
  state.usedUp = true;
  await pass(MINUTE);
  const before = asked.length;
  await pass(30 * MINUTE);
  // The clock stands at 7 in the morning in California, so the units come back long after these 30
  // minutes.
  expect(asked).toHaveLength(before);
  expect(live.state()!.auto!.error).toContain('press Go live in YouTube Studio');
  expect(bell.size).toBe(1);
});

test('switched off, it only tells what waits; Auto-stop without protection is a warning', async () => {
  const { pass, plan, now, made, calls, bell } = open({ auto: false });
  plan({ autoStart: false, title: 'Friday' });
  await pass(MINUTE);
  expect([made().live, live.state()?.waiting[0]?.title]).toEqual([false, 'Friday']);
  Object.assign(made(), { live: true, planned: false, autoStop: true });
  // It went live without the app. With a broadcast waiting and auto off, checks are 3 minutes
  // apart, so 6 minutes are enough to notice.
  await pass(6 * MINUTE);
  expect([...bell.values()]).toEqual(['YouTube Auto-stop is on']);
  now.protection = true;
  // Two ticks: the tick itself clears the Auto-stop of the last result once protection is on, so
  // the warning goes without waiting for a check.
  await pass(10 * SECOND);
  expect([bell.size, calls('POST /liveBroadcasts')]).toEqual([0, 0]);
});

test('what the app makes is called as the settings say, else as this stream was called, else as the last one', async () => {
  const { wish, now, pass, made, world } = open();
  world.goLive({ live: false, title: 'Last week' });
  const { nextTitle } = live;
  async function evening() {
    now.sending = 'on';
    await pass(MINUTE);
    expect(live.broadcast()).toBe(made().id);
    now.sending = 'off';
    // Taken before the 3 minutes pass, so a title given between two evenings is newer than this
    // and counts, while one given before the evening is out of date.
    now.lastEndAt = Date.now();
    await pass(3 * MINUTE);
    return made().title;
  }
  nextTitle.share('Tonight');
  expect(await evening()).toBe('Tonight');
  nextTitle.set('Chess > all');
  nextTitle.share('For everybody');
  wish.title = ' My <3 show ';
  expect(await evening()).toBe('My ❤ show');
  wish.title = '';
  nextTitle.set('Chess > all');
  expect(await evening()).toBe('Chess › all');
  // What was given for an earlier stream is forgotten, and the last one is called like it anyway.
  made().title = 'Renamed later';
  expect(await evening()).toBe('Renamed later');

  // A video says that it is one, and nothing that follows does.
  now.isVideo = true;
  nextTitle.set('[Pre-recorded] Best of');
  expect(await evening()).toBe('[Pre-recorded] Best of');
  now.isVideo = false;
  expect(await evening()).toBe('Best of');
  // Above, the mark was taken off the title of the last broadcast. Here it is taken off a title
  // just given, because the stream is no video.
  nextTitle.set('[Pre-recorded] Chess');
  expect(await evening()).toBe('Chess');
});

test('an event of another day waits for its day, and the one that is due goes live', async () => {
  const HOUR = 60 * MINUTE;
  const saturday = { autoStart: false, privacy: 'public', title: 'Saturday' };
  const alone = open({ privacy: 'unlisted' });
  const event = alone.plan({ ...saturday, plannedFor: Date.now() + 72 * HOUR });
  await alone.pass(2 * MINUTE);
  expect(event).toMatchObject({ planned: true, live: false, privacy: 'public' });
  // No title was given and no earlier broadcast lends one, so it gets the standard title in the
  // viewers' language, French here.
  expect(alone.made()).toMatchObject({ title: 'Stream en direct', live: true, privacy: 'unlisted' });
  await live.stop();

  const both = open();
  const later = both.plan({ ...saturday, plannedFor: Date.now() + 2 * HOUR });
  const due = both.plan({ autoStart: false, title: 'Tonight', plannedFor: Date.now() + 5 * MINUTE });
  await both.pass(2 * MINUTE);
  // Still two broadcasts: the one that is due took the stream, so none had to be made.
  expect([later.live, due.live, both.state.broadcasts.length]).toEqual([false, true, 2]);
});

test('what fails on YouTube’s side is tried again, and a plain no stands until there is another title', async () => {
  const { line, pass, made, calls, wish } = open();
  let status = 503;
  // Hits the making of a broadcast alone, as the path of a transition ends otherwise; 0 lets a
  // call through. `status` is read at each call, so the test can change it on the way.
  line.failing = (path, method) => (method === 'POST' && path.endsWith('/liveBroadcasts') ? status : 0);
  await pass(20 * SECOND);
  expect(live.state()!.auto!.error).toContain("YouTube didn't make the broadcast");
  status = 400;
  await pass(30 * MINUTE);
  const tries = calls('POST /liveBroadcasts');
  await pass(30 * MINUTE);
  expect(calls('POST /liveBroadcasts')).toBe(tries);
  status = 0;
  wish.title = 'Another';
  // A new title makes a check due at once only because the last report holds an error.
  await live.settingsSaved();
  await pass(4 * MINUTE);
  expect(made()).toMatchObject({ title: 'Another', live: true });
});
