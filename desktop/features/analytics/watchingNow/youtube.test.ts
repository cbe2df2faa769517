/*
 * Runs the YouTube viewer watch on fake timers, with a page and an API whose answers the tests
 * change as time passes. The watch() helper starts it and hands back the mutable answers together
 * with records of who was asked and what the hub was told. Tests alter those answers, let minutes
 * pass or call poll(), and then compare the records. The counts of API questions matter as much as
 * the numbers shown, because sparing the API is part of what is checked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { BroadcastLive } from '../../../connectors/youtubeAuth/liveChat.ts';
import { createYoutubeViewers } from './youtube.ts';

const MINUTE = 60_000;
beforeEach(() => {
  vi.useFakeTimers();
});
/**
 * Does nothing until watch() puts the real one here, so that afterEach can call it in any case.
 */
let stop = () => {};
afterEach(() => stop());

function watch() {
  // The callbacks below read these fields anew at every call, so a change takes effect with the
  // next question.
  const now = {
    state: 'connected',
    broadcastId: 'video',
    sending: false,
    easing: '' as const as '' | 'budget',
    page: null as { live: boolean; viewers: number; title: string } | null,
    api: { live: true, viewerCount: 5, startedAt: 0, title: '' } as BroadcastLive | null,
  };
  const asked: string[] = [];
  // Streams and forgotten platforms share one list, which lets a test check their order and that
  // nothing else was said.
  const told: object[] = [];
  const looks = vi.fn();
  const viewers = createYoutubeViewers({
    chat: { currentChat: () => ({ broadcastId: now.broadcastId }) as never },
    chats: [{ lookNow: looks, setSending() {} }],
    hub: {
      isSendingTo: () => now.sending,
      connections: { status: () => ({ state: now.state }) },
      live: {
        setStream: (_: string, stream: object) => told.push(stream),
        forget: (platform: string) => told.push({ forgotten: platform }),
        feedViewerGoal() {},
      },
    } as never,
    auth: {
      async getBroadcastLive() {
        asked.push('api');
        return now.api;
      },
    },
    free: {
      async viewers() {
        asked.push('page');
        return now.page;
      },
    },
    usage: { easeOff: () => now.easing },
    getAccessToken: async () => 'token',
  });
  viewers.start();
  stop = viewers.stop;
  return {
    now,
    asked,
    told,
    looks,
    poll: viewers.poll,
    // The async form also lets promises settle between timers, so that a poll's answers are in
    // before the next one is due.
    pass: (ms: number) => vi.advanceTimersByTimeAsync(ms),
  };
}

test('the API tells when a stream began, and the page counts its viewers from then on', async () => {
  const { now, asked, told, pass } = watch();
  // The chat of a broadcast that isn't on air yet.
  now.api = { live: false, viewerCount: 0, startedAt: 0, title: '' };
  now.page = { live: false, viewers: 0, title: '' };
  await pass(2 * MINUTE);
  expect(told.at(-1)).toMatchObject({ live: false });
  now.page = { live: true, viewers: 7, title: '' };
  now.api = { live: true, viewerCount: 7, startedAt: 1000, title: 'Hi' };
  await pass(60 * MINUTE);
  expect(told.at(-1)).toEqual({ live: true, viewerCount: 7, startedAt: 1000 });
  // One question belongs to the time before the stream and one to its beginning. The rest of the
  // hour is counted from the page alone.
  expect(asked.filter(who => who === 'api')).toHaveLength(2);

  // The page and the API still say live here, so the end comes from the chat's state.
  now.state = 'ended';
  await pass(MINUTE);
  expect(told.at(-1)).toMatchObject({ live: false, viewerCount: 0 });
});

test('a passing failure or a chat on its way back ends no stream, and the API is spared', async () => {
  const { now, asked, told, poll, pass } = watch();
  await pass(MINUTE);
  expect(told).toHaveLength(1);
  now.state = 'connecting';
  await poll();
  expect(told).toHaveLength(1);
  now.state = 'reconnecting';
  now.api = null;
  now.easing = 'budget';
  await pass(30 * MINUTE);
  expect(told).toHaveLength(1);
  // One question in the first minute, then six in thirty minutes: while the budget is short, the
  // API is asked every five minutes.
  expect(asked.filter(who => who === 'api')).toHaveLength(1 + 6);

  // A chat that can't be read has a stream all the same, and one that was switched off has none that could end.
  now.state = 'error';
  await poll();
  now.state = 'idle';
  await poll();
  // A single entry after the first covers both polls: the one in the error state said nothing, and
  // the idle one only forgot the platform.
  expect(told.slice(1)).toEqual([{ forgotten: 'youtube' }]);
});

test('a stream counts as live although the API answers nothing all day', async () => {
  const { now, told, pass } = watch();
  now.api = null;
  now.page = { live: true, viewers: 7, title: 'Hi' };
  await pass(MINUTE);
  // The strict comparison also fails on a key that is undefined, so the start has to be left out
  // entirely until the API gives one.
  expect(told).toStrictEqual([{ live: true, viewerCount: 7, title: 'Hi' }]);
  now.api = { live: true, viewerCount: 8, startedAt: 1000, title: 'Hi' };
  await pass(MINUTE);
  expect(told.at(-1)).toEqual({ live: true, viewerCount: 8, startedAt: 1000, title: 'Hi' });
});

test('a stream is live from when its page says so, ahead of the API', async () => {
  const { now, asked, told, pass } = watch();
  now.api = { live: false, viewerCount: 0, startedAt: 0, title: '' };
  now.page = { live: true, viewers: 7, title: 'Hi' };
  await pass(2 * MINUTE);
  // The API denies the stream in both minutes, yet the page's word is what gets told.
  expect(told).toStrictEqual(Array(2).fill({ live: true, viewerCount: 7, title: 'Hi' }));
  now.api = { live: true, viewerCount: 8, startedAt: 1000, title: 'Hi' };
  await pass(10 * MINUTE);
  expect(told.at(-1)).toMatchObject({ live: true, startedAt: 1000 });
  // Two questions while the API lagged behind and a third that brought the start. After that it
  // isn't asked again in the remaining minutes.
  expect(asked.filter(who => who === 'api')).toHaveLength(3);
});

test('only a stream that begins is news for the chats', async () => {
  const { now, looks, pass } = watch();
  await pass(5 * MINUTE);
  now.sending = true;
  await pass(60 * MINUTE);
  // The count covers all 65 minutes, so neither the repeated live answers nor the change in
  // isSendingTo may add a second call.
  expect(looks).toHaveBeenCalledTimes(1);
});
