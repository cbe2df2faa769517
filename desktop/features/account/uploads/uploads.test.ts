import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AfterStreamReport } from '#shared/contract/relayReport.ts';
import type { StreamSession } from '#shared/contract/streamAnalytics.ts';
import { t } from '../../../../src/i18n/node.ts';
import { type Sendaro, startSendaro } from '../../../../test/services/sendaro.ts';
import { createCloudLink } from '../../../connectors/cloudLink/index.ts';
import { createSeen } from '../../../lib/seen.ts';
import { createBackups } from './backups.ts';
import { createUploads } from './runs.ts';
import { fitChat, viewersIn } from './summary.ts';

const HOUR = 3_600_000;
const now = Date.now();

let sendaro: Sendaro;
let uploads: ReturnType<typeof createUploads>;
let backups: ReturnType<typeof createBackups>;
let sessions: StreamSession[];
let reports: AfterStreamReport[];

/** So many hours ago. */
const stream = (hours: number, more: Partial<StreamSession> = {}) =>
  ({
    id: hours,
    startedAt: now - hours * HOUR,
    endedAt: now - hours * HOUR + 1000,
    title: `${hours}`,
    chats: 3,
    events: 0,
    topWords: [],
    topEmotes: [],
    moments: [{ at: 5, count: 9, intensity: 4 }],
    ...more,
  }) as unknown as StreamSession;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  sendaro = await startSendaro();
  const signIn = sendaro.signIns.newSignIn();
  const cloud = createCloudLink({
    saved: () => signIn,
    save: () => {},
    address: sendaro.address,
    version: '1.2.3',
    t,
  });
  // Text and bytes are mixed, and the JSON is split between them, as a backup may come in pieces
  // of either kind.
  async function* write() {
    yield '{"settings":{"fontSize":30},';
    yield new TextEncoder().encode('"connections":{}}');
  }
  backups = createBackups({ cloud, version: '1.2.3', write, t });
  [sessions, reports] = [[], []];
  uploads = createUploads({
    cloud,
    backups,
    refused: createSeen(100),
    records: {
      // The getters read the variables anew, so a test can replace the lists after `createUploads`
      // has run.
      sessions: () => sessions,
      chatOf: async ({ id }) => [{ at: 1, platform: 'twitch', user: 'Ann', text: `in ${id}` }],
      topChatters: async () => [{ platform: 'twitch', user: 'Ann', chats: 3 }],
      viewerCounts: async from => [{ at: from, platform: 'twitch', count: 7, sessionId: 0 }],
      reports: () => reports,
      videos: () => [],
      pictureOf: async () => null,
    },
  });
});
afterEach(async () => {
  uploads.stop();
  await sendaro.stop();
});

test('sends every past stream once, however many there are and whatever is refused', async () => {
  // Of these 34, the live one, the one without chat or events and the one of 400 days ago must
  // stay here, which leaves 31.
  sessions = [
    ...Array.from({ length: 30 }, (_, index) => stream(index + 1)),
    stream(100, { isLive: true }),
    stream(101, { chats: 0 }),
    stream(24 * 100),
    stream(24 * 400),
  ];
  // Only the stream with id 7 matches, since the key of 17 ends in `-17`.
  sendaro.kept.refuses = key => key.endsWith('-7');
  await uploads.sync();
  const titles = [...sendaro.kept.streams.values()].map(({ data }) => (data as { title: string }).title);
  // Oldest first: the one of 2400 hours ago, then 30 down to 1 without 7.
  const expected = [24 * 100, ...Array.from({ length: 30 }, (_, index) => 30 - index)].filter(id => id !== 7);
  expect(titles).toEqual(expected.map(String));
  // The first round takes 25, from 2400 and 30 down to 7, and the second takes the other 6. The
  // refused one is among the 31 requests just once.
  expect(sendaro.requests.filter(({ path }) => path === '/api/pc/stream')).toHaveLength(31);
  expect(sendaro.kept.streams.get(`${sessions[0]!.startedAt}-1`)).toMatchObject({
    kind: 'session',
    chat: [{ at: 1, platform: 'twitch', user: 'Ann', text: 'in 1' }],
    data: { moments: [{ at: 5, count: 9 }], follows: 0, topChatters: [{ user: 'Ann', chats: 3 }] },
  });
  // Older than the account keeps chat.
  expect(sendaro.kept.streams.get(`${sessions[32]!.startedAt}-2400`)).not.toHaveProperty('chat');

  // A service that takes nothing is left alone until the next time.
  sendaro.kept.refuses = () => true;
  // Sixty new ones, so that more than one round would be needed if the service took them.
  sessions = Array.from({ length: 60 }, (_, index) => stream(200 + index));
  await uploads.sync();
  // All 25 of the first round are refused, so no second round follows.
  expect(sendaro.requests.filter(({ path }) => path === '/api/pc/stream')).toHaveLength(31 + 25);

  // What it refused for good doesn't keep newer streams from it.
  sendaro.kept.refuses = () => false;
  // Cleared so that the size below counts this sync alone.
  sendaro.kept.streams.clear();
  await uploads.sync();
  // The 25 oldest are remembered as refused, and the other 35 arrive in rounds of 25 and 10.
  expect(sendaro.kept.streams.size).toBe(60 - 25);
});

test('the reports of simulcasts go along, each once', async () => {
  const report = (hours: number) => ({ startedAt: now - hours * HOUR, endedAt: now, sender: 'OBS' });
  // The third is too old to be sent.
  reports = [report(1), report(2), report(24 * 400)] as AfterStreamReport[];
  await uploads.sync();
  await uploads.sync();
  const sent = sendaro.requests.filter(({ path }) => path === '/api/pc/stream').map(({ body }) => body);
  // The lengths must match too, so a report that the second sync sent again would fail this. The
  // older one goes first.
  expect(sent).toMatchObject([2, 1].map(hours => ({ kind: 'report', data: report(hours) })));
});

test('keeps the settings in the account once a day, and gives them back', async () => {
  sessions = [stream(1)];
  // With the stream refused, the backup must still get through.
  sendaro.kept.refuses = () => true;
  await uploads.sync();
  await uploads.sync();
  // Just one after two syncs, because the second finds a backup that is less than a day old.
  expect(sendaro.kept.backups).toMatchObject([{ backup: { settings: { fontSize: 30 } } }]);
  // Saving by hand skips the daily check, and the account recognises the settings it has.
  expect(await backups.save()).toEqual({ id: 'backup-1', same: true });
  expect(await backups.list()).toMatchObject([{ id: 'backup-1', pcName: 'DESK' }]);
  const answer = await new Response(await backups.open('backup-1')).json();
  expect(answer).toMatchObject({ backup: { settings: { fontSize: 30 }, connections: {} } });
  await expect(backups.open('gone')).rejects.toThrow('That backup is gone.');
});

test('the newest chat goes along as far as there is room', () => {
  const lines = Array.from({ length: 100 }, (_, at) => ({
    at,
    platform: 'kick',
    user: 'Ann',
    text: 'ä'.repeat(50),
  }));
  // A line takes about 151 bytes, as `ä` is two, and all of them 15,090. Dropping 10, 9, 9 and 8
  // lines leaves 64 with 9,664 bytes.
  const fitting = fitChat(lines, 10_000);
  expect(fitting.at(-1)?.at).toBe(99);
  expect(Buffer.byteLength(JSON.stringify(fitting))).toBeLessThan(10_001);
  expect(fitting.length).toBeGreaterThan(50);
  const rows = [3, 8].map(count => ({ at: count, platform: 'kick', count }));
  // The row at 99 lies outside and its 500 doesn't count. The average of 3 and 8 is 5.5, rounded
  // to 6.
  expect(viewersIn([...rows, { at: 99, platform: 'kick', count: 500 }], 3, 8)).toEqual({
    kick: { peak: 8, avg: 6 },
  });
});
