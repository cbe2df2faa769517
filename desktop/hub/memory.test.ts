/*
 * Checks what the hub remembers across restarts: recent chat, stream totals, moderated removals
 * and a damaged save. A restart is played by stopping one hub and starting another on the same
 * temporary folder, so nothing but the files there links the two runs. Messages go in through the
 * hub's chat entry, and results are read from the first frame of a newly opened page or, after a
 * stop, from the saved JSON. Each test gets a folder of its own.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { HelloConfig } from '#shared/contract/hub.ts';
import { event, line, startHub } from '../../test/hub.ts';
import { newUserData } from '../../test/store.ts';

let home: ReturnType<typeof newUserData>;
beforeEach(() => {
  home = newUserData();
});
afterEach(() => home.remove());

/**
 * Reads the disk and not the running hub, so call it once `stop()` has been awaited, as all tests
 * here do.
 */
const saved = (name: string) => JSON.parse(readFileSync(join(home.userData, name), 'utf8'));

it('brings the last real chat back after a restart', async () => {
  const before = await startHub({ home });
  before.hub.onChat(line({ text: 'old', timestamp: Date.now() - 31 * 60_000 }));
  for (let index = 0; index < 120; index++) before.hub.onChat(line({ text: `line ${index}` }));
  before.hub.onChat(line({ text: 'test', simulated: true }));
  before.hub.onChat(event('follow'));
  await before.stop();
  // The 100 newest real lines, 20 to 119. The simulated line is left out, and so is the follow,
  // since no stream is running that it could belong to.
  expect(saved('recent-chat.json')).toHaveLength(100);

  const after = await startHub({ home });
  after.hub.onChat(line({ text: 'new' }));
  const { config } = await after.openPage();
  expect(config.recentChat).toHaveLength(101);
  expect(config.recentChat?.[0]).toMatchObject({ text: 'line 20', _serverMsgId: 1, _restored: true });
  // Restored lines are numbered anew from 1 to 100, so the first new line gets 101.
  expect(config.recentChat?.at(-1)).toMatchObject({ text: 'new', _serverMsgId: 101 });

  after.hub.clearRecentChat();
  after.hub.onChat(line({ text: 'test', _test: true }));
  // Clearing empties the list but doesn't reset the numbering: 102 follows 101.
  expect((await after.openPage()).config.recentChat).toMatchObject([{ _serverMsgId: 102 }]);
  await after.stop();
  expect(saved('recent-chat.json')).toEqual([]);
});

it('goes on counting what is said and given in a stream, whatever pages are sent and however often the app starts', async () => {
  // Each round adds one to all three totals. Names start again at `v0` with each call, so a follow
  // by the same name counts again.
  const give = ({ hub }: Awaited<ReturnType<typeof startHub>>, times: number) => {
    for (let index = 0; index < times; index++) {
      hub.onChat(line({ text: `line ${index}`, timestamp: Date.now() }));
      hub.onChat(event('reward', { user: `v${index}`, rewardTitle: 'Hydrate' }));
      hub.onChat(event('follow', { user: `v${index}` }));
    }
  };
  const counted = async ({ openPage }: Awaited<ReturnType<typeof startHub>>) =>
    (await openPage()).config.streamTotals;
  const all = (count: number) => ({
    supporters: count,
    lines: { twitch: count },
    redeems: { Hydrate: count },
  });
  // Between two streams, one run has nothing to do with the next.
  const idle = await startHub({ home });
  give(idle, 2);
  expect(await counted(idle)).toEqual(all(2));
  await idle.stop();

  const before = await startHub({ home });
  expect(await counted(before)).toEqual({ supporters: 0, lines: {}, redeems: {} });
  const since = Date.now();
  // One millisecond before the stream's start, so it must be missing from the total below.
  before.hub.onChat(event('follow', { user: 'Yesterday', timestamp: since - 1 }));
  give(before, 2);
  // The platform tells of the start after the first of them.
  before.hub.live.setStream('kick', { live: true, viewerCount: 1, startedAt: since });
  give(before, 300);
  // None of these four may count: a simulated follow, a join, a simulated line and one with a
  // `sourceChannelId`. The total stays at 2 + 300 = 302.
  before.hub.onChat(event('follow', { simulated: true }));
  before.hub.onChat(event('join'));
  before.hub.onChat(line({ simulated: true }));
  before.hub.onChat(line({ sourceChannelId: '9' }));
  expect(await counted(before)).toEqual(all(302));
  await before.stop();

  const after = await startHub({ home });
  // The same `startedAt` marks it as the same stream, so counting goes on from 302 to 303.
  after.hub.live.setStream('kick', { live: true, viewerCount: 1, startedAt: since });
  give(after, 1);
  expect(await counted(after)).toEqual(all(303));
  await after.stop();
});

it("brings the running stream's supporters back too, whatever the chat has said since", async () => {
  const before = await startHub({ home });
  const since = Date.now() - 60_000;
  const live = ({ hub }: typeof before) =>
    hub.live.setStream('kick', { live: true, viewerCount: 1, startedAt: since });
  before.hub.onChat(event('follow', { user: 'Yesterday', timestamp: since - 1 }));
  live(before);
  before.hub.onChat(event('follow', { user: 'Fay' }));
  before.hub.onChat(event('join', { user: 'Joe' }));
  before.hub.onChat(event('follow', { user: 'Test', simulated: true }));
  // More lines than the 100 that are saved, so Fay's follow would be lost if events shared that
  // limit.
  for (let index = 0; index < 250; index++) before.hub.onChat(line({ text: `line ${index}` }));
  const supportIn = (config: HelloConfig) => config.recentChat?.filter(({ kind }) => kind === 'event');
  expect(supportIn((await before.openPage()).config)).toHaveLength(3);
  await before.stop();

  const after = await startHub({ home });
  const { config } = await after.openPage();
  // The 100 newest lines plus Fay's follow. Yesterday's came before the stream, and the one by
  // Test is simulated.
  expect(config.recentChat).toHaveLength(101);
  expect(supportIn(config)).toMatchObject([{ user: 'Fay', _restored: true }]);
  await after.stop();
});

it('keeps the chat for late pages through a storm of likes', async () => {
  const { hub, openPage, stop } = await startHub({ home });
  hub.onChat(line({ text: 'hello' }));
  hub.onChat(event('follow'));
  for (let likes = 0; likes < 500; likes++) hub.onChat(event('like', { platform: 'tiktok' }));
  const { config } = await openPage();
  expect(config.recentChat).toMatchObject([
    { text: 'hello' },
    { type: 'follow', timestamp: expect.any(Number) },
  ]);
  hub.onChat(line());
  // Likes aren't kept but do use up numbers: 1 and 2 for the line and the follow, 3 to 502 for the
  // likes, then 503.
  expect((await openPage()).config.recentChat?.at(-1)).toMatchObject({ _serverMsgId: 503 });
  await stop();
});

it('never shows again what a moderator took away', async () => {
  const before = await startHub({ home });
  before.hub.onChat(line({ text: 'slur', messageId: 'm1', userId: '7' }));
  before.hub.onChat(line({ text: 'fine', messageId: 'm2', userId: '7' }));
  // With a `msgId` only that message goes, though `m2` has the same `userId`. Without one, as
  // further down, everything by that user goes.
  before.hub.onChat({ kind: 'moderation', platform: 'twitch', msgId: 'm1', userId: '7' });
  const shown = async ({ openPage }: typeof before) =>
    (await openPage()).config.recentChat?.map(({ text }) => text);
  expect(await shown(before)).toEqual(['fine']);
  await before.stop();

  const after = await startHub({ home });
  expect(await shown(after)).toEqual(['fine']);
  after.hub.onChat({ kind: 'moderation', platform: 'twitch', userId: '7' });
  await after.stop();
  expect(saved('recent-chat.json')).toEqual([]);
  // Nor does the copy of the version before hold it.
  const files = readdirSync(home.userData).filter(name => name.startsWith('recent-chat'));
  expect(files.filter(name => readFileSync(join(home.userData, name), 'utf8').includes('fine'))).toEqual([]);
});

it('starts empty from a damaged file, which it keeps aside', async () => {
  const first = await startHub({ home });
  await first.stop();
  // JSON cut off in the middle, which can't be parsed.
  writeFileSync(join(home.userData, 'recent-chat.json'), '[{"text":');
  const { openPage, stop } = await startHub({ home });
  expect((await openPage()).config.recentChat).toEqual([]);
  await stop();
  // The stop writes a valid empty list under the usual name, while the damaged file stays beside
  // it under a `.corrupt.` name.
  expect(saved('recent-chat.json')).toEqual([]);
  expect(readdirSync(home.userData).join()).toContain('recent-chat.json.corrupt.');
});
